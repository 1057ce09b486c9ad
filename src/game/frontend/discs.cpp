#include "game/frontend/discs.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/core/gamestate.h"
#include "game/core/paths.h"
#include "game/frontend/picturescreen.h"
#include "game/frontend/screenblit.h"
#include "game/picture/images.h"
#include "game/screen/windowtext.h"
#include "game/sound/soundlib.h"
#include "platform/files.h"
#include "platform/window.h"
#include "Wbx/font.h"
#include "Wbx/input.h"
#include "Wbx/keyboard.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

namespace {

constexpr size_t prefixLength = 3;
constexpr int volumeInterval = 500;  // game milliseconds between looks at the drive
constexpr int promptFont = 107;

struct Disc {
    int number;
    std::vector<std::string> names;
};

struct Discs {
    std::vector<Disc> list;
    int swapDisc = 1;
};
ProgramState<Discs> discs;

bool holds(const std::vector<std::string>& names, std::string_view name) {
    return std::any_of(names.begin(), names.end(),
                       [name](const std::string& one) { return textEqualNoCase(one, name); });
}

// "1: m01, m02 and so on": each name ends at its first blank.
void readLine(std::string_view line) {
    line = line.substr(0, line.find_first_of("\r\n"));
    const size_t colon = line.find(':');
    if (colon == line.npos) {
        debugPrint("messed up line in cdlist.lst %s\n", std::string(line).c_str());
        return;
    }
    const int disc = textLeadingInt(line.substr(0, colon));
    for (std::string_view name : textSplit(line.substr(colon + 1), ',')) {
        name = textTrim(name);
        cdListAdd(disc, name.substr(0, name.find_first_of(" \t")));
    }
}

std::string movieDrive() {
    std::string drive = pathSettings().moviepath;
    if (!drive.ends_with('\\')) drive += '\\';
    return drive;
}

// A poll of a loop that waits for a disc; true when the player, or the quit request, ends it.
bool gaveUp(bool mandatory) {
    const int code = winsysPollInput();
    soundServiceAll();
    frameWait();
    return mainQuitRequested() || (code == keyEscape && !mandatory);
}

void drainInput() {
    while (winsysPollInput() != eventNone) {
    }
}

void drawRequest(PictureScreen& screen, const std::string& pictureName, int disc) {
    if (const Image picture = imageLoad(pictureName)) {
        screen.setPicture(picture, imageGetPalette());
        return;
    }
    const SelectedFont font(promptFont);
    const std::string text = textFormat("Insert CD %d", disc);
    const int width = fontCurrent().stringWidth(text);
    nwinDrawString(text, width, 320 - width / 2, 240, colorMessage);
}

char languageLetter() {
    constexpr std::string_view letters = "efgis";
    return letters[static_cast<size_t>(std::clamp(kbGetLayout(), 0, 4))];
}

}  // namespace

void cdReadList() {
    const DbFilePtr file = fileOpen("cdlist.lst", "r");
    for (std::string line; dbfReadLine(line, dbfAnyLength, file) && !line.starts_with('\xFF');)
        readLine(line);
}

void cdFreeList() { discs->list.clear(); }

void cdListAdd(int disc, std::string_view name) {
    if (name.empty()) return;
    auto entry = std::find_if(discs->list.begin(), discs->list.end(),
                              [disc](const Disc& one) { return one.number == disc; });
    if (entry == discs->list.end()) entry = discs->list.insert(entry, {disc, {}});
    if (!holds(entry->names, name)) entry->names.emplace_back(name);
}

int cdFindDiscForFile(std::string_view fileName) {
    fileName.remove_prefix(fileName.find_last_of("/\\") + 1);
    const std::string_view prefix = fileName.substr(0, prefixLength);
    for (const Disc& disc : discs->list)
        if (holds(disc.names, prefix)) return disc.number;
    debugPrint("No disc is known for %s\n", std::string(fileName).c_str());
    return -1;
}

