#include "game/ai/core/process.h"

#include "game/ai/core/reactor.h"
#include "game/core/debug.h"

RProcess::RProcess(const char* name, RRSVarList in, RRSVarList out, Callback callback)
    : name_(name), callback_(std::move(callback)), in_(std::move(in)), out_(std::move(out)) {}

Status RProcess::Execute() {
    if (reactor_ && reactor_->isHalted()) return Status::running;
    return status_ = callback_ ? callback_(*this) : Step();
}

void RProcess::SetReactor(RReactor* reactor) { reactor_ = reactor; }

ProcessPtr RProcess::Clone() const {
    ProcessPtr clone = makeProcess(name_, in_, out_, callback_);
    clone->reactor_ = reactor_;
    return clone;
}

Status RProcess::Reset() { return status_ = Status::reset; }

void RProcess::Print(int indent) const { debugPrint("%*s%s\n", indent, "", name_); }

int RProcess::CountRefs() const { return in_.CountRefs() + out_.CountRefs(); }

void RProcess::SendPlannerMessage(int type, int value, Plan plan) const {
    if (reactor_)
        reactor_->SendPlannerMessage(type, value, std::move(plan));
    else
        debugPrint("No reactor for process in routine RProcess::SendPlannerMessage!\n");
}

RIA* RProcess::GetIA() const {
    if (reactor_) return reactor_->owner();
    debugPrint("No reactor for process in routine RProcess::GetIA!\n");
    return nullptr;
}

void PrintAllProcesses() {
    debugPrint("Names of all processes:\n");
    RProcess::forEachLive([](RProcess& process) {
        debugPrint("%p %s", static_cast<void*>(&process), process.name());
    });
}
