#include "game/ai/core/compounds.h"

#include <array>

#include "game/ai/core/reactor.h"

namespace {

using enum Status;

Status run(RProcess& child) { return isFinished(child.status()) ? child.status() : child.Execute(); }

// A rule says how the children's steps make the compound's.
template <size_t count>
class Compound final : public RProcess {
public:
    using Children = std::array<Process, count>;
    using Rule = Status (*)(Compound&);

    Compound(const char* name, Children children, Rule rule)
        : RProcess(name), children_(std::move(children)), rule_(rule) {}

    RProcess& operator[](size_t index) { return *children_[index]; }

    void SetReactor(RReactor* reactor) override {
        RProcess::SetReactor(reactor);
        for (Process& child : children_)
            if (!child->reactor()) child->SetReactor(reactor);
    }
    Process Clone() const override {
        Children clones;
        for (size_t i = 0; i < count; ++i) clones[i] = children_[i]->Clone();
        return std::make_unique<Compound>(name(), std::move(clones), rule_);
    }
    Status Reset() override {
        for (Process& child : children_) child->Reset();
        lastAnswer = reset;
        return RProcess::Reset();
    }
    void Print(int indent) const override {
        RProcess::Print(indent);
        for (const Process& child : children_) child->Print(indent + 4);
    }
    int CountRefs() const override {
        int sum = 0;
        for (const Process& child : children_) sum += child->CountRefs();
        return sum;
    }

    Status lastAnswer = reset;  // of a condition that is asked again and again

private:
    Status Step() override {
        if (isFirstStep()) Reset();
        return rule_(*this);
    }

    Children children_;
    Rule rule_;
};

template <class... Children>
Process compound(const char* name, typename Compound<sizeof...(Children)>::Rule rule,
                 Children&... children) {
    return std::make_unique<Compound<sizeof...(Children)>>(
        name, std::array{std::move(children)...}, rule);
}

}  // namespace

Process RSequential(Process first, Process second) {
    const auto rule = [](Compound<2>& c) { return isFinished(run(c[0])) ? run(c[1]) : running; };
    return compound("RSequential", rule, first, second);
}

Process RConcurrent(Process first, Process second) {
    const auto rule = [](Compound<2>& c) {
        const bool firstEnded = isFinished(run(c[0]));
        const bool secondEnded = isFinished(run(c[1]));
        return succeedWhen(firstEnded && secondEnded);
    };
    return compound("RConcurrent", rule, first, second);
}

Process RConditional(Process condition, Process body) {
    const auto rule = [](Compound<2>& c) {
        const Status answer = run(c[0]);
        return answer == succeeded && run(c[1]) != reset ? c[1].status() : answer;
    };
    return compound("RConditional", rule, condition, body);
}

Process RDisabling(Process monitor, Process body) {
    const auto rule = [](Compound<2>& c) {
        return isFinished(run(c[0])) ? c[0].status() : run(c[1]);
    };
    return compound("RDisabling", rule, monitor, body);
}

Process RNegation(Process child) {
    const auto rule = [](Compound<1>& c) {
        const Status status = run(c[0]);
        return isFinished(status) ? succeedElseFail(status == failed) : status;
    };
    return compound("RNegation", rule, child);
}

Process RSynchronousRecurrent(Process trigger, Process body) {
    const auto rule = [](Compound<2>& c) {
        const Status answer = run(c[0]);
        if (answer == succeeded && isFinished(c[1].Execute())) c.Reset();
        return failWhen(answer == failed);
    };
    return compound("RSynchronousRecurrent", rule, trigger, body);
}

Process RASynchronousRecurrent(Process trigger, Process body) {
    const auto rule = [](Compound<2>& c) {
        const Status answer = run(c[0]);
        if (answer != succeeded) return failWhen(answer == failed);
        c.Reset();
        if (RReactor* reactor = c[1].reactor()) reactor->AddProcess(c[1].Clone());
        else std::printf("Error spawning process!\n");
        return running;
    };
    return compound("RASynchronousRecurrent", rule, trigger, body);
}

Process RIfThenElse(Process condition, Process then, Process otherwise) {
    const auto rule = [](Compound<3>& c) {
        const Status answer = run(c[0]);
        return isFinished(answer) ? run(c[answer == succeeded ? 1 : 2]) : answer;
    };
    return compound("RIfThenElse", rule, condition, then, otherwise);
}

Process RecurrentIfThenElse(Process condition, Process then, Process otherwise) {
    const auto rule = [](Compound<3>& c) {
        const auto branch = [&c](Status answer) -> RProcess& {
            return c[answer == succeeded ? 1 : 2];
        };
        const Status answer = run(c[0]);
        const Status before = std::exchange(c.lastAnswer, answer);
        if (isFinished(before) && before != answer) branch(before).Reset();
        if (!isFinished(answer)) return answer;
        c[0].Reset();
        return run(branch(answer));
    };
    return compound("RecurrentIfThenElse", rule, condition, then, otherwise);
}

Process RSucceed() {
    return makeProcess("RSucceed", {}, {}, [](RProcess&) { return succeeded; });
}

Process RFail() {
    return makeProcess("RFail", {}, {}, [](RProcess&) { return failed; });
}