bool cdCheckVolume(int disc) {
    const auto label = Files::get().volumeLabel(movieDrive());
    constexpr std::string_view start = "QELCD_";
    return label && label->starts_with(start) &&
           textToNumber<int>(std::string_view(*label).substr(start.size())) == disc;
}

int cdInsertPrompt(int disc, bool mandatory,
                   const std::function<int(int disc, bool mandatory)>& wait) {
    inputDisableBackgroundTasks();
    int result = 0;
    {
        PictureScreen screen("cdwindow", colorFace);
        drawRequest(screen, textFormat("CD%d%c.gfx", disc, languageLetter()), disc);
        screen.fadeIn();
        result = wait(disc, mandatory);
        screen.fadeOut();
    }
    inputEnableBackgroundTasks();
    return result;
}

int cdWaitVolume(int disc, bool mandatory) {
    int next = clockGetGameTimeMs();
    while (!gaveUp(mandatory)) {
        const int now = clockGetGameTimeMs();
        if (now - next < 0) continue;
        next = now + volumeInterval;
        if (!cdCheckVolume(disc)) continue;
        drainInput();
        return 1;
    }
    return 0;
}

int cdWaitMovie(bool mandatory, std::string_view movie) {
    while (!gaveUp(mandatory))
        if (movieIsOnDisk(movie)) return 1;
    return 0;
}

void cdEnsureMissionSounds(int mission) {
    for (const char* const kind : {"acm", "raw", "dat"}) {
        const std::string pattern = textFormat("sounds\\m%02d\\*.%s", mission, kind);
        if (!dbListFiles(pathUnder(pathSettings().voicePath, pattern)).empty()) return;
    }
    const int disc = cdFindDiscForFile(textFormat("M%02dXXXXX.XXX", mission));
    if (disc == -1) return;
    while (!cdCheckVolume(disc) && !mainQuitRequested()) cdInsertPrompt(disc, true, cdWaitVolume);
}

bool movieIsOnDisk(std::string_view movie) {
    // A film by its file's name, or all films of a mission by their folder's.
    return !movie.empty() &&
           Files::get().info(pathUnder(pathSettings().moviepath, "movies\\").append(movie));
}

bool cdEnsureMovie(std::string_view movie) {
    if (movieIsOnDisk(movie)) return true;
    const int disc = cdFindDiscForFile(std::string(movie.substr(0, prefixLength)) + "XXXXX.XXX");
    if (disc == -1) return true;  // nobody knows better; a mission without a movie can be played
    return cdInsertPrompt(disc, false,
                          [movie](int, bool mandatory) { return cdWaitMovie(mandatory, movie); }) &&
           movieIsOnDisk(movie);
}

bool mmfExists(std::string_view movie) {
    std::string name = mainResolvePath(std::string(movie) + ".mmf").text();
    constexpr size_t longestName = 8, extensionLength = 3;
    if (movie.size() > longestName) {  // as a disc names it
        name.resize(name.rfind('.'));
        name.insert(name.size() - extensionLength, 1, '.');
    }
    return fileExists(name);
}

bool cdShowSwapScreen(std::string_view movie) {
    constexpr int pictureCount = 6;
    constexpr double interval = 1;
    blitHookWbxOnly();
    mainShared().mainViewOverride = true;
    const PausedGame paused;
    mainSetCursorHidden();

    bool found = false;
    {
        PictureScreen screen("cdwindow", colorFace);
        const int disc =
            discs->swapDisc >= 1 && discs->swapDisc <= pictureCount ? discs->swapDisc : 1;
        drawRequest(screen, textFormat("cd%d.gfx", disc), disc);
        screen.fadeIn();
        double next = clockGetRealTime();
        while (!found && !gaveUp(false)) {
            if (clockGetRealTime() < next) continue;
            next = clockGetRealTime() + interval;
            found = mmfExists(movie);
        }
        screen.fadeOut();
        mainClearCursorHidden();
    }
    mainShared().mainViewOverride = false;
    return found;
}

void cdSetSwapDisc(int disc) { discs->swapDisc = disc; }
