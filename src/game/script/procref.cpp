#include "game/script/procref.h"

#include "base/state.h"
#include "game/script/calls.h"
#include "game/script/program.h"

#include <algorithm>
#include <vector>

namespace {

// Every pair that game code remembers, once. Nobody frees a pair that is still in use.
struct Registry {
    std::vector<std::shared_ptr<ProcRef::Target>> targets;
};

ProgramState<Registry> registry;

}  // namespace

ProcRef::ProcRef(ScriptProgram* program, int procedure) {
    if (!program || program->killed) return;
    auto& targets = registry->targets;
    for (const auto& target : targets) {
        if (target->program != program || target->procedure != procedure) continue;
        target_ = target;
        return;
    }
    std::erase_if(targets, [](const auto& target) { return target.use_count() == 1; });
    targets.push_back(std::make_shared<Target>(Target{program, procedure}));
    target_ = targets.back();
}

void ProcRef::interrupt() const {
    // The procedure may replace this very reference.
    if (const ProcRef self = *this) interpretCallInterrupt(self.program(), self.procedure());
}

void ProcRef::start() const {
    if (const ProcRef self = *this) interpretStartInterrupt(self.program(), self.procedure());
}

void procRefProgramKilled(const ScriptProgram* program) {
    for (const auto& target : registry->targets)
        if (target->program == program) target->program = nullptr;
}
