// Bodies that let the game run until widgets, dialogs and devices are there.
#include "base/state.h"
#include "game/screen/dialog.h"
#include "game/screen/history.h"
#include "game/screen/listdevice.h"
#include "game/screen/scrolldevice.h"
#include "game/screen/widget.h"
#include "game/sound/voiceclip.h"

namespace {

struct Dialogs {
    int flags = dialogSubtitles;
    int queueEnabled = 1;
};
ProgramState<Dialogs> dialogs;

}  // namespace

void uikitInit() {}
void uikitShutdown() {}
int widgetRegisterTick() { return 1; }
int widgetRegisterUpdateAll() { return 1; }
void widgetFreeWindow(int) {}
int widgetStatusBarProgress(double, CallPlace) { return 0; }
void widgetStatusBarGetRange(int& current, int& start, int& end) { current = start = end = -1; }
void widgetStatusBarReset(int, int) {}
void widgetStatusBarSetRange(int, int, int) {}

int dialogGetFlags() { return dialogs->flags; }
void dialogToggleFlags(int bits) {
    const bool all = (dialogs->flags & bits) == bits;
    dialogs->flags = all ? dialogs->flags & ~bits : dialogs->flags | bits;
}
int dialogQuit() { return 0; }
void dialogMissionEnd() {}
void dialogSetPauseFlag(int) {}
void dialogSetFullscreenName(std::string_view) {}
int dialogSetBorder(int, int) { return 0; }
int dialogSetOptionWindow(int, int, int, int, std::string_view) { return 0; }
int dialogSetReplyWindow(std::string_view, int, int, int, int, std::string_view) { return 0; }
void mmQueueEnable(int enabled) { dialogs->queueEnabled = enabled; }
int mmQueueEnabled() { return dialogs->queueEnabled; }

void historyStart() {}
void historyClear() {}
void historyEnable(int) {}
void historySetLimits(int, int, float) {}

ScrollDevice* scrollDevNew() { return nullptr; }
void scrollDevFree(ScrollDevice*) {}
void scrollDevSetRect(ScrollDevice*, int, int, int, int) {}
void scrollDevSetFlags(ScrollDevice*, int) {}
void scrollDevSetCallbacks(ScrollDevice*, std::function<void(int)>, DeviceRectCallback,
                           DeviceRectCallback) {}
void scrollDevSetUpArrow(ScrollDevice*, const uint8_t*, const uint8_t*, int, int, int, int, int) {}
void scrollDevSetDownArrow(ScrollDevice*, const uint8_t*, const uint8_t*, int, int, int, int, int) {
}
void scrollDevSetThumb(ScrollDevice*, const uint8_t*, int, int, int) {}
void scrollDevSetRange(ScrollDevice*, int, int) {}
void scrollDevSetPos(ScrollDevice*, int) {}

ListDevice* listDevNew() { return nullptr; }
void listDevFree(ListDevice*) {}
void listDevSetRect(ListDevice*, int, int, int, int) {}
void listDevSetFlags(ListDevice*, int) {}
void listDevSetCallbacks(ListDevice*, std::function<void(int)>, DeviceRectCallback,
                         DeviceRectCallback) {}
void listDevSetScrollCb(ListDevice*, std::function<void(int)>) {}
void listDevSetCursorCb(ListDevice*, std::function<void(int)>) {}
void listDevSetItems(ListDevice*, std::span<const std::string>, int, int, int, int) {}
int listDevSelect(ListDevice*, int) { return 0; }
int listDevSetTop(ListDevice*, int) { return 0; }
int listDevMaxTop(const ListDevice*) { return 0; }
void dialogInit() { voiceInit(); }
void dialogShutdown() {}
void dialogSetChoiceHook(std::function<void(std::string_view, int, int)>) {}
