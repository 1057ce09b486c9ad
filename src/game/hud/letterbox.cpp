#include "game/hud/letterbox.h"

#include "base/state.h"
#include "engine3d/deferred.h"
#include "game/core/clock.h"
#include "game/core/gamestate.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/spoken.h"
#include "game/picture/aaf.h"
#include "game/script/calls.h"
#include "game/sound/sfx.h"
#include "game/sound/soundlib.h"
#include "game/sound/voices.h"
#include "game/station/station.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace {

constexpr int dialogFont = 101, titleFont = 106, stardateFont = 108;
constexpr int lettersPerSecond = 16;
constexpr uint32_t white = 0x1F1F1F, stardateGreen = 0x041D09;

struct TimedMessage {
    std::string text, voice;
    double start, seconds;
    ProcRef ended;
    bool begun = false, speaks = false;

    double elapsed() const { return clockGetRealTime() - start; }
    double left() const { return seconds - elapsed(); }
};
using Slot = std::optional<TimedMessage>;

struct Fade {
    bool out;
    double start, seconds;
    HudColor color;
};

struct Letterbox {
    bool active = false;
    Slot dialog, title, stardate;
    std::optional<Fade> fade;
    int abortValue = 0;
    Ref<Sound> voice;
    SoundSlot typing;
    std::vector<std::pair<ProcRef, int>> toTell;
    bool aborted = false;
};
MissionState<Letterbox> box;

struct Bound {
    ProcRef abort;
};
ProgramState<Bound> bound;

int upperBarEnd() { return 80 * displayHeight() / 480; }
int lowerBarTop() { return 400 * displayHeight() / 480; }

void stopVoice() {
    if (box->voice) soundDelete(box->voice.get());
}
void stopTyping() {
    if (box->typing.sound) soundStop(box->typing.sound.get(), 0);
}

void hudSetTimedMessage(Slot& slot, std::string_view text, std::string_view voice, double seconds,
                        ProcRef ended) {
    stopVoice();
    slot = TimedMessage{std::string(text), std::string(voice), clockGetRealTime(), seconds,
                        std::move(ended)};
}

bool startVoice(const std::string& name) {
    Sound* const sound =
        name.empty() ? nullptr : soundAllocate(soundStreamed | soundDeleteWhenDone, sound16Bit);
    if (!sound) return false;
    box->voice = sound;
    if (soundLoad(sound, name + ".scd") == 0 &&
        soundPlay(sound, 0, sfxGetSetting(sfxVoiceVolume)) == 0)
        return true;
    stopVoice();
    return false;
}

void printCentred(std::string_view text, int y, uint32_t color) {
    aafPrintShaded(text, (displayWidth() - hudTextWidth(text)) / 2, y, color);
}

// Each of the three tells whether its message is still there.
bool showDialog(TimedMessage& message) {
    if (!message.begun) message.speaks = startVoice(message.voice);
    if (message.speaks ? !box->voice : message.left() <= 0) return false;
    const SelectedFont font(dialogFont);
    const int width = displayWidth() - 2 * (120 * displayWidth() / 640);
    const int most =
        (displayHeight() - lowerBarTop() - 20) / std::max(fontCurrent().lineHeight(), 1);
    std::string_view rest = message.text;
    for (int line = 0; line < most && !rest.empty(); ++line)
        printCentred(hudTakeLine(rest, width, 511), lowerBarTop() + 10 + 14 * line, white);
    return true;
}

bool showTitle(TimedMessage& message) {
    if (message.left() <= 0) return false;
    const SelectedFont font(titleFont);
    const double light = message.left() < 1 ? message.left() : std::min(message.elapsed(), 1.0);
    printCentred(message.text, 36, static_cast<uint32_t>(31 * light) * 0x010101);
    return true;
}

// The letters after those that are typed come in by quarters.
double lightOf(const TimedMessage& message, int letter) {
    if (message.left() < 0.25) return 4 * message.left();
    const double typed = std::floor(lettersPerSecond * message.elapsed());
    return std::clamp(1 - 0.25 * (letter + 1 - typed), 0.0, 1.0);
}

