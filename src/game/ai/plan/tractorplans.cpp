#include "game/ai/plan/tractorplans.h"

#include "game/ai/fight/maneuver.h"
#include "game/ai/gunnery/firecontrol.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/cruising.h"
#include "game/ai/plan/offplan.h"
#include "game/ai/power/usable.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/flyto.h"
#include "game/ai/process/inplace.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/pursuit.h"
#include "game/ai/process/stop.h"
#include "game/ai/process/tractoring.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/aim.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/readiness.h"

#include <algorithm>

namespace {

constexpr double roundSeconds = 25;  // of a choice in a fight
constexpr double attemptSeconds = 12, leastGap = 500;

// --- Distances

double holdDistance(const PlanKit& kit) {
    return std::max(0.75 * shipDefaults().MaxTractorRange - bothRadii(kit), leastGap);
}

// --- Branches

ProcessPtr stickTo(const PlanKit& kit, double gap) {
    return RDisabling(RStickToTargetShip(kit.target, NumberCell(gap), kit.point, kit.heading),
                      keepClearOfPlanet(kit), kit.fly());
}

ProcessPtr stayInReach(const PlanKit& kit) {
    return stickTo(kit, std::max(holdDistance(kit) / 2, leastGap));
}

ProcessPtr approach(const PlanKit& kit) {
    const double range = std::max(holdDistance(kit), bothRadii(kit) + 2 * leastGap);
    const double gap = std::max((range - bothRadii(kit)) / 2, leastGap);
    return RDisabling(RWithinRange(kit.target, NumberCell(range)), stickTo(kit, gap),
                      kit.power(PowerMode::goingTowardsEnemy));
}

// Succeeds once the target is held, and fails when that takes too long.
ProcessPtr takeHold(const PlanKit& kit) {
    const NumberCell distance(holdDistance(kit));
    // The first try may find the beam still charging on less than full power.
    ProcessPtr tries =
        RSequential(RTractorShip(kit.target, distance),
                    TractorShipSucceedWhenTractored(kit.target, distance), waitSeconds(-1));
    return RDisabling(SucceedWhenShipTractored(kit.target), std::move(tries), stayInReach(kit),
                      FailAfterWaitingNSeconds(NumberCell(attemptSeconds)),
                      kit.power(PowerMode::tractoring));
}

ProcessPtr whileHeld(const PlanKit& kit, ProcessPtr flight) {
    return RDisabling(FailWhenShipNotTractored(kit.target), std::move(flight),
                      kit.power(PowerMode::tractoring));
}

ProcessPtr slowToStop(const PlanKit& kit) {
    const NumberCell rate(0.5 * kit.ship->MaxAcceleration.z);
    return RDisabling(RStopX(kit.point, kit.heading), RSlowToStop(rate, kit.point, kit.heading),
                      kit.fly(), CutThrottleInBeam());
}

// The load drags a tug off its line, and swings out with each turn: one that turned back for the
// last of the way would circle for ever. So it succeeds near the point, or on passing it.
ProcessPtr LeadTowTo(ShipCell load, DVector point, VectorCell waypoint) {
    constexpr double there = 50, nearEnough = 1000;
    constexpr double lead = 200;  // in speed: with more it would tear away from a heavy one
    return shipProcess("LeadTowTo", {load}, {waypoint}, [=](const ShipStep& step) {
        if (!load.get()) return Status::failed;
        const Pilot pilot(step);
        const DVector left = point - pilot.position;
        const double distance = vec3dLength(left);
        const DVector way = wayAroundBodies(pilot, point);
        const double pace = std::max(vec3Dot(shipWorldVelocity(load.get()), way), 0.0) + lead;
        // Its drive has to stop both, and keeps half in hand.
        const double mass = shipMass(step.ship);
        const double brakingShare = std::max(0.5 * mass / (mass + shipMass(load.get())), 0.05);
        // RGoTo flies as fast as still lets it stop at the waypoint.
        waypoint.set(pilot.position + way * std::min(brakingShare * distance + there / 2,
                                                     pace * pace / (2 * pilot.braking)));
        return succeedWhen(distance < there ||
                           (distance < nearEnough && vec3Dot(left, pilot.velocity) < 0));
    });
}

ProcessPtr tow(const PlanKit& kit, const DVector& point) {
    const VectorCell waypoint(point);
    return RSequential(
        RDisabling(LeadTowTo(kit.target, point, waypoint), RGoTo(waypoint, kit.point, kit.heading),
                   helmFor(kit)),
        RDisabling(SucceedWhenStopped(), slowToStop(kit), waitSeconds(attemptSeconds)),
        TurnShipAIOff());
}

ProcessPtr showBestSide(const PlanKit& kit) {
    return RDisabling(RTractorFight1(kit.target, kit.point, kit.up, kit.heading), kit.flyU());
}

ProcessPtr keepNoseOn(const PlanKit& kit) {
    return RDisabling(RStopAndFace(kit.target, NumberCell(0), kit.point, kit.heading), kit.fly());
}

// Without the weapons that work through the beam: they would take it off the captive.
ProcessPtr gunsBesideTheBeam(const PlanKit& kit) {
    return RDisabling(RShootAtEnemies(kit.target, kit.shoot),
                      ShootAMFP(kit.target, NumberCell(kit.ship->weaponGroups.back().range)));
}

// For a tree that is dropped before its end.
ProcessPtr letGoWhenReleased() {
    return shipProcess(
        "letGoWhenReleased", {}, {}, [](const ShipStep&) { return Status::running; },
        [](RShipAI& agent) {
            const TractorLink* link = shipGetTractorLink(agent.ship);
            if (link && !link->mount) tractorRelease(agent.ship);
        });
}

// A negative time is never over.
ProcessPtr pummel(const PlanKit& kit, ProcessPtr (*whenHeld)(const PlanKit&), double seconds) {
    kit.agent.SetTarget(kit.target.get());
    ProcessPtr hold = RConditional(approach(kit), takeHold(kit), whileHeld(kit, whenHeld(kit)));
    return RSequential(SetAttackingFlagProcess(),
                       RDisabling(kit.gone(), std::move(hold), gunsBesideTheBeam(kit),
                                  waitSeconds(seconds), letGoWhenReleased()),
                       StopTractoringShip());
}

// An order's tree starts over whenever it ends, until there is nothing left to hold.
Plan holdingOrder(std::string_view name, Ship* other, TreeBuilder build) {
    return leafPlan(name, ShipCell(other), [build](const PlanKit& kit) {
        if (shipIsGoneOrHulked(kit.target.get()) || kit.target.get() == kit.ship)
            return RDisabling(slowToStop(kit), kit.power(PowerMode::fightingInPlace));
        return RDisabling(kit.gone(), build(kit));
    });
}

// --- The web

WeaponMount* webOf(Ship* ship) {
    WeaponMount* mount = shipActiveSpecialMount(ship);
    return mount && mount->group->flags.has(WeaponFlag::cage) ? mount : nullptr;
}

bool isCaged(const Ship* ship) { return ship && ship->flags2.has(ShipState2::caged); }

// Succeeds once the target is caged.
ProcessPtr ShootWebCannon(ShipCell target) {
    return shipProcess("ShootWebCannon", {target}, {}, [=](const ShipStep& step) {
        Ship* const other = target.get();
        if (isCaged(other)) return Status::succeeded;
        if (!other || !webOf(step.ship) || !step.agent.CanSee(other)) return Status::running;
        // A shot while the beam isn't ready is lost.
        const Resource* beam = step.ship->tractorBeam;
        if (!resourceIsOnline(beam) || !resourceIsCharged(beam)) return Status::running;
        step.agent.SetTarget(other);
        shipShootSpecialAt(step.ship, other, {}, true, shootAllArcs | Shoot::special);
        return Status::running;
    });
}

ProcessPtr SucceedWhenWebIsGone(ShipCell target) {
    return makeProcess("SucceedWhenWebIsGone", {target}, {},
                       [=](RProcess&) { return succeedWhen(!isCaged(target.get())); });
}

ProcessPtr web(const PlanKit& kit) {
    return RSequential(
        SetAttackingFlagProcess(), approach(kit),
        RDisabling(RSequential(ShootWebCannon(kit.target), SucceedWhenWebIsGone(kit.target)),
                   stayInReach(kit), kit.power(PowerMode::tractoring)));
}

// --- Rules

bool mayReachFor(RShipAI& agent, const Ship* target) {
    const Ship* ship = agent.ship;
    if (shipIsGoneOrHulked(target) || spaceRule(agent) == Verdict::veto) return false;
    if (!resourceBelowLimit(ship->tractorBeam) || ship->tractorHolder || isCaged(ship))
        return false;
    if ((ship->flags | target->flags).hasAny(shipCloakStates) || isCaged(target)) return false;
    return !target->tractorHolder && !shipHasMode(target, AgentMode::tractorImmune) &&
           !target->flags2.has(ShipState2::celestialBody) && shipsInSamePlace(ship, target) &&
           shipGapDistance(ship, target) < 1.5 * shipDefaults().MaxTractorRange;
}

// An equal pulls itself free in seconds, and then takes hold in its turn.
bool isWeaker(const Ship* target, const Ship* ship) {
    constexpr double battered = 0.6;
    if (!resourceBelowLimit(target->tractorBeam)) return true;
    if (!target->hull || !ship->hull) return false;
    return target->hull->efficiency < battered * ship->hull->efficiency;
}

// A much heavier ship would drag its holder about.
Verdict pummelRule(RShipAI& agent, Ship* target) {
    return chooseIf(mayReachFor(agent, target) && !agent.ship->tractoredShip &&
                    isWeaker(target, agent.ship) && !shipOutweighs(target, agent.ship));
}

// No transport gets through a web.
Verdict webRule(RShipAI& agent, Ship* target) {
    const WeaponMount* mount = webOf(agent.ship);
    return chooseIf(mount && weaponMountIsUsable(mount) && resourceIsCharged(mount->system) &&
                    mayReachFor(agent, target) &&
                    !shipAIWouldHitMarines(agent, specialGroup, target));
}

// --- Being held

ProcessPtr SucceedWhenFree() {
    return shipProcess("SucceedWhenFree", {}, {},
                       [](const ShipStep& step) { return succeedWhen(!step.ship->tractorHolder); });
}

// It also pulls once against the holder's beam, which frees the stronger ship.
Plan TractorFightPlan2(ShipCell holder) {
    return leafPlan("TractorFightPlan2", holder, [](const PlanKit& kit) {
        ProcessPtr pull =
            RSequential(RTractorShip(kit.target, NumberCell(holdDistance(kit))), waitSeconds(-1));
        return RDisabling(kit.gone(), SucceedWhenFree(), showBestSide(kit), kit.guns(),
                          std::move(pull), kit.power(PowerMode::fightingWhileTractoring),
                          waitSeconds(attemptSeconds), letGoWhenReleased());
    });
}

}  // namespace

