#include "game/ai/core/agent.h"

#include "base/log.h"
#include "base/text.h"
#include "game/ai/core/memory.h"
#include "game/core/debug.h"

#include <algorithm>

namespace {

constexpr size_t longestName = 31;

double unitInterval(double value) { return value >= 0 ? std::min(value, 1.0) : 0; }

}  // namespace

// Runs code of plans and processes, during which none of them may be freed from outside.
template <class Job>
void RIA::work(Job job) {
    atWork_ = true;
    try {
        job();
    } catch (const std::exception& error) {
        logLine("The AI of %s gives up its plan: %s", GetName(), error.what());
        planner.clearWanted_ = true;
    }
    if (planner.clearWanted_) planner.dropGraph();
    planner.clearWanted_ = false;
    atWork_ = false;
}

void RIA::settle() {
    if (!ticking_ && !atWork_) onSettled();
}

// --- The planner

bool RPlanner::Post(int type, int value, Plan plan) {
    if (type < 0 || type > PM_RESTART) {
        debugPrint("Message to planner not recognized!\n");
        return false;
    }
    if (messages_.size() >= capacity) {
        debugPrint("Planner message buffer overflow!\n");
        return false;
    }
    messages_.push_back({type, value, std::move(plan)});
    return true;
}

void RPlanner::dropGraph() {
    agent_.reactor.Clear();
    if (root_) agent_.onRootRemoved(*root_);
    root_.reset();
}

void RPlanner::install(Plan root) {
    if (!root) return;
    root->setAgent(&agent_);
    if (agent_.atWork_) {
        Post(PM_SET_PLAN, 0, std::move(root));
        return;
    }
    agent_.work([&] {
        dropGraph();
        root_ = std::move(root);
        root_->walkOn();
    });
}

void RPlanner::ClearPlans() {
    for (PlannerMessage& message : messages_)
        if (message.type == PM_SET_PLAN) message = {};
    clearWanted_ = true;
    if (agent_.atWork_) return;
    agent_.work([] {});
    agent_.settle();
}

bool RPlanner::hasQueuedPlan() const {
    return std::ranges::count(messages_, PM_SET_PLAN, &PlannerMessage::type) > 0;
}

void RPlanner::handleMessages() {
    bool restarted = false;
    // Walking the graph may post more.
    for (size_t i = 0; i < messages_.size() && !agent_.reactor.isHalted(); ++i) {
        const int type = messages_[i].type;
        if (type == PM_SET_PLAN && messages_[i].plan) {
            agent_.SetPlan(std::move(messages_[i].plan));
            break;
        }
        if (!root_) continue;

        // An advance behind a restart was meant for the leaf that the restart has ended. A root
        // whose children were all vetoed has nothing left that would wake it.
        const bool stranded = root_->type() != PlanType::leaf && !root_->currentChild();
        if (type == PM_RESTART) {
            agent_.work([this] { root_->Restart(); });
            restarted = true;
        } else if ((type == PM_ADVANCE && !restarted) || (type == PM_REACTOR_EMPTY && stranded)) {
            agent_.work([this] { root_->walkOn(); });
        }
    }
    DiscardMessages();
}

// --- The agent

RIA::RIA(std::string_view name) : name_(name.substr(0, longestName)) {}

RIA::~RIA() { freePlansAndProcesses(); }

void RIA::freePlansAndProcesses() {
    atWork_ = true;
    reactor.Clear();
    planner.root_.reset();
    planner.DiscardMessages();
}

void RIA::Tick() {
    if (ticking_ || atWork_) return;
    ticking_ = true;
    work([this] { reactor.Run(); });
    planner.handleMessages();
    externalReward = externalHarm = 0;
    ticking_ = false;
    settle();
}

void RIA::SetPlan(Plan root) { planner.install(std::move(root)); }

bool RIA::Command(std::string_view word, const CommandArgument& argument) {
    if (textEqualNoCase(word, "Clear")) {
        planner.ClearPlans();
        return true;
    }
    if (!textEqualNoCase(word, "LoadPlan")) return HandleCommand(word, argument);

    const Plan* plan = std::get_if<Plan>(&argument);
    const bool wasTicking = std::exchange(ticking_, true);  // it settles once, with the new graph
    planner.ClearPlans();
    if (plan) planner.install(*plan);
    ticking_ = wasTicking;
    settle();
    return true;
}

void RIA::SendPlannerMessage(int type, int value, Plan plan) {
    planner.Post(type, value, std::move(plan));
}

const char* RIA::CurrentPlanName() const {
    return planner.root() ? planner.root()->name().c_str() : nullptr;
}

void RIA::SetLearningWeights(double reward, double harm, double randomness) {
    rewardWeight_ = unitInterval(reward);
    harmWeight_ = unitInterval(harm);
    randomness_ = unitInterval(randomness);
}

MemoryFile& RIA::memory() {
    if (!memoryFile) selectDefaultMemoryFile();
    return *memoryFile;
}

void RIA::selectDefaultMemoryFile() {
    memoryFile = &MemoryDirectory::FindOrCreate("ships").FindOrCreateFile(name_);
}
