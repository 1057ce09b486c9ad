// What plans are put together from.
//
//     Plan ChargePlan(Ship* enemy) {
//         return learningPlan("ChargePlan", ShipCell(enemy), spaceRule, [](const PlanKit& kit) {
//             return kit.combatTree(RDiveToSide(kit.target, NumberCell(500), kit.point,
//             kit.heading),
//                                   PowerMode::goingTowardsEnemy, 10);
//         });
//     }
#pragma once

#include "game/ai/agent/shiplearning.h"
#include "game/ai/agent/shipprocess.h"
#include "game/ai/core/compounds.h"
#include "game/ai/gunnery/guns.h"
#include "game/ai/process/wiring.h"

// The cells of one process tree, and the usual branches over them. It only lives while the tree is
// built: a process captures cells, never the kit.
struct PlanKit : HelmCells {
    explicit PlanKit(RShipAI& own, ShipCell other = {}, int steerFlags = avoidAll);

    ProcessPtr gone() const;  // succeeds when the target is deleted or a hulk

    // --- None of these ends
    ProcessPtr fly() const;   // the helm, which doesn't dodge shots while it presses an attack
    ProcessPtr flyU() const;  // the same, rolling toward `up`
    // Without a gap, the AMFP fires from as far as it reaches.
    ProcessPtr guns(std::optional<double> amfpGap = {}) const;
    ProcessPtr power(PowerMode mode) const;

    // Flies the manoeuvre and shoots, until it ends, the seconds are over or the target is gone. A
    // negative time is never over.
    ProcessPtr combatTree(ProcessPtr manoeuvre, PowerMode mode, double seconds) const;

    RShipAI& agent;
    Ship* ship;
    ShipCell target;
    IntCell shoot{int(shootUsualWeapons.word())};
};

ProcessPtr waitSeconds(double seconds);  // and succeed

// --- Rules: whether a choice may take a plan. They draw no random numbers. The target may be null.
using PlanRule = std::function<Verdict(RShipAI& agent, Ship* target)>;

constexpr Verdict chooseIf(bool yes) { return yes ? Verdict::choose : Verdict::veto; }
constexpr Verdict mandateIf(bool yes) { return yes ? Verdict::mandate : Verdict::veto; }
// Both need an impulse drive that works.
Verdict spaceRule(RShipAI& agent, Ship* target = nullptr);   // no planet is near
Verdict planetRule(RShipAI& agent, Ship* target = nullptr);  // one is

// --- Nodes. The tree is built each time that the walk reaches the node. Plans that are given the
// same cell change their target together.
using TreeBuilder = std::function<ProcessPtr(const PlanKit& kit)>;

Plan leafPlan(std::string_view name, ShipCell target, TreeBuilder build);
Plan leafPlan(std::string_view name, TreeBuilder build);
// Without a rule it may always be chosen.
Plan learningPlan(std::string_view name, ShipCell target, PlanRule rule, TreeBuilder build);
// One of the children, with the tree, which may be left out, running beside it.
Plan learningChoice(std::string_view name, ShipCell target, PlanRule rule,
                    std::vector<Plan> children, TreeBuilder build = {});
