#include "game/core/deadline.h"

#include "base/state.h"
#include "game/core/clock.h"
#include "game/core/debug.h"

#include <utility>

namespace {

struct Deadline {
    double at = 0, warnAt = 0;  // mission time
    ProcRef passed, warning;
};
ProgramState<Deadline> deadline;

}  // namespace

double clockGetMissionDeadline() { return deadline->at; }
void clockSetMissionDeadline(double secondsFromNow) {
    deadline->at = clockGetMissionTime() + secondsFromNow;
}
void clockSetDeadlineWarning(double secondsFromNow) {
    deadline->warnAt = clockGetMissionTime() + secondsFromNow;
}
void clockSetDeadlineHandler(ProcRef handler) { deadline->passed = std::move(handler); }
void clockSetDeadlineWarningHandler(ProcRef handler) { deadline->warning = std::move(handler); }

void clockCheckMissionDeadline() {
    if (deadline->passed && deadline->at < clockGetMissionTime()) {
        debugPrint("Calling mission deadline function.");
        // The handler may set the next deadline, so both places are emptied first.
        deadline->warning = {};
        std::exchange(deadline->passed, {}).interrupt();
    }
    if (deadline->warning && deadline->warnAt < clockGetMissionTime()) {
        debugPrint("Calling mission deadline warning function.");
        std::exchange(deadline->warning, {}).interrupt();
    }
}
