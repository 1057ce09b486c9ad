#include "game/screen/dialog.h"

#include "base/notyet.h"
#include "base/state.h"
#include "game/sound/voiceclip.h"

namespace {

struct Dialogs {
    int flags = dialogSubtitles;
    int queueEnabled = 1;
};
ProgramState<Dialogs> dialogs;

}  // namespace

int dialogGetFlags() { return dialogs->flags; }

void dialogToggleFlags(int bits) {
    const bool all = (dialogs->flags & bits) == bits;
    dialogs->flags = all ? dialogs->flags & ~bits : dialogs->flags | bits;
}

int dialogQuit() {
    NOT_YET();
    return 0;
}

void dialogMissionEnd() { NOT_YET(); }

void dialogSetPauseFlag(int) { NOT_YET(); }

void dialogSetFullscreenName(std::string_view) { NOT_YET(); }

int dialogSetBorder(int, int) {
    NOT_YET();
    return 0;
}

int dialogSetOptionWindow(int, int, int, int, std::string_view) {
    NOT_YET();
    return 0;
}

int dialogSetReplyWindow(std::string_view, int, int, int, int, std::string_view) {
    NOT_YET();
    return 0;
}

int dialogSayTimed(std::string_view, std::string_view, int) {
    NOT_YET();
    return 0;
}

int mmSayMessage(std::string_view, std::string_view, std::string_view) {
    NOT_YET();
    return 0;
}

void mmQueueOnVoiceDone() { NOT_YET(); }

void mmQueueEnable(int enabled) { dialogs->queueEnabled = enabled; }

int mmQueueEnabled() { return dialogs->queueEnabled; }

void dialogInit() {
    NOT_YET();
    voiceInit();
}

void dialogShutdown() { NOT_YET(); }

void dialogSetChoiceHook(std::function<void(std::string_view, int, int)>) { NOT_YET(); }
