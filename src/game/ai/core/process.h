// A process: one piece of behaviour that makes a step in each frame until it succeeds or fails.
//
// Processes are combined into trees (compounds.h), and an agent's reactor runs the trees. Each
// kind is made by a function of its name. Those that fly a ship are written with
// agent/shipprocess.h.
#pragma once

#include "game/ai/core/cells.h"

#include <cstdint>
#include <functional>
#include <memory>

class RIA;
class RPlan;
class RProcess;
class RReactor;

using ProcessPtr = std::unique_ptr<RProcess>;
using Plan = std::shared_ptr<RPlan>;  // a node may hang below several parents

enum class Status : uint16_t { succeeded = 1, failed = 2, running = 3, reset = 4 };

constexpr bool isFinished(Status status) {
    return status == Status::succeeded || status == Status::failed;
}
constexpr Status succeedWhen(bool done) { return done ? Status::succeeded : Status::running; }
constexpr Status failWhen(bool failed) { return failed ? Status::failed : Status::running; }
constexpr Status succeedElseFail(bool yes) { return yes ? Status::succeeded : Status::failed; }

enum PlannerMessageType : int {
    PM_REACTOR_EMPTY = 5,
    PM_ADVANCE = 6,   // the leaf has ended
    PM_SET_PLAN = 7,  // brings a plan graph
    PM_RESTART = 8,   // choose anew from the root
};

class RProcess : public Referable, public Listed<RProcess> {
public:
    using Callback = std::function<Status(RProcess&)>;

    // The name is a literal. A callback stands in for Step.
    explicit RProcess(const char* name, RRSVarList in = {}, RRSVarList out = {},
                      Callback callback = {});
    RProcess(const RProcess&) = delete;
    virtual ~RProcess() = default;

    Status Execute();  // makes a step, and keeps its result
    virtual void SetReactor(RReactor* reactor);
    virtual ProcessPtr Clone() const;  // with the same cells and callback, before its first step
    virtual Status Reset();            // what it remembers stays
    virtual void Print(int indent) const;
    virtual int CountRefs() const;

    void SendPlannerMessage(int type, int value = 0, Plan plan = {}) const;
    RIA* GetIA() const;  // null until it is in a reactor

    const char* name() const { return name_; }
    Status status() const { return status_; }
    bool isFirstStep() const { return status_ == Status::reset; }
    RReactor* reactor() const { return reactor_; }
    const RRSVarList& in() const { return in_; }
    const RRSVarList& out() const { return out_; }

    int cellsTaken = 0;  // to build the tree below it

protected:
    virtual Status Step() { return Status::running; }

private:
    const char* name_;
    Status status_ = Status::reset;
    Callback callback_;
    RRSVarList in_, out_;
    RReactor* reactor_ = nullptr;
};

inline ProcessPtr makeProcess(const char* name, RRSVarList in, RRSVarList out,
                              RProcess::Callback step) {
    return std::make_unique<RProcess>(name, std::move(in), std::move(out), std::move(step));
}

void PrintAllProcesses();