bool showStardate(TimedMessage& message) {
    if (message.left() <= 0) return false;
    if (!message.begun)
        sfxPlayInSlot(box->typing, SoundId::typing, soundLoadedWhole | soundLoopForever, sound16Bit,
                      sfxEffect, 0, 0, false);
    const SelectedFont font(stardateFont);
    const int letters = static_cast<int>(message.text.size()), y = lowerBarTop() - 16;
    // It may lie over a planet. A rim would darken the letter before it, so all of them come first.
    for (const bool isRim : {true, false}) {
        int x = 8;
        for (int i = 0; i < letters && lightOf(message, i) > 0; ++i) {
            const std::string_view letter(&message.text[i], 1);
            if (isRim)
                aafPrintRim(letter, x, y, lightOf(message, i));
            else
                aafPrintToSurface(letter, x, y, stardateGreen, lightOf(message, i));
            x += aafGetCharWidth(static_cast<uint8_t>(letter[0])) + aafGetSpacing();
        }
    }
    if (lightOf(message, letters - 1) == 1) stopTyping();
    return true;
}

bool run(Slot& slot, bool (*show)(TimedMessage&), void (*silence)()) {
    if (!slot) return false;
    if (box->abortValue == 0 && show(*slot)) return slot->begun = true;
    silence();
    box->toTell.emplace_back(slot->ended, box->abortValue);
    slot.reset();
    return false;
}

void drawBand(int top, int bottom, const HudColor& color) {
    const HudPoint corners[] = {
        {0, top}, {displayWidth(), top}, {displayWidth(), bottom}, {0, bottom}};
    polyDrawHudPolygon(corners, color.red, color.green, color.blue, color.alpha);
}

void startFade(bool out, double seconds, const HudColor& color) {
    const auto part = [](float value) { return std::clamp(value, 0.f, 1.f); };
    box->fade = Fade{
        out, clockGetRealTime(), seconds, {part(color.red), part(color.green), part(color.blue)}};
}

}  // namespace

void hudMessagesStart() {
    keyfuncEndHolds();
    box->active = true;
    box->abortValue = 0;
    box->fade.reset();
    stationRequestExitHud();
    sfxCancelVoicesByType(~0u, 0, 0);
}

void hudClearTimedMessages() {
    box->active = false;
    box->dialog = box->title = box->stardate = std::nullopt;
    box->fade.reset();
    stopVoice();
    stopTyping();
}

bool hudMessagesActive() { return box->active; }
void hudMessagesAbort(int value) { box->abortValue = value; }
void hudSetAbortProcedure(ProcRef procedure) { bound->abort = std::move(procedure); }

void hudAddDialogMessage(std::string_view text, std::string_view voice, double seconds,
                         ProcRef ended) {
    hudSetTimedMessage(box->dialog, text, voice, seconds, std::move(ended));
    if (!text.empty()) hudAddSpokenMessage("", text, 0, 2);
}
void hudAddTitleMessage(std::string_view text, double seconds, ProcRef ended) {
    hudSetTimedMessage(box->title, text, "", seconds, std::move(ended));
}
void hudAddStardateMessage(std::string_view text, double seconds, ProcRef ended) {
    hudSetTimedMessage(box->stardate, text, "", seconds, std::move(ended));
}
void hudFadeMessageIn(double seconds, const HudColor& from) { startFade(false, seconds, from); }
void hudFadeMessageOut(double seconds, const HudColor& to) { startFade(true, seconds, to); }

void hudDrawLetterbox() {
    if (!box->active) return;
    if (box->fade) {
        auto [out, start, seconds, color] = *box->fade;
        const double done = seconds > 0 ? std::min((clockGetRealTime() - start) / seconds, 1.0) : 1;
        color.alpha = static_cast<float>(out ? done : 1 - done);
        if (color.alpha > 0) drawBand(upperBarEnd(), lowerBarTop(), color);
    }
    drawBand(0, upperBarEnd(), {0, 0, 0, 1});
    drawBand(lowerBarTop(), displayHeight(), {0, 0, 0, 1});
}

bool hudRunTimedMessages() {
    if (!box->active) return false;
    bool drew = run(box->dialog, showDialog, stopVoice);
    drew = run(box->title, showTitle, [] {}) || drew;
    drew = run(box->stardate, showStardate, stopTyping) || drew;
    if (std::exchange(box->abortValue, 0) != 0) box->aborted = true;
    return drew;
}

void hudTellEndedMessages() {
    const bool aborted = std::exchange(box->aborted, false);
    for (const auto& [procedure, how] : std::exchange(box->toTell, {})) {
        const ScriptArg argument[] = {how};
        if (procedure && procedure.procedure() != 0)
            interpretCallProcedure(procedure.program(), procedure.procedure(), argument);
    }
    if (aborted) ProcRef(bound->abort).interrupt();
}
