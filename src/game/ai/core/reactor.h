// An agent's reactor: it runs each of its process trees once a frame, the oldest first, and
// deletes those that have finished.
#pragma once

#include "game/ai/core/situation.h"

#include <vector>

class RReactor : public Situations {
public:
    explicit RReactor(RIA* owner = nullptr) : owner_(owner) {}
    RReactor(const RReactor&) = delete;
    ~RReactor() { Clear(); }

    // One that is added during a run makes its first step in that run.
    RProcess* AddProcess(ProcessPtr process);
    int AddGuardedProcess(ProcessPtr process);  // returns the id that kills it
    // Neither may be called by a running process. A process that is not at the top level stays.
    void RemoveProcess(const RProcess* process);
    void Clear();

    void Run();
    // No process makes another step, even in the present run: what they work on is gone.
    void halt() { halted_ = true; }
    bool isHalted() const { return halted_; }

    void SendPlannerMessage(int type, int value, Plan plan) const;
    void PrintTopLevel() const;

    RIA* owner() const { return owner_; }
    const std::vector<ProcessPtr>& processes() const { return processes_; }

    GuardIdPool guardIds;

private:
    void deleteAt(size_t index);

    RIA* owner_;
    std::vector<ProcessPtr> processes_;
    bool halted_ = false;
};
