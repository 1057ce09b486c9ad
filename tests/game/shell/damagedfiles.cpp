// With one file of each kind missing or cut short, the game goes on or ends in order.
#include "base/text.h"
#include "game/frontend/menu.h"
#include "platform/process.h"
#include "tools/formats/archive.h"
#include "tools/formats/files.h"
#include "tools/stage/stage.h"

#include <gmock/gmock.h>

namespace {

namespace fs = std::filesystem;

struct File {
    const char* path;
    const char* loggedAs = nullptr;  // where the game can't know the file's own name
};

// Each is read on the way below.
constexpr File files[] = {
    {"anims/banim.flc"},
    {"data.dat"},
    {"default.kmf"},
    {"defoptns.kmf"},
    {"font1.aaf"},
    {"gfx/main.pcx"},
    {"gfx/explos/explos.cfg"},
    {"keyfuncs.dat"},
    {"language.csv"},
    {"library/indexe.dbi"},
    {"movies/VID00100.rlv"},
    {"music/calm.txt"},
    {"music/titlea.scm"},
    {"objects/vshot.lwo"},
    {"palettes/color.pal"},
    {"phasrtex.dat"},
    {"pointers/default.mdf"},
    {"qel.cfg"},
    {"reinfo.txt"},
    {"rsrcstat.dat"},
    {"screens/fullview.sdf"},
    {"screens/video.oef"},
    {"scripts/missions.txt"},
    {"scripts/practice.int"},
    {"ships/rsrcprms.dft"},
    {"ships/vcru/high/vcru_def.lws"},
    {"ships/vcru/shield.lwb"},
    {"ships/vcru/vcru.dmg"},
    {"ships/vcru/vcru.shp", "Varkesh Cruiser"},
    {"sounds.dat"},
    {"sounds/stereo/click.scm"},
    {"strings/qel_en.sdb", "qel_"},
    {"systems/orrowen.zrs", "Orrowen"},
    {"systems/quadrant.dat"},
    {"textures/vshot.bmp"},
    {"tracsnd.dat"},
};

// The small world as links, in which a file can be replaced. For that the archive may be unpacked.
class DamagedWorld {
public:
    DamagedWorld(const fs::path& root, const char* name, bool missing) : root_(root) {
        const fs::path build = fs::path(programFile()).parent_path();
        link(build / "data");
        if (!fs::exists(root_ / name)) {
            for (const auto& group : fs::directory_iterator(build / "groups"))
                if (fs::is_directory(group.path() / "packed")) link(group.path() / "packed");
            replace("data.dat", make::Archive().pack());
        }
        const std::string whole = make::readText(root_ / name);
        replace(name, bytesOf(whole).first(whole.size() / 2));
        if (missing) fs::remove(root_ / name);
        if (const char* const before = std::getenv("VARKESH_DATA")) before_ = before;
        setenv("VARKESH_DATA", root_.c_str(), 1);
    }
    ~DamagedWorld() {
        before_ ? setenv("VARKESH_DATA", before_->c_str(), 1) : unsetenv("VARKESH_DATA");
    }

private:
    // It keeps its date, or the ships' attack points would be worked out anew.
    void replace(const char* name, std::span<const uint8_t> content) const {
        const auto date = fs::last_write_time(root_ / name);
        fs::remove(root_ / name);
        EXPECT_TRUE(make::writeFile(root_ / name, content));
        fs::last_write_time(root_ / name, date);
    }
    void link(const fs::path& folder) const {
        fs::create_directories(root_);
        for (const auto& entry : fs::recursive_directory_iterator(folder)) {
            const fs::path to = root_ / entry.path().lexically_relative(folder);
            if (entry.is_directory())
                fs::create_directory(to);
            else
                fs::create_symlink(entry.path(), to);
        }
    }

    fs::path root_;
    std::optional<std::string> before_;
};

class DamagedFile : public testing::TestWithParam<std::tuple<File, bool>> {};

TEST_P(DamagedFile, TheGameGoesOnOrEndsInOrder) {
    const auto [file, missing] = GetParam();
    Stage stage(Stage::Source{"include \"shared/game.script\"", R"(
        limit 10
        2.1 key Esc
        3.4 key Space
        3.5 key F
        3.8 key 9
        4.0 key 1
        4.6 key Esc
        4.8 key 9
        5.0 key 8)"});
    const DamagedWorld world(stage.userFolder().parent_path() / "world", file.path, missing);
    stage.setFrameRate(10);
    stage.at(1.5, [] { feSetNextScreen(FeScreen::video); });
    stage.at(1.8, [] { feSetNextScreen(FeScreen::intro); });
    stage.at(2.4, [] { feSetNextScreen(FeScreen::simulator); });
    stage.at(2.8, [] { feEndWithMission("practice.int"); });
    stage.endAt(5.6);

    const SceneVerdict verdict = stage.run();
    EXPECT_LT(verdict.gameSeconds, 10);
    if (!missing) return;
    const std::string name =
        file.loggedAs ? file.loggedAs : fs::path(file.path).filename().string();
    EXPECT_THAT(textLower(verdict.told), testing::HasSubstr(textLower(name)));
}

INSTANTIATE_TEST_SUITE_P(, DamagedFile, testing::Combine(testing::ValuesIn(files), testing::Bool()),
                         [](const auto& row) {
                             std::string name = std::get<0>(row.param).path;
                             std::ranges::replace_if(
                                 name, [](char c) { return !isalnum(c); }, '_');
                             return name + (std::get<1>(row.param) ? "_Missing" : "_CutShort");
                         });

}  // namespace
