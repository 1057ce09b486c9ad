// Processes that are made of others. A child that has finished makes no more steps until a reset.
//
// The order in which arguments are built is not fixed: draw random numbers before the call.
#pragma once

#include <concepts>

#include "game/ai/core/process.h"

// One after the other, whether the first succeeds or fails. It ends as the last one does.
Process RSequential(Process first, Process second);
// Side by side. It succeeds when all have ended, however they did.
Process RConcurrent(Process first, Process second);
// The body once the condition has succeeded. It fails with the condition.
Process RConditional(Process condition, Process body);
// Side by side until any of them ends, and it ends as that one does.
Process RDisabling(Process monitor, Process body);

Process RNegation(Process child);
// Each success of the trigger runs the body to its end. It fails with the trigger.
Process RSynchronousRecurrent(Process trigger, Process body);
// Each success of the trigger starts a copy of the body as a tree of its own.
Process RASynchronousRecurrent(Process trigger, Process body);
Process RIfThenElse(Process condition, Process then, Process otherwise);
// Asks the condition in every frame. A branch that is left starts anew the next time.
Process RecurrentIfThenElse(Process condition, Process then, Process otherwise);
Process RSucceed();
Process RFail();

template <std::same_as<Process>... More>
Process RSequential(Process a, Process b, Process c, More... more) {
    return RSequential(std::move(a), RSequential(std::move(b), std::move(c), std::move(more)...));
}
template <std::same_as<Process>... More>
Process RConcurrent(Process a, Process b, Process c, More... more) {
    return RConcurrent(std::move(a), RConcurrent(std::move(b), std::move(c), std::move(more)...));
}
template <std::same_as<Process>... More>
Process RConditional(Process a, Process b, Process c, More... more) {
    return RConditional(std::move(a), RConditional(std::move(b), std::move(c), std::move(more)...));
}
template <std::same_as<Process>... More>
Process RDisabling(Process a, Process b, Process c, More... more) {
    return RDisabling(std::move(a), RDisabling(std::move(b), std::move(c), std::move(more)...));
}
