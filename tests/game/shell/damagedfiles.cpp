// With one file of each kind missing or cut short, the game goes on or ends in order.
#include "base/text.h"
#include "game/frontend/menu.h"
#include "game/frontend/movie.h"
#include "game/station/library.h"
#include "platform/fakes.h"
#include "platform/process.h"
#include "tools/formats/archive.h"
#include "tools/formats/files.h"
#include "tools/stage/stage.h"

#include <algorithm>
#include <cstdlib>
#include <gmock/gmock.h>

namespace {

namespace fs = std::filesystem;

struct File {
    const char* path;
    const char* loggedAs = nullptr;  // where the game can't know the file's own name
};

constexpr const char* silent = "";  // optional: the game has something in its place

// Each is read on the way through the menus to the practice flight.
constexpr File menuFiles[] = {
    {"anims/banim.flc"},
    {"data.dat"},
    {"default.kmf"},
    {"defoptns.kmf"},
    {"font0.fon"},
    {"font1.aaf"},
    {"gfx/main.pcx"},
    {"gfx/explos/explos.cfg"},
    {"keyfuncs.dat"},
    {"language.csv"},
    {"library/indexe.dbi"},
    {"movies/VID00100.rlv"},
    {"music/calm.txt"},
    {"music/titlea.scm"},
    {"netscen.lst"},
    {"objects/vshot.lwo"},
    {"palettes/color.pal"},
    {"phasrtex.dat"},
    {"pointers/default.mdf"},
    {"qel.cfg"},
    {"reinfo.txt"},
    {"rsrcstat.dat"},
    {"screens/fullview.sdf"},
    {"screens/video.oef"},
    {"scripts/accounts/accountsinfo.int"},
    {"scripts/missions.txt"},
    {"scripts/practice.int"},
    {"scripts/qbships.txt"},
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

// Each is read in the short fight.
constexpr File fightFiles[] = {
    {"gfx/credits/main.txt"},
    {"gfx/credits/zr.txt"},
    {"library/peoples01.dbe"},
    {"movies/VID00300.slv"},
    {"movies/holov.mra"},
    {"objects/pl10/pl10.obj"},
    {"ships/dcru/dcru.mem", silent},
    {"ships/suborder.txt"},
    {"ships/vcru/macros/vcru00.dmc", silent},
    {"ships/vcru/macros/vcru00.pmc", silent},
    {"ships/vcru/shield.sld"},
    {"ships/vcru/vcru.atk", silent},
    {"voice/chelm00.acm"},
    {"zr.ffe"},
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

class DamagedFile : public testing::TestWithParam<std::tuple<File, bool>> {
protected:
    void play(Stage& stage) {
        const auto [file, missing] = GetParam();
        const DamagedWorld world(stage.userFolder().parent_path() / "world", file.path, missing);
        std::vector<std::string> forces;
        stage.input().forceLog = &forces;
        stage.setFrameRate(10);

        const SceneVerdict verdict = stage.run();
        EXPECT_LT(verdict.gameSeconds, 10);
        if (!missing) return;
        const std::string name =
            file.loggedAs ? file.loggedAs : fs::path(file.path).filename().string();
        EXPECT_THAT(textLower(verdict.told), testing::HasSubstr(textLower(name)));
    }
};
class DamagedFileOfMenus : public DamagedFile {};
class DamagedFileOfFight : public DamagedFile {};

TEST_P(DamagedFileOfMenus, TheGameGoesOnOrEndsInOrder) {
    Stage stage(Stage::Source{"include \"shared/game.script\"", R"(
        limit 10
        2.1 key Esc
        4.0 key Space
        4.1 key F
        4.4 key 9
        4.6 key 1
        5.2 key Esc
        5.4 key 9
        5.6 key 8)"});
    stage.at(1.7, [] { feSetNextScreen(FeScreen::video); });
    stage.at(1.9, [] { feSetNextScreen(FeScreen::intro); });
    stage.at(2.4, [] { feSetNextScreen(FeScreen::simulator); });
    stage.at(2.7, [] { feSetNextScreen(FeScreen::quickBattle); });
    stage.at(3.0, [] { feSetNextScreen(FeScreen::multiplayer); });
    stage.at(3.4, [] { feEndWithMission("practice.int"); });
    stage.endAt(6.2);
    play(stage);
}

// A spoken line, a movie, a look into the library, the bridge with its movie sprite, the credits.
TEST_P(DamagedFileOfFight, TheGameGoesOnOrEndsInOrder) {
    Stage stage(Stage::Source{R"(
        include "shared/home.script"
        openSpace()
        var ship = place("Varkesh Cruiser", "Fair Interest", friends, 0, 0, 0)
        var raider = place("Dask Cruiser", "Old Iron", enemies, 500, 0, 4000)
        op_AICommandWith2Arg("attack", raider, ship)
        board(ship)
        scriptAddHudDialog("Tiril", "Helm is yours.", "chelm00", 1, 0, 0, 0)
        setmovieflags(8)
        playmovie("VID00300")
        shipsetbridgeview(ship, "mainview")
        wait 700
        showcredits()
        while 1 { wait 1000 })",
                              R"(
        limit 10
        1.9 key Esc)"});
    stage.at(0.8, movieRequestStop);
    stage.at(1, [] { libraryGetEntry("main", "Varkesh"); });
    stage.endAt(2.2);
    play(stage);
}

std::string nameOfRow(const testing::TestParamInfo<std::tuple<File, bool>>& row) {
    std::string name = std::get<0>(row.param).path;
    std::ranges::replace_if(
        name, [](char c) { return !isalnum(c); }, '_');
    return name + (std::get<1>(row.param) ? "_Missing" : "_CutShort");
}
INSTANTIATE_TEST_SUITE_P(, DamagedFileOfMenus,
                         testing::Combine(testing::ValuesIn(menuFiles), testing::Bool()),
                         nameOfRow);
INSTANTIATE_TEST_SUITE_P(, DamagedFileOfFight,
                         testing::Combine(testing::ValuesIn(fightFiles), testing::Bool()),
                         nameOfRow);

}  // namespace
