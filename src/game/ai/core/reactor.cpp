#include "game/ai/core/reactor.h"

#include "game/ai/core/agent.h"
#include "game/ai/core/compounds.h"
#include "game/ai/core/instructions.h"
#include "game/core/debug.h"

RProcess* RReactor::AddProcess(ProcessPtr process) {
    process->SetReactor(this);
    return processes_.emplace_back(std::move(process)).get();
}

int RReactor::AddGuardedProcess(ProcessPtr process) {
    auto guard = std::make_unique<R_GUARD>();
    guard->SetReactor(this);
    const int id = guard->id();
    AddProcess(RDisabling(std::move(guard), std::move(process)));
    return id;
}

// The list is in order again before the process's destructor runs.
void RReactor::deleteAt(size_t index) {
    const ProcessPtr gone = std::move(processes_[index]);
    processes_.erase(processes_.begin() + std::ptrdiff_t(index));
}

void RReactor::RemoveProcess(const RProcess* process) {
    for (size_t i = 0; i < processes_.size(); ++i)
        if (processes_[i].get() == process) return deleteAt(i);
}

void RReactor::Clear() {
    while (!processes_.empty()) deleteAt(0);
}

void RReactor::Run() {
    for (size_t i = 0; i < processes_.size();) {
        if (isFinished(processes_[i]->Execute()))
            deleteAt(i);
        else
            ++i;
    }
    if (processes_.empty() && owner_) SendPlannerMessage(PM_REACTOR_EMPTY, 0, nullptr);
}

void RReactor::SendPlannerMessage(int type, int value, Plan plan) const {
    if (owner_)
        owner_->SendPlannerMessage(type, value, std::move(plan));
    else
        debugPrint("No planner in routine RReactor::SendPlannerMessage!\n");
}

void RReactor::PrintTopLevel() const {
    debugPrint("Names of top level processes in reactor %p (%s):\n", static_cast<const void*>(this),
               owner_ ? owner_->GetName() : "");
    for (const ProcessPtr& process : processes_)
        debugPrint("  %p %s\n", static_cast<void*>(process.get()), process->name());
}
