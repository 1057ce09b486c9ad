#include "game/hud/spoken.h"

#include "base/state.h"
#include "game/core/clock.h"
#include "game/hud/anchor.h"
#include "game/hud/colors.h"
#include "game/hud/images.h"
#include "game/sound/voices.h"
#include "Wbx/font.h"

namespace {

struct SpokenMessage {
    std::string speaker, text;
    double start, seconds;
    int kind, key;
};

struct Spoken {
    std::vector<SpokenMessage> log;
    int lastKey = 0;
    bool boxShown = false;
};
ProgramState<Spoken> spoken;

const SpokenMessage* inTheBox() {
    const SpokenMessage* best = nullptr;
    const double now = clockGetRealTime();
    for (const SpokenMessage& message : spoken->log) {
        const bool live = message.seconds < 0 || message.start + message.seconds > now;
        if (live && (!best || message.kind <= best->kind)) best = &message;
    }
    return best;
}

}  // namespace

int hudAddSpokenMessage(std::string_view speaker, std::string_view text, double seconds, int kind) {
    spoken->log.push_back({std::string(speaker), std::string(text), clockGetRealTime(), seconds,
                           kind, ++spoken->lastKey});
    return spoken->lastKey;
}

void hudCancelSpokenMessage(int key) {
    for (SpokenMessage& message : spoken->log)
        if (message.key == key) message.start = message.seconds = 0;
}

bool hudSkipSpokenMessage(int value) {
    const SpokenMessage* const message = inTheBox();
    if (message) sfxCancelVoiceById(message->key, 1, value);
    return message != nullptr;
}

void hudDrawSpokenMessages(int x, int y, int width) {
    const SpokenMessage* const message = inTheBox();
    spoken->boxShown = message != nullptr;
    if (!message) return;
    const SelectedFont font(hudFont);
    hudDrawPicture(hudDialogFrame, hudCentred(200), hudBottom(360));
    hudDrawTextInBox(message->speaker, x, y + 6, width, hudPlain, HudAlign::centre);
    hudDrawTextInBox(message->text, x + 16, y + 22, width - 32, hudPlain, HudAlign::left, true);
}

bool hudDialogBoxShown() { return spoken->boxShown; }

std::vector<std::string> hudListVoiceQueue() {
    std::vector<std::string> lines;
    for (const SpokenMessage& message : spoken->log)
        lines.push_back(message.speaker.empty() ? message.text
                                                : message.speaker + ":  " + message.text);
    return lines;
}

void hudFreeVoiceQueue() { spoken->log.clear(); }

void hudClearVoiceQueue(int completed, int value) {
    sfxCancelVoicesByType(voiceDialogue, completed, value);
    hudFreeVoiceQueue();
}
