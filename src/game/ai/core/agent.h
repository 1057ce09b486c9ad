// An agent: the mind of one ship, guided torpedo or squadron.
//
// In each tick its reactor runs every process once. Then its planner acts on the messages of that
// run: it walks on to the next leaf, chooses anew, or installs another graph.
//
// Processes call scripts, and scripts give orders. So whatever would free a plan or a process
// while the agent is at work is noted, and carried out afterwards.
#pragma once

#include "game/ai/core/plan.h"
#include "game/ai/core/reactor.h"

#include <string>
#include <string_view>
#include <variant>
#include <vector>

class MemoryFile;

// What comes with a command word. No argument is the null ship.
using CommandArgument =
    std::variant<Ship*, WorldObject*, DVector, Vector, int, double, std::string_view, Plan>;

struct PlannerMessage {
    int type = 0, value = 0;
    Plan plan;
};

class RPlanner {
public:
    static constexpr size_t capacity = 64;

    explicit RPlanner(RIA& agent) : agent_(agent) {}

    RPlan* root() const { return root_.get(); }
    bool Post(int type, int value, Plan plan);  // false: refused, and the plan is freed
    void install(Plan root);
    void ClearPlans();  // also the reactor, and the plans that were queued until now
    void DiscardMessages() { messages_.clear(); }
    void handleMessages();
    bool hasQueuedPlan() const;

private:
    friend class RIA;
    void dropGraph();

    RIA& agent_;
    Plan root_;
    std::vector<PlannerMessage> messages_;
    bool clearWanted_ = false;
};

class RIA {
public:
    explicit RIA(std::string_view name);
    RIA(const RIA&) = delete;
    virtual ~RIA();

    // An exception in one of its processes or plans costs it its plan graph, and no more.
    void Tick();

    virtual void SetPlan(Plan root);
    // "Clear", "LoadPlan", and whatever HandleCommand knows.
    bool Command(std::string_view word, const CommandArgument& argument = {});
    virtual bool HandleCommand(std::string_view, const CommandArgument&) { return false; }
    virtual const char* GetName() const { return name_.c_str(); }
    virtual void OnPlanDeleted(const RPlan&) {}
    void SendPlannerMessage(int type, int value = 0, Plan plan = {});
    const char* CurrentPlanName() const;  // null without a plan
    bool isAtWork() const { return atWork_; }

    void SetLearningWeights(double reward, double harm, double randomness);  // each 0 to 1
    double rewardWeight() const { return rewardWeight_; }
    double harmWeight() const { return harmWeight_; }
    double randomness() const { return randomness_; }  // 0: always the best plan
    MemoryFile& memory();                              // selects one when there is none yet

    RReactor reactor{this};
    RPlanner planner{*this};
    double externalReward = 0, externalHarm = 0;  // of this frame
    bool learns = false;
    Ref<MemoryFile> memoryFile;

protected:
    virtual void selectDefaultMemoryFile();
    virtual void onRootRemoved(const RPlan&) {}  // the installed one; no place to call a script
    virtual void onSettled() {}                  // after a tick or a change of plans
    void settle();                               // calls that, unless there is more to come
    void freePlansAndProcesses();                // for destructors

private:
    friend class RPlanner;
    template <class Job>
    void work(Job job);

    std::string name_;
    double rewardWeight_ = 0.5, harmWeight_ = 0.5, randomness_ = 0.5;
    bool atWork_ = false, ticking_ = false;
};
