#include "game/ai/core/instructions.h"

#include "game/ai/core/reactor.h"
#include "game/core/debug.h"

namespace {

using enum Status;

Situation* situationOf(const RProcess& process) {
    return process.reactor()->FindSituation(situationName(process.in()));
}

bool hasInstances(const Situation* situation) { return situation && !situation->instances.empty(); }

SituationInstance* instanceOf(const RProcess& process) {
    Situation* situation = situationOf(process);
    return situation ? situation->find(process.in().get<int>(1)) : nullptr;
}

Status inhibit(RProcess& process) {
    process.reactor()->FindOrCreateSituation(situationName(process.in())).inhibited = true;
    return succeeded;
}

class Assertion final : public RProcess {
public:
    explicit Assertion(RRSVarList arguments) : RProcess("R_ASSERT", std::move(arguments)) {}
    ~Assertion() override {
        if (instance_) reactor()->RetractSituation(instance_.get());
    }

    void SetReactor(RReactor* reactor) override {
        RProcess::SetReactor(reactor);
        instance_.reset();
    }
    ProcessPtr Clone() const override { return R_ASSERT(in()); }
    void Print(int indent) const override {
        debugPrint("%*s%s%s\n", indent, "", name(), instance_ ? "" : " - no instance yet");
    }

private:
    Status Step() override {
        if (!instance_) instance_ = &reactor()->AssertSituation(in());
        return instance_->status;
    }

    Ref<SituationInstance> instance_;
};

}  // namespace

void R_GUARD::SetReactor(RReactor* reactor) {
    giveIdBack();
    RProcess::SetReactor(reactor);
    id_ = reactor->guardIds.Take();
}

Status R_GUARD::Step() {
    if (!reactor()->guardIds.isKilled(id_)) return running;
    giveIdBack();
    return succeeded;
}

void R_GUARD::giveIdBack() {
    if (id_ < 0) return;
    reactor()->guardIds.Kill(id_);
    reactor()->guardIds.Release(std::exchange(id_, -1));
}

ProcessPtr R_KILL(int guardId) {
    return makeProcess("R_KILL", {}, {}, [guardId](RProcess& process) {
        process.reactor()->guardIds.Kill(guardId);
        return succeeded;
    });
}

ProcessPtr R_ASSERT(RRSVarList nameAndArguments) {
    return std::make_unique<Assertion>(std::move(nameAndArguments));
}

ProcessPtr R_FAIL(PointerCell name, IntCell instance) {
    return makeProcess("R_FAIL", {name, instance}, {}, [](RProcess& process) {
        SituationInstance* found = instanceOf(process);
        if (found) found->status = failed;
        return succeedWhen(found != nullptr);
    });
}

ProcessPtr R_SUCCEED(PointerCell name, IntCell instance) {
    return makeProcess("R_SUCCEED", {name, instance}, {}, [](RProcess& process) {
        SituationInstance* found = instanceOf(process);
        if (!found) return running;
        if (!found->situation->inhibited) found->status = succeeded;
        return found->status;
    });
}

ProcessPtr R_SIT(PointerCell name, RRSVarList numberAndArguments) {
    return makeProcess("R_SIT", {name}, std::move(numberAndArguments), [](RProcess& process) {
        const Situation* situation = situationOf(process);
        if (!hasInstances(situation) || situation->inhibited) return running;
        const SituationInstance& newest = situation->instances.front();
        process.out().at(0).value = newest.number;
        for (int i = 1; i < process.out().count(); ++i)
            process.out().at(i).value = newest.arguments.at(i).value;
        return succeeded;
    });
}

ProcessPtr R_WAIT(PointerCell name) {
    return makeProcess("R_WAIT", {name}, {}, [](RProcess& process) {
        return succeedWhen(!hasInstances(situationOf(process)));
    });
}

ProcessPtr R_INHIBIT(PointerCell name) { return makeProcess("R_INHIBIT", {name}, {}, inhibit); }

ProcessPtr R_UNINHIBIT(PointerCell name) {
    return makeProcess("R_UNINHIBIT", {name}, {}, [](RProcess& process) {
        Situation* situation = situationOf(process);
        if (hasInstances(situation))
            situation->inhibited = false;
        else
            process.reactor()->DropSituation(situation);
        return succeeded;
    });
}

ProcessPtr R_WAITINHIBIT(PointerCell name) {
    return makeProcess("R_WAITINHIBIT", {name}, {}, [](RProcess& process) {
        return hasInstances(situationOf(process)) ? running : inhibit(process);
    });
}
