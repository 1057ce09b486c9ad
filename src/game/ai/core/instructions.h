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
    ProcessPtr Clone() const override { return std::make_unique<R_GUARD>(); }
    int id() const { return id_; }  // -1: none

private:
    Status Step() override;
    void giveIdBack();

    int id_ = -1;
};

ProcessPtr R_KILL(int guardId);

// Holds an instance of the situation for as long as it lives, and ends as that is marked.
ProcessPtr R_ASSERT(RRSVarList nameAndArguments);
// Both wait for the instance and mark it. The second also waits while the situation is inhibited.
ProcessPtr R_FAIL(PointerCell name, IntCell instance);
ProcessPtr R_SUCCEED(PointerCell name, IntCell instance);
// Waits for an instance that is not inhibited, and copies the newest one's number and arguments.
ProcessPtr R_SIT(PointerCell name, RRSVarList numberAndArguments);
ProcessPtr R_WAIT(PointerCell name);  // until there is no instance
ProcessPtr R_INHIBIT(PointerCell name);
ProcessPtr R_UNINHIBIT(PointerCell name);
ProcessPtr R_WAITINHIBIT(PointerCell name);  // R_WAIT, then R_INHIBIT
