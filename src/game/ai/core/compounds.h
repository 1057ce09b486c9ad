// Processes that are made of others. A child that has finished makes no more steps until a reset.
//
// The order in which arguments are built is not fixed: draw random numbers before the call.
#pragma once

#include "game/ai/core/process.h"

#include <concepts>

// One after the other, whether the first succeeds or fails. It ends as the last one does.
ProcessPtr RSequential(ProcessPtr first, ProcessPtr second);
// Side by side. It succeeds when all have ended, however they did.
ProcessPtr RConcurrent(ProcessPtr first, ProcessPtr second);
// The body once the condition has succeeded. It fails with the condition.
ProcessPtr RConditional(ProcessPtr condition, ProcessPtr body);
// Side by side until any of them ends, and it ends as that one does.
ProcessPtr RDisabling(ProcessPtr monitor, ProcessPtr body);

ProcessPtr RNegation(ProcessPtr child);
// Each success of the trigger runs the body to its end. It fails with the trigger.
ProcessPtr RSynchronousRecurrent(ProcessPtr trigger, ProcessPtr body);
// Each success of the trigger starts a copy of the body as a tree of its own.
ProcessPtr RASynchronousRecurrent(ProcessPtr trigger, ProcessPtr body);
ProcessPtr RIfThenElse(ProcessPtr condition, ProcessPtr then, ProcessPtr otherwise);
// Asks the condition in every frame. A branch that is left starts anew the next time.
ProcessPtr RecurrentIfThenElse(ProcessPtr condition, ProcessPtr then, ProcessPtr otherwise);
ProcessPtr RSucceed();
ProcessPtr RFail();

template <std::same_as<ProcessPtr>... More>
ProcessPtr RSequential(ProcessPtr a, ProcessPtr b, ProcessPtr c, More... more) {
    return RSequential(std::move(a), RSequential(std::move(b), std::move(c), std::move(more)...));
}
template <std::same_as<ProcessPtr>... More>
ProcessPtr RConcurrent(ProcessPtr a, ProcessPtr b, ProcessPtr c, More... more) {
    return RConcurrent(std::move(a), RConcurrent(std::move(b), std::move(c), std::move(more)...));
}
template <std::same_as<ProcessPtr>... More>
ProcessPtr RConditional(ProcessPtr a, ProcessPtr b, ProcessPtr c, More... more) {
    return RConditional(std::move(a), RConditional(std::move(b), std::move(c), std::move(more)...));
}
template <std::same_as<ProcessPtr>... More>
ProcessPtr RDisabling(ProcessPtr a, ProcessPtr b, ProcessPtr c, More... more) {
    return RDisabling(std::move(a), RDisabling(std::move(b), std::move(c), std::move(more)...));
}
