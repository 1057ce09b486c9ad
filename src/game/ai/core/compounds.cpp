#include "game/ai/core/compounds.h"

#include "game/ai/core/reactor.h"

#include <array>
#include <cstdio>

namespace {

using enum Status;

Status run(RProcess& child) {
    return isFinished(child.status()) ? child.status() : child.Execute();
}

// A rule says how the children's steps make the compound's.
template <size_t count>
class Compound final : public RProcess {
public:
    using Children = std::array<ProcessPtr, count>;
    using Rule = Status (*)(Compound&);

    Compound(const char* name, Children children, Rule rule)
        : RProcess(name), children_(std::move(children)), rule_(rule) {}

    RProcess& operator[](size_t index) { return *children_[index]; }

    void SetReactor(RReactor* reactor) override {
        RProcess::SetReactor(reactor);
        for (ProcessPtr& child : children_)
            if (!child->reactor()) child->SetReactor(reactor);
    }
    ProcessPtr Clone() const override {
        Children clones;
        for (size_t i = 0; i < count; ++i) clones[i] = children_[i]->Clone();
        return std::make_unique<Compound>(name(), std::move(clones), rule_);
    }
    Status Reset() override {
        for (ProcessPtr& child : children_) child->Reset();
        lastAnswer = reset;
        return RProcess::Reset();
    }
    void Print(int indent) const override {
        RProcess::Print(indent);
        for (const ProcessPtr& child : children_) child->Print(indent + 4);
    }
    int CountRefs() const override {
        int sum = 0;
        for (const ProcessPtr& child : children_) sum += child->CountRefs();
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
ProcessPtr compound(const char* name, typename Compound<sizeof...(Children)>::Rule rule,
                    Children&... children) {
    return std::make_unique<Compound<sizeof...(Children)>>(name, std::array{std::move(children)...},
                                                           rule);
}

}  // namespace

ProcessPtr RSequential(ProcessPtr first, ProcessPtr second) {
    const auto rule = [](Compound<2>& c) { return isFinished(run(c[0])) ? run(c[1]) : running; };
    return compound("RSequential", rule, first, second);
}

ProcessPtr RConcurrent(ProcessPtr first, ProcessPtr second) {
    const auto rule = [](Compound<2>& c) {
        const bool firstEnded = isFinished(run(c[0]));
        const bool secondEnded = isFinished(run(c[1]));
        return succeedWhen(firstEnded && secondEnded);
    };
    return compound("RConcurrent", rule, first, second);
}

ProcessPtr RConditional(ProcessPtr condition, ProcessPtr body) {
    const auto rule = [](Compound<2>& c) {
        const Status answer = run(c[0]);
        return answer == succeeded && run(c[1]) != reset ? c[1].status() : answer;
    };
    return compound("RConditional", rule, condition, body);
}

ProcessPtr RDisabling(ProcessPtr monitor, ProcessPtr body) {
    const auto rule = [](Compound<2>& c) {
        return isFinished(run(c[0])) ? c[0].status() : run(c[1]);
    };
    return compound("RDisabling", rule, monitor, body);
}

ProcessPtr RNegation(ProcessPtr child) {
    const auto rule = [](Compound<1>& c) {
        const Status status = run(c[0]);
        return isFinished(status) ? succeedElseFail(status == failed) : status;
    };
    return compound("RNegation", rule, child);
}

ProcessPtr RSynchronousRecurrent(ProcessPtr trigger, ProcessPtr body) {
    const auto rule = [](Compound<2>& c) {
        const Status answer = run(c[0]);
        if (answer == succeeded && isFinished(c[1].Execute())) c.Reset();
        return failWhen(answer == failed);
    };
    return compound("RSynchronousRecurrent", rule, trigger, body);
}

ProcessPtr RASynchronousRecurrent(ProcessPtr trigger, ProcessPtr body) {
    const auto rule = [](Compound<2>& c) {
        const Status answer = run(c[0]);
        if (answer != succeeded) return failWhen(answer == failed);
        c.Reset();
        if (RReactor* reactor = c[1].reactor())
            reactor->AddProcess(c[1].Clone());
        else
            std::printf("Error spawning process!\n");
        return running;
    };
    return compound("RASynchronousRecurrent", rule, trigger, body);
}

ProcessPtr RIfThenElse(ProcessPtr condition, ProcessPtr then, ProcessPtr otherwise) {
    const auto rule = [](Compound<3>& c) {
        const Status answer = run(c[0]);
        return isFinished(answer) ? run(c[answer == succeeded ? 1 : 2]) : answer;
    };
    return compound("RIfThenElse", rule, condition, then, otherwise);
}

ProcessPtr RecurrentIfThenElse(ProcessPtr condition, ProcessPtr then, ProcessPtr otherwise) {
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

ProcessPtr RSucceed() {
    return makeProcess("RSucceed", {}, {}, [](RProcess&) { return succeeded; });
}

ProcessPtr RFail() {
    return makeProcess("RFail", {}, {}, [](RProcess&) { return failed; });
}