Plan TractorPlan(Ship* other) {
    return holdingOrder("TractorPlan", other, [](const PlanKit& kit) {
        return RConditional(approach(kit), takeHold(kit), whileHeld(kit, slowToStop(kit)));
    });
}

Plan TractorAndGoToPointPlan(Ship* other, DVector point) {
    return holdingOrder("TractorAndGoToPointPlan", other, [point](const PlanKit& kit) {
        return RConditional(approach(kit), takeHold(kit), whileHeld(kit, tow(kit, point)));
    });
}

Plan TractorAndPummelPlan(Ship* other) {
    return holdingOrder("TractorAndPummelPlan", other,
                        [](const PlanKit& kit) { return pummel(kit, keepNoseOn, -1); });
}

Plan WebShipPlan(Ship* other) { return holdingOrder("WebShipPlan", other, web); }

Plan TractorFightPlan(Ship* other) {
    return leafPlan("TractorFightPlan", ShipCell(other), [](const PlanKit& kit) {
        return RSequential(
            RDisabling(kit.gone(), SetShipToldToAttack(kit.target), showBestSide(kit),
                       gunsBesideTheBeam(kit), kit.power(PowerMode::fightingWhileTractoring)),
            loiterHere(kit.agent));
    });
}

Plan TractorAndPummelSubPlan(Ship* target) {
    return learningPlan("TractorAndPummelSubPlan", ShipCell(target), pummelRule,
                        [](const PlanKit& kit) { return pummel(kit, keepNoseOn, roundSeconds); });
}

Plan TractorAndPummelSubPlanB(Ship* target) {
    return learningPlan("TractorAndPummelSubPlanB", ShipCell(target), pummelRule,
                        [](const PlanKit& kit) { return pummel(kit, showBestSide, roundSeconds); });
}

Plan WebCannonAndPummelPlan(Ship* target) {
    return learningPlan("WebCannonAndPummelPlan", ShipCell(target), webRule,
                        [](const PlanKit& kit) {
                            return RDisabling(kit.gone(), web(kit), gunsBesideTheBeam(kit),
                                              waitSeconds(roundSeconds));
                        });
}

Plan TractorChooseTargetPlan(Ship* target) {
    const ShipCell holder(nullptr);
    return learningChoice(
        "TractorChooseTargetPlan", ShipCell(target),
        [](RShipAI& agent, Ship*) { return AttackedByEnemyVetoMandate(agent); },
        {TractorFightPlan2(holder)},
        [holder](const PlanKit& kit) {
            holder.set(kit.ship->tractorHolder.get());
            return SetFightingTractoringFlagProcess();
        });
}

Verdict AttackedByEnemyVetoMandate(const RShipAI& agent) {
    return mandateIf(agent.IsEnemy(agent.ship->tractorHolder.get()));
}
