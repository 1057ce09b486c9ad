#include "game/screen/screenstart.h"

#include "base/text.h"
#include "game/core/gamestate.h"
#include "game/frontend/pointer.h"
#include "game/screen/namedwindows.h"
#include "game/screen/screeninput.h"
#include "game/screen/windowtext.h"
#include "game/script/interpret.h"
#include "platform/process.h"
#include "Wbx/database.h"
#include "Wbx/dialogs.h"
#include "Wbx/video.h"

#include <string>

const std::array<ScreenMode, 12> screenModes{{
    {320, 200, 3},
    {640, 480, 0},
    {640, 240, 0},
    {320, 400, 3},
    {640, 200, 0},
    {640, 400, 0},
    {800, 300, 0},
    {800, 600, 0},
    {1024, 384, 0},
    {1024, 768, 0},
    {1280, 512, 0},
    {1280, 1024, 0},
}};

const std::array<std::array<uint8_t, 256>, 64> screenBlendTable = [] {
    std::array<std::array<uint8_t, 256>, 64> table{};
    for (size_t component = 0; component < table.size(); ++component)
        for (size_t alpha = 0; alpha < 256; ++alpha)
            table[component][alpha] = static_cast<uint8_t>(component * alpha >> 9);
    return table;
}();

namespace {

// Empty when the player needs no message.
std::string startErrorText(int error, const ScreenMode& mode) {
    switch (error) {
        case winsysNoVideoMode:
            return textFormat("Error initializing hardware D3D video mode %dx%d\n", mode.width,
                              mode.height);
        case winsysNoMemory:
            return "Not enough memory to initialize video mode\n";
        case winsysNoFont:
            return "Couldn't find/load text fonts\n";
        case winsysAlreadyStarted:
            return "Attempt to initialize window system twice\n";
        case winsysNotStarted:
            return "Window system not initialized\n";
        case winsysWindowTooBig:
            return "Current windows are too big for new resolution\n";
        case winsysNoDatabase:
            return "Error initializing default database.\n";
        case winsysModeStopped:
            return "";
        case winsysSecondInstance:
            return "Program already running.\n";
        case winsysNoTitle:
            return "Program title not set.\n";
        case winsysNoInput:
            return "Failure initializing input devices.\n";
        default:
            return textFormat("Unknown error code %d\n", error);
    }
}

}  // namespace

void nwinStartVideo(int mode, WinsysStartFlags flags) {
    const auto index = static_cast<size_t>(mode);
    const ScreenMode screen = index < screenModes.size() ? screenModes[index] : ScreenMode{};
    interpretAddKillCallback(nwinOnProgramKill);
    nwinSetScreenSize(screen.width, screen.height);
    nwinResetTextColor();
    nwinSetHighlightColor(1, 1, 0);
    nwinForgetWindows();
    videoSetDisplaySize(mode, displayWidth(), displayHeight());
    const auto setter = index < videoModes.size() ? videoModes[index].set : videoModeUnsupported;
    if (const int error = winsysStart(setter, flags); error != winsysOk) {
        const std::string text = startErrorText(error, screen);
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
