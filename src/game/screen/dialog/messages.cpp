#include "game/screen/dialog/messages.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/screen/dialog/conversation.h"
#include "game/screen/dialog/media.h"
#include "game/screen/history.h"
#include "game/sound/voiceclip.h"
#include "Wbx/windows.h"

#include <deque>

namespace {

struct MMMessage {
    std::string speaker, text, media;
};

struct Messages {
    bool enabled = true;
    int recording = 0;
    std::deque<MMMessage> queue;
};
ProgramState<Messages> messages;

class Timeout {
public:
    explicit Timeout(int seconds) : seconds_(seconds), start_(clockGetGameTimeLong()) {}
    bool passed() const {
        return seconds_ != 0 && (clockGetGameTimeLong() - start_) / 1000 > seconds_;
    }

private:
    int seconds_;
    int64_t start_;
};

int record(std::string_view speaker, std::string_view text) {
    if (!messages->recording) return 0;
    return historyAddText(std::string(speaker).append(":  ").append(text));
}

void showAndWait(const DialogText& speaker, const DialogText& text, std::string_view media,
                 int seconds) {
    const MediaKind kind = dialogScriptMediaStart(speaker, text, media);
    if (kind != MediaKind::movie && !dialogMediaNeedsText()) return;
    const Timeout timeout(kind == MediaKind::sound || kind == MediaKind::movie ? 0 : seconds);
    while (dialogScriptMediaPoll(dialogPoll()) == MediaProgress::running && !timeout.passed()) {
    }
    dialogScriptMediaEnd(true);
}

}  // namespace

void dialogSayTimed(const DialogText& title, const DialogText& text, int seconds) {
    const DialogScope scope;
    const Timeout timeout(seconds);
    const int window =
        dialogOpenWindow(title, text, dialogCentered, true, dialogLook().reply.justification);
    if (window == 0) return;
    while (!timeout.passed() && !dialogQuitRequested()) {
        if (dialogIsSkipKey(dialogPoll()) || dialogClicked()) {
            dialogDrainInput();
            break;
        }
    }
    winsysWindowDelete(window);
    dialogPoll();  // draws the view without it, for a conversation that pauses the game at once
}

void mmSayMessage(const DialogText& speaker, const DialogText& text, std::string_view media,
                  int seconds) {
    if (!messages->enabled) return dialogReportMedia(media);
    if (dialogDepth() != -1) debugPrint("Warning!!!!! mmSayMessage inside of a dialog block.\n");
    const auto showBeside = [&] {
        dialogShowMedia(media);
        if (!dialogSoundHeld()) dialogReportMedia(media);
    };
    dialogClearPendingMedia();
    const bool isRecorded = record(speaker.value_or(""), text.value_or("")) > 0;
    const MediaKind kind = dialogFindMedia(media);
    if (isRecorded && (kind == MediaKind::sound || kind == MediaKind::none)) {
        showBeside();  // the game goes on, and so do the keys that are held
        return dialogForgetMediaName();
    }
    const KeptPointer pointer;
    const DialogScope scope(DialogScope::Afterwards::clearScreen);
    // A movie has the whole screen until it ends.
    if (isRecorded && kind != MediaKind::movie)
        showBeside();
    else
        showAndWait(speaker, text, media, seconds);
    dialogForgetMediaName();
}

void mmQueueMessage(std::string_view speaker, std::string_view text, std::string_view media) {
    if (!messages->enabled) return dialogReportMedia(media);
    messages->queue.push_back({std::string(speaker), std::string(text), std::string(media)});
}

void mmQueuePlayNext() {
    if (dialogIsRunning() || dialogIsPaused()) return;
    dialogReportHeldVoice();
    if (messages->queue.empty() || dialogSoundHeld() || hudVoicePriority() == 0) return;
    // Taken out first: the end of the clip that this one cuts short may call a script.
    const MMMessage message = std::move(messages->queue.front());
    messages->queue.pop_front();
    if (!message.media.empty() && !textEqualNoCase(message.media, noMedia))
        dialogPlayVoice(message.media);
    if (messages->enabled) record(message.speaker, message.text);
}

void mmQueueClear() { messages->queue.clear(); }

void mmQueueEnable(bool enabled) {
    messages->enabled = enabled;
    voiceEnable(enabled);
    if (!enabled) mmQueueClear();
}

bool mmQueueEnabled() { return messages->enabled; }

void historyEnable(int value) {
    messages->recording = value;
    mmQueueEnable(value != -1);
}
