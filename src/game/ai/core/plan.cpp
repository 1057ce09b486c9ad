#include "game/ai/core/plan.h"

#include "game/ai/core/agent.h"
#include "game/ai/core/compounds.h"
#include "game/ai/core/random.h"
#include "game/core/debug.h"

#include <algorithm>
#include <cmath>

namespace {

void reportWalkError(const char* error, const RPlan& node) {
    debugPrint("Error %s %s.\n", error, node.name().c_str());
}

ProcessPtr RNewLeaf() {
    return makeProcess("RNewLeaf", {}, {}, [](RProcess& process) {
        process.SendPlannerMessage(PM_ADVANCE);
        return Status::succeeded;
    });
}

ProcessPtr RPlanNodeDone() {
    return makeProcess("RPlanNodeDone", {}, {}, [](RProcess&) { return Status::succeeded; });
}

}  // namespace

RPlan::RPlan(std::string_view name, PlanType type, std::vector<Plan> children)
    : name_(name), type_(type) {
    if (type != PlanType::leaf) AddChildren(std::move(children));
}

RPlan::~RPlan() {
    if (agent_) agent_->OnPlanDeleted(*this);
    for (Plan& child : children_) {
        if (child.use_count() > 1 && child->parent_ == this) child->parent_ = nullptr;
        child.reset();
    }
    removeProcessTree();
}

void RPlan::AddChildren(std::vector<Plan> children) {
    children_.insert(children_.begin(), children.begin(), children.end());
    for (const Plan& child : children_) child->parent_ = this;
    if (agent_) setAgent(agent_);
}

void RPlan::setAgent(RIA* agent) {
    agent_ = agent;
    for (const Plan& child : children_) child->setAgent(agent);
}

// --- Process trees

void RPlan::Expand() {
    CountAllocations(false);
    ProcessPtr tree = BuildProcessTree();
    if (!tree) return;
    tree->cellsTaken = CountAllocations(true);
    ProcessPtr atEnd = type_ == PlanType::leaf ? RNewLeaf() : RPlanNodeDone();
    processTree_ = agent_->reactor.AddProcess(RSequential(std::move(tree), std::move(atEnd)));
}

void RPlan::removeProcessTree() {
    if (agent_ && processTree_) agent_->reactor.RemoveProcess(processTree_.get());
    processTree_.reset();
}

void RPlan::ReleaseProcessTree() {
    removeProcessTree();
    currentChild_ = nullptr;
}

void RPlan::ReleaseSubtree() {
    if (currentChild_) currentChild_->ReleaseSubtree();
    ReleaseProcessTree();
}

void RPlan::Restart() {
    ReleaseSubtree();
    bool fresh = true, found = false;
    Walk(fresh, found);
}

// --- The walk

bool RPlan::walkOn() {
    bool fresh = false, found = false;
    Walk(fresh, found);
    return found;
}

void RPlan::Walk(bool& fresh, bool& found) {
    if (found) return;
    if (!parent_ && !currentChild_) fresh = true;
    if (fresh) ++uses_;

    if (type_ == PlanType::sequence) {
        walkSequence(fresh, found);
    } else if (type_ == PlanType::choice) {
        walkChoice(fresh, found);
    } else if (std::exchange(fresh, true)) {
        Expand();
        found = true;
    }
    if (fresh && !found) ReleaseProcessTree();
}

void RPlan::walkChild(RPlan* child, bool& fresh, bool& found) {
    currentChild_ = child;
    child->parent_ = this;
    child->Walk(fresh, found);
}

bool RPlan::currentChildHasEnded(bool& fresh, bool& found, const char* error) {
    if (currentChild_) walkChild(currentChild_, fresh, found);
    if (!fresh) reportWalkError(error, *this);
    return fresh && !found;
}

bool RPlan::goesAnotherRound() { return !parent_ || ++repetitions_ < repeatCount; }

void RPlan::walkSequence(bool& fresh, bool& found) {
    const char* error = "EPG002: no new leaf node found below plan node";
    if (fresh) {
        repetitions_ = 0;
        position_ = 0;
        Expand();
        if (children_.empty()) return reportWalkError("EPG001: No child off sequence node", *this);
    } else {
        if (!currentChildHasEnded(fresh, found,
                                  "EPG003: no current leaf node found below plan node"))
            return;
        position_ = (position_ + 1) % children_.size();
        if (position_ == 0 && !goesAnotherRound()) return;
        error = position_ > 0 ? "EPG004: no leaf node found off plan node"
                              : "EPG004b: no leaf node found off plan node";
    }
    walkChild(children_[position_].get(), fresh, found);
    if (!found) reportWalkError(error, *this);
}

