#include "game/shell/missiondata.h"

#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/core/paths.h"
#include "game/frontend/discs.h"
#include "game/screen/widget.h"
#include "platform/files.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <utility>
#include <vector>

namespace {

constexpr std::string_view folder = "voice\\";
constexpr std::string_view markName = "voice\\mission.num";
constexpr size_t blockSize = 65536;

struct MissionData {
    int current = -1;
    std::vector<std::string> copied;  // by the present round of copying
    bool complete = true;
};
ProgramState<MissionData> data;

// Which mission the copies belong to, and their names: only these are ever deleted.
struct Mark {
    int mission = -1;
    std::vector<std::string> names;
};

Mark readMark() {
    Mark mark;
    const auto bytes = fileLoadWhole(GamePath(std::string(markName)));
    if (!bytes) return mark;
    ByteReader reader(*bytes);
    mark.mission = reader.i32be();
    while (!reader.atEnd() && !reader.failed()) mark.names.push_back(reader.zeroText());
    if (reader.failed()) return {};
    return mark;
}

void writeMark(const Mark& mark) {
    ByteWriter writer;
    writer.u32be(static_cast<uint32_t>(mark.mission));
    for (const std::string& name : mark.names) {
        writer.text(name);
        writer.u8(0);
    }
    if (!fileWriteWhole(markName, writer.data)) debugPrint("Couldn't write mission.num\n");
}

void deleteCopies() {
    for (const std::string& name : readMark().names)
        if (name.find_first_of("/\\") == name.npos &&
            !Files::get().remove(std::string(folder) + name))
            debugPrint("Couldn't delete %s\n", name.c_str());
    if (Files::get().info(markName) && !Files::get().remove(markName))
        debugPrint("Couldn't delete mission.num\n");
}

void closeDatabase() {
    if (DbDatabase* const database = dbGetMissionDatabase()) {
        dbSelectMission(0);
        dbSetMissionDatabase(nullptr);
        dbClose(database);
    }
}

// A copy that breaks off leaves no file, since one that is there counts as whole.
bool copyOne(const std::string& source, const std::string& target, double progress, double share) {
    const DbFilePtr from = fileOpen(source, "rb");
    if (!from) {
        debugPrint("copyFile: couldn't open %s for read\n", source.c_str());
        return false;
    }
    const auto to = Files::get().open(target, "wb");
    if (!to) {
        debugPrint("copyFile: couldn't open %s for write\n", target.c_str());
        return false;
    }
    const auto length = static_cast<size_t>(dbfLength(from));
    std::vector<uint8_t> block(blockSize);
    for (size_t done = 0; done < length;) {
        const size_t count = dbfRead(block.data(), 1, std::min(blockSize, length - done), from);
        if (count == 0 || to->write(block.data(), count) != count) return false;
        done += count;
        widgetStatusBarProgress(progress +
                                share * static_cast<double>(done) / static_cast<double>(length));
    }
    return to->close();
}

}  // namespace

bool missionSetCurrent(int mission) {
    debugPrint("Setting current mission to %d\n", mission);
    const std::string name = textFormat(mission < 0 ? "G%02d" : "M%02d", std::abs(mission));
    if (!cdEnsureMovie(name)) return false;
    data->current = std::abs(mission);
    return true;
}
int missionGetCurrent() { return data->current; }
void missionClearCurrent() { data->current = -1; }

int copyFile(std::string_view pattern) {
    const std::vector<std::string> names = dbListFiles(pattern);
    if (names.empty()) return 0;
    if (!Files::get().makeFolder("voice")) debugPrint("Couldn't make the folder voice\n");
    debugPrint("Copying mission %d data files ", data->current);
    const std::string from(pattern.substr(0, pattern.rfind('\\') + 1));
    const double share = 0.5 / static_cast<double>(names.size());
    double progress = 0;
    for (const std::string& name : names) {
        const std::string target = std::string(folder) + name;
        if (!fileExists(target)) {
            if (copyOne(from + name, target, progress, share))
                data->copied.push_back(name);
            else
                data->complete = false;
        }
        progress += share;
    }
    debugPrint("done");
    return static_cast<int>(names.size());
}

void missionCopyDataFiles() {
    closeDatabase();
    if (data->current == -1) return;
    const Mark mark = readMark();
    if (mark.mission == data->current)
        debugPrint("Using old data, saved number %d, currentMissionNumber %d\n", mark.mission,
                   data->current);
    else
        deleteCopies();

    cdEnsureMissionSounds(data->current);

    std::string pattern = mainResolvePath(textFormat("M%02dXXXXX.MF2", data->current)).text();
    const size_t slash = pattern.rfind('\\');
    if (slash == pattern.npos) {
        debugPrint("Bad .mf2 definition from name mangler\n");
        return;
    }
    pattern.resize(slash + 1);
    data->copied = mark.mission == data->current ? mark.names : std::vector<std::string>();
    data->complete = true;
    const int sounds = copyFile(pattern + "*.acm");
    const int archives = copyFile(pattern + "*.dat");
    // What has been copied is to be deleted one day, whole set or not.
    if (sounds + archives > 0)
        writeMark({data->complete ? data->current : -1, std::exchange(data->copied, {})});

    DbDatabase* const current = dbGetCurrent();
    dbSetMissionDatabase(
        dbOpen(std::string(folder) + textFormat("M%02d.DAT", data->current), "", ""));
    if (current) dbSelect(current);
}

void missionDeleteDataFiles() {
    closeDatabase();
    deleteCopies();
    data->current = -1;
}
