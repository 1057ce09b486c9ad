#include "game/core/clock.h"

#include "base/state.h"
#include "game/core/debug.h"
#include "platform/clock.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

constexpr double secondsPerTick = 0.001;
constexpr int shortStepMs = 10;
constexpr int stardateUnitMs = 50;

struct Clocks {
    std::optional<uint32_t> lastTick;
    double gameTime = 0, missionTime = 0;
    double gameRate = secondsPerTick, missionRate = secondsPerTick;  // seconds per tick

    int stardateBase = 0;
    uint32_t stardateStart = 0;
    int64_t (*networkTimeMs)() = nullptr;

    double deadline = 0, warning = 0;
    ProcRef deadlineHandler, warningHandler;

    bool starBackdrop = true;
};
ProgramState<Clocks> clocks;

struct Frame : FrameTime {
    std::optional<int64_t> last;  // start of the frame before, in game milliseconds
};
ProgramState<Frame> frame;

void advance() {
    const uint32_t now = tickCount();
    const uint32_t delta = now - clocks->lastTick.value_or(now);
    clocks->lastTick = now;
    clocks->gameTime += delta * clocks->gameRate;
    clocks->missionTime += delta * clocks->missionRate;
}

uint32_t stardateClock() {
    const int64_t network = clocks->networkTimeMs ? clocks->networkTimeMs() : -1;
    return network >= 0 ? static_cast<uint32_t>(network)
                        : static_cast<uint32_t>(clockGetGameTimeLong());
}

void setStep(uint32_t milliseconds) {
    frame->step = milliseconds;
    frame->stepSeconds = static_cast<float>(milliseconds) / 1000.0f;
}

void startFrame() {
    frame->start = clockGetGameTimeLong();
    frame->startSeconds = clockGetGameTime();
}

}  // namespace

int64_t clockGetGameTimeLong() {
    advance();
    return static_cast<int64_t>(clocks->gameTime * 1000);
}
int clockGetGameTimeMs() { return static_cast<int>(clockGetGameTimeLong()); }

double clockGetGameTime() {
    advance();
    return clocks->gameTime;
}
void clockSetGameTime(double seconds) { clocks->gameTime = seconds; }

void clockAdvance(double seconds) {
    advance();
    clocks->gameTime += seconds;
    clocks->missionTime += seconds;
}

void clockSetTimeScale(double scale) {
    advance();
    if (!(scale > 0)) scale = 0.00001;
    if (scale >= 4) scale = 3.99999;
    clocks->gameRate = clocks->missionRate = scale * secondsPerTick;
}

double clockGetMissionTime() {
    advance();
    return clocks->missionTime;
}
void clockSetMissionTime(double seconds) { clocks->missionTime = seconds; }
void clockAdvanceMissionTime(double seconds) {
    advance();
    clocks->missionTime += seconds;
}
void clockSetMissionTimeScale(double factor) {
    advance();
    if (!(factor > 0)) factor = 0.01;
    clocks->missionRate = factor * secondsPerTick;
}

double clockGetRealTime() {
    advance();
    return static_cast<double>(tickCount64()) * secondsPerTick;
}

int clockGetStarDate() {
    const uint32_t elapsed = stardateClock() - clocks->stardateStart;
    return clocks->stardateBase + static_cast<int>(elapsed / stardateUnitMs);
}
void clockSetStarDate(int date) {
    clocks->stardateBase = date;
    clocks->stardateStart = stardateClock();
}
void clockSetNetworkTimeHook(int64_t (*networkTimeMs)()) { clocks->networkTimeMs = networkTimeMs; }

double clockGetMissionDeadline() { return clocks->deadline; }
void clockSetMissionDeadline(double secondsFromNow) {
    clocks->deadline = clockGetMissionTime() + secondsFromNow;
}
void clockSetDeadlineWarning(double secondsFromNow) {
    clocks->warning = clockGetMissionTime() + secondsFromNow;
}
void clockSetDeadlineHandler(ProcRef handler) { clocks->deadlineHandler = std::move(handler); }
void clockSetDeadlineWarningHandler(ProcRef handler) {
    clocks->warningHandler = std::move(handler);
}

void clockCheckMissionDeadline() {
    if (clocks->deadlineHandler && clocks->deadline < clockGetMissionTime()) {
        debugPrint("Calling mission deadline function.");
        // The handler may set the next deadline, so both places are emptied first.
        clocks->warningHandler = {};
        std::exchange(clocks->deadlineHandler, {}).interrupt();
    }
    if (clocks->warningHandler && clocks->warning < clockGetMissionTime()) {
        debugPrint("Calling mission deadline warning function.");
        std::exchange(clocks->warningHandler, {}).interrupt();
    }
}

int clockToggleFlag() { return clocks->starBackdrop = !clocks->starBackdrop; }
bool clockFlag() { return clocks->starBackdrop; }

int mainGetFrameTimeMs() { return static_cast<int>(frame->step); }
double mainGetFrameTime() { return frame->stepSeconds; }
double mainGetFrameStartTime() { return frame->startSeconds; }

void mainResetFrameTime() {
    startFrame();
    setStep(shortStepMs);
    frame->last = frame->start - shortStepMs;
}

uint32_t mainBeginFrame() {
    startFrame();
    // Whoever sets the game clock back gets a short step, not one of 49 days.
    if (!frame->last || frame->start - *frame->last < 0) frame->last = frame->start - shortStepMs;
    setStep(static_cast<uint32_t>(frame->start - *frame->last));
    return frame->step;
}
void mainEndFrame() {
    // A tick inside this one may have come further.
    if (frame->last && frame->start - *frame->last > 0) frame->last = frame->start;
}
void mainForgetFrame() {
    frame->last.reset();
    setStep(shortStepMs);
}

FrameTime mainGetFrame() { return *frame; }
void mainRestoreFrame(const FrameTime& outer) { static_cast<FrameTime&>(*frame) = outer; }