void RPlan::walkChoice(bool& fresh, bool& found) {
    const bool firstRound = fresh;
    if (firstRound) {
        Expand();
        repetitions_ = 0;
    } else if (!currentChildHasEnded(fresh, found,
                                     "EPG006: no current leaf node found below plan node") ||
               !goesAnotherRound()) {
        return;
    }

    RPlan* chosen = ChooseChild();
    if (!chosen)
        return reportWalkError(firstRound ? "EPG004a: null current node found at plan node"
                                          : "EPG006a: null current node found at plan node",
                               *this);
    walkChild(chosen, fresh, found);
    if (!found)
        reportWalkError(firstRound ? "EPG005: no new leaf node found below plan node"
                                   : "EPG006b: no leaf node found off plan node",
                        *this);
}

// --- The choice

void RPlan::EvaluateVetoMandate() {
    verdict_ = VetoMandateOrChooseStatus();
    if (verdict_ != Verdict::choose || children_.empty()) return;
    for (const Plan& child : children_) {
        child->EvaluateVetoMandate();
        if (child->verdict_ != Verdict::veto) return;
    }
    verdict_ = Verdict::veto;
}

RPlan* RPlan::ChooseChild() {
    RPlan* chosen = nullptr;
    std::vector<RPlan*> candidates;
    for (const Plan& child : children_) {
        child->EvaluateVetoMandate();
        if (child->verdict_ == Verdict::mandate) {
            chosen = child.get();
            break;
        }
        const bool vetoed = child->verdict_ == Verdict::veto;
        child->lastValue = vetoed ? 0 : child->Value();
        if (!vetoed) candidates.push_back(child.get());
    }
    if (!chosen) chosen = drawChild(candidates);
    if (!chosen) {
        debugPrint("ERROR: no plan selected below node %s\n", name_.c_str());
        return nullptr;
    }
    debugPrint("MC:   Chosen plan is %s for agent %s\n", chosen->name_.c_str(), agent_->GetName());
    chosen->OnChosen();
    return chosen;
}

RPlan* RPlan::drawChild(std::span<RPlan* const> candidates) const {
    const double draw = RandomUniform();
    if (candidates.empty()) return nullptr;

    const auto range = std::ranges::minmax(candidates, {}, &RPlan::lastValue);
    const auto weight = [&](const RPlan* child) {
        return planChoiceWeight(child->lastValue, int(candidates.size()), range.min->lastValue,
                                range.max->lastValue, agent_->randomness());
    };
    double sum = 0, reached = 0;
    for (const RPlan* child : candidates) sum += weight(child);
    for (RPlan* child : candidates) {
        reached += weight(child) / sum;
        if (draw <= reached || child == children_.back().get()) return child;
    }
    return candidates.front();
}

double planChoiceWeight(double value, int count, double lowest, double highest, double randomness) {
    if (randomness >= 1 || lowest == highest) return 1;
    if (randomness <= 0) return value == highest ? 1 : 0;
    const double floor = lowest - (highest - lowest) / std::max(1, count - 1);
    return std::exp((1 - randomness) / randomness * std::log((value - floor) / (highest - floor)));
}

double planIntegerPower(double x, double n) {
    double product = 1;
    for (int step = 0; step < n; ++step) {
        product *= x;
        if (product < 1e-6) return 0;
    }
    return product;
}

// --- Reports

void RPlan::printPath(const char* mark) const {
    debugPrint("  plan node %s%p %s\n", mark, static_cast<const void*>(this), name_.c_str());
    if (processTree_) processTree_->Print(4);
    if (currentChild_) currentChild_->printPath("");
}

void RPlan::PrintActivePart() const {
    debugPrint("Active part of plan\n");
    printPath("");
}

PlanPlace planRootAndDepth(const RPlan& plan) {
    PlanPlace place{&plan, 0};
    for (; place.root->parent(); ++place.depth) place.root = place.root->parent();
    return place;
}

void PrintNodeUsage(const RPlan& root) {
    if (root.parent()) {
        debugPrint("Can't call PrintNodeUsage using non-root plan graph.\n");
        return;
    }
    debugPrint("PLAN NODE USAGE:\n");
    debugPrint("%2d %16s %4d\n", 0, root.name().c_str(), root.uses());
    bool goesDeeper = true;
    for (int depth = 1; std::exchange(goesDeeper, false); ++depth) {
        RPlan::forEachLive([&](const RPlan& plan) {
            const PlanPlace place = planRootAndDepth(plan);
            if (place.root != &root || place.depth != depth) return;
            const RPlan& parent = *plan.parent();
            debugPrint("%*s%2d %s %4d %7.2f%% parent %s\n", 2 * depth, "", depth,
                       plan.name().c_str(), plan.uses(),
                       parent.uses() ? double(plan.uses()) / parent.uses() : -1.0,
                       parent.name().c_str());
            goesDeeper |= !plan.children().empty();
        });
    }
}

void PrintAllPlans() {
    debugPrint("Names of all plans:\n");
    RPlan::forEachLive([](const RPlan& plan) { debugPrint(" %s", plan.name().c_str()); });
    debugPrint("\n");
}
