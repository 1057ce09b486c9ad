#include "game/core/frametime.h"

#include "base/state.h"
#include "game/core/clock.h"

#include <optional>

namespace {

constexpr int shortStepMs = 10;

struct Frame : FrameTime {
    std::optional<int64_t> last;  // start of the frame before, in game milliseconds
};
ProgramState<Frame> frame;

void setStep(uint32_t milliseconds) {
    frame->step = milliseconds;
    frame->stepSeconds = static_cast<float>(milliseconds) / 1000.0f;
}

void startFrame() {
    frame->start = clockGetGameTimeLong();
    frame->startSeconds = clockGetGameTime();
}

}  // namespace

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
