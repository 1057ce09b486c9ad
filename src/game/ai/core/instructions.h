// The processes that work on a reactor's situations and guard ids.
//
// A situation's name is a cell that points to its text.
#pragma once

#include "game/ai/core/process.h"

// It takes an id when it gets its reactor, and succeeds once that id is killed.
class R_GUARD final : public RProcess {
public:
    R_GUARD() : RProcess("R_GUARD") {}
    ~R_GUARD() override { giveIdBack(); }

    void SetReactor(RReactor* reactor) override;
    Process Clone() const override { return std::make_unique<R_GUARD>(); }
    int id() const { return id_; }  // -1: none

private:
    Status Step() override;
    void giveIdBack();

    int id_ = -1;
};

Process R_KILL(int guardId);

// Holds an instance of the situation for as long as it lives, and ends as that is marked.
Process R_ASSERT(RRSVarList nameAndArguments);
// Both wait for the instance and mark it. The second also waits while the situation is inhibited.
Process R_FAIL(PointerCell name, IntCell instance);
Process R_SUCCEED(PointerCell name, IntCell instance);
// Waits for an instance that is not inhibited, and copies the newest one's number and arguments.
Process R_SIT(PointerCell name, RRSVarList numberAndArguments);
Process R_WAIT(PointerCell name);  // until there is no instance
Process R_INHIBIT(PointerCell name);
Process R_UNINHIBIT(PointerCell name);
Process R_WAITINHIBIT(PointerCell name);  // R_WAIT, then R_INHIBIT
