#include "game/screen/screenstart.h"

#include "base/text.h"
#include "game/core/gamestate.h"
#include "game/frontend/pointer.h"
#include "game/screen/namedwindows.h"
#include "game/screen/screeninput.h"
#include "game/screen/windowtext.h"
#include "game/script/interpret.h"
#include "platform/files.h"
#include "platform/process.h"
#include "Wbx/database.h"
#include "Wbx/dialogs.h"
#include "Wbx/video.h"

#include <algorithm>
#include <string>

namespace {

struct ScreenMode {
    int width, height;
    int font;
};
constexpr ScreenMode screenModes[] = {
    {320, 200, 3}, {640, 480, 0}, {640, 240, 0},  {320, 400, 3},  {640, 200, 0},  {640, 400, 0},
    {800, 300, 0}, {800, 600, 0}, {1024, 384, 0}, {1024, 768, 0}, {1280, 512, 0}, {1280, 1024, 0},
};

// Without a text the player needs no message.
struct StartError {
    int error;
    const char* text;
};
constexpr StartError startErrors[] = {
    {winsysNoMemory, "Not enough memory to initialize video mode\n"},
    {winsysNoFont, "Couldn't find/load text fonts\n"},
    {winsysAlreadyStarted, "Attempt to initialize window system twice\n"},
    {winsysNotStarted, "Window system not initialized\n"},
    {winsysWindowTooBig, "Current windows are too big for new resolution\n"},
    {winsysNoDatabase, "Error initializing default database.\n"},
    {winsysModeStopped, ""},
    {winsysSecondInstance, "Program already running.\n"},
    {winsysNoTitle, "Program title not set.\n"},
    {winsysNoInput, "Failure initializing input devices.\n"},
};

std::string startErrorText(int error, const ScreenMode& mode) {
    if (error == winsysNoVideoMode)
        return textFormat("Error initializing hardware D3D video mode %dx%d\n", mode.width,
                          mode.height);
    const auto known = std::ranges::find(startErrors, error, &StartError::error);
    if (known == std::end(startErrors)) return textFormat("Unknown error code %d\n", error);
    // A folder of single files takes the place of the whole world, and lacks the rest of it.
    if (error == winsysNoFont && !Files::get().info("data.dat"))
        return known->text + ("There is no data.dat in " + Files::get().dataFolder() + '\n');
    return known->text;
}

}  // namespace

void nwinStartVideo(int mode, WinsysStartFlags flags) {
    const auto index = static_cast<size_t>(mode);
    const ScreenMode screen = index < std::size(screenModes) ? screenModes[index] : ScreenMode{};
    interpretAddKillCallback(nwinOnProgramKill);
    nwinSetScreenSize(screen.width, screen.height);
    nwinResetTextColor();
    nwinSetHighlightColor(1, 1, 0);
    nwinForgetWindows();
    videoSetDisplaySize(mode, displayWidth(), displayHeight());
    const auto setter = index < videoModes.size() ? videoModes[index].set : videoModeUnsupported;
    if (const int error = winsysStart(setter, flags); error != winsysOk) {
        std::string text = startErrorText(error, screen);
        if (error == winsysNoFont)
            text += "\"font0.fon\" is missing or damaged in " + Files::get().dataFolder();
        if (!text.empty()) winsysFatalMessage(text);
        Process::get().exit(1);
    }
    nwinSetFont(screen.font);
    mouseResetSpeed();
    mouseSetPathHook(interpretMapPath);
}

void nwinOnProgramKill(ScriptProgram* program) {
    for (int i = 0; i < namedWindowCount; ++i) {
        const NamedWindow& window = *nwinGetWindow(i);
        for (const auto& button : window.buttons) button->forgetProgram(program);
        for (const auto& region : window.regions)
            if (region) region->forgetProgram(program);
    }
}

void nwinShutdown() {
    for (int i = 0; i < namedWindowCount; ++i)
        if (nwinGetWindow(i)->live()) nwinDelete(nwinGetWindow(i)->name);
    nwinFreeKeyFilters();
    mouseShutdown();
    dbCloseAll();
    winsysExit();
}
