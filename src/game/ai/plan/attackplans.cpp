#include "game/ai/plan/attackplans.h"

#include "game/ai/combat/threats.h"
#include "game/ai/core/random.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/cruising.h"
#include "game/ai/power/usable.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/flyto.h"
#include "game/ai/process/inplace.h"
#include "game/ai/process/pursuit.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/life/death.h"
#include "game/ship/ship.h"

namespace {

using enum PowerMode;

// Gaps between the hulls.
constexpr double wideStandoff = 3500, usualStandoff = 2500, closeStandoff = 1000;
constexpr double blastGap = 800;

double secondsForOneChoice() { return 8 + 4 * RandomUniform(); }

ProcessPtr stickAndShoot(const PlanKit& kit, double standoff) {
    return RDisabling(RStickToTargetShip(kit.target, NumberCell(standoff), kit.point, kit.heading),
                      underWayShooting(kit, goingTowardsEnemy));
}

ProcessPtr ramAndShoot(const PlanKit& kit) {
    return RDisabling(RRamShip(kit.target, kit.point, kit.heading),
                      underWayShooting(kit, goingTowardsEnemy));
}

Plan stickingPlan(std::string_view name, Ship* target, double standoff) {
    return leafPlan(name, ShipCell(target), [=](const PlanKit& kit) {
        return untilGoneThenStop(kit, stickAndShoot(kit, standoff));
    });
}

ProcessPtr faceAndShoot(const PlanKit& kit, ShootFlags flags) {
    if (flags.hasAny(shootAllArcs)) flags.set(Shoot::fore);
    kit.shoot.set(int(flags.word()));
    return RDisabling(stopAndFace(kit), underWayShooting(kit, goingTowardsEnemy));
}

ProcessPtr spinAndShoot(const PlanKit& kit, ProcessPtr spin) {
    return RDisabling(std::move(spin), kit.guns(), kit.power(fightingInPlace));
}

ProcessPtr SucceedWhenCloseTo(ShipCell other, NumberCell gap) {
    return shipProcess("SucceedWhenCloseTo", {other, gap}, {}, [=](const ShipStep& step) {
        const Ship* ship = other ? other.get() : shipNearestEnemyToFight(step.ship).ship;
        return succeedWhen(!shipIsGoneOrHulked(ship) && shipsInSamePlace(step.ship, ship) &&
                           shipGapDistance(step.ship, ship) < gap.get());
    });
}

// By its core, if it has one. It never ends.
ProcessPtr BlowUpShip() {
    return shipProcess("BlowUpShip", {}, {}, [](const ShipStep& step) {
        if (!step.first) return Status::running;
        const bool hadBreach = step.ship->flags2.has(ShipState2::coreBreach);
        shipStartCoreBreach(step.ship, false, 0);
        if (shipIsValid(step.ship) && (hadBreach || !step.ship->flags2.has(ShipState2::coreBreach)))
            shipStartExplosion(step.ship);
        return Status::running;
    });
}

// Without a cell for the other ship, any enemy sets it off.
ProcessPtr blowUpWithin(ShipCell other, double gap) {
    return RSequential(SucceedWhenCloseTo(other, NumberCell(gap)), BlowUpShip());
}

}  // namespace

Plan DumbAttackPlan(Ship* target) { return stickingPlan("DumbAttackPlan", target, wideStandoff); }

Plan FollowAndShootPlan(Ship* target) {
    return stickingPlan("FollowAndShootPlan", target, usualStandoff);
}

Plan JustStickToTargetShipPlan(Ship* target) {
    return stickingPlan("JustStickToTargetShipPlan", target, closeStandoff);
}

Plan StickToTargetShipPlan(Ship* target) {
    return leafPlan("StickToTargetShipPlan", ShipCell(target), [](const PlanKit& kit) {
        constexpr double escapeDistance = 8000;
        const double seconds = secondsForOneChoice();
        return RDisabling(
            kit.gone(),
            RSequential(RDisabling(waitSeconds(seconds), stickAndShoot(kit, closeStandoff)),
                        RDisabling(kit.guns(), evasiveRun(kit, escapeDistance))));
    });
}

Plan FaceAndShootPlan(ShootFlags flags, Ship* target) {
    return leafPlan("FaceAndShootPlan", ShipCell(target), [=](const PlanKit& kit) {
        return untilGoneThenStop(kit, faceAndShoot(kit, flags));
    });
}

Verdict FaceAndShootVetoMandate(RShipAI& agent, Ship* other) {
    return shipIsGoneOrHulked(other) ? Verdict::veto : spaceRule(agent);
}

Plan FaceAndShootPlan2(Ship* target, ShootFlags flags) {
    // Out of range it would only stand there.
    const auto rule = [](RShipAI& agent, Ship* other) {
        return chooseIf(FaceAndShootVetoMandate(agent, other) == Verdict::choose &&
                        shipGapDistance(agent.ship, other) <= shipShortestWeaponRange(agent.ship));
    };
    return learningPlan("FaceAndShootPlan2", ShipCell(target), rule, [=](const PlanKit& kit) {
        const double seconds = secondsForOneChoice();
        return RSequential(SetFacingAndShootingFlagProcess(),
                           RDisabling(kit.gone(), faceAndShoot(kit, flags), waitSeconds(seconds)));
    });
}

Plan LastStandPlan(Ship* target) {
    const auto rule = [](RShipAI& agent, Ship*) {
        return chooseIf(!resourceBelowLimit(agent.ship->impulse));
    };
    return learningPlan("LastStandPlan", ShipCell(target), rule, [](const PlanKit& kit) {
        const double seconds = secondsForOneChoice();
        return kit.combatTree(stopAndFace(kit), fightingInPlace, seconds);
    });
}

Plan SpinAndShootPlan(Ship* target, double rate) {
    return leafPlan("SpinAndShootPlan", ShipCell(target), [=](const PlanKit& kit) {
        return spinAndShoot(kit, RSpinAt(kit.target, NumberCell(rate)));
    });
}

Plan SpinInPlaceAndShootPlan(double rate) {
    return leafPlan("SpinInPlaceAndShootPlan", [=](const PlanKit& kit) {
        return spinAndShoot(kit, SpinInPlace(NumberCell(rate)));
    });
}

Plan SpinAndShootAndBlowUpPlan(Ship* target, double rate, double distance) {
    const ShipCell cell = target ? ShipCell(target) : ShipCell();
    return leafPlan("SpinAndShootAndBlowUpPlan", cell, [=](const PlanKit& kit) {
        return RDisabling(spinAndShoot(kit, RSpinAt(kit.target, NumberCell(rate))),
                          blowUpWithin(kit.target, distance));
    });
}

Plan BlowUpNearEnemyPlan(Ship* target) {
    return leafPlan("BlowUpNearEnemyPlan", ShipCell(target), [](const PlanKit& kit) {
        return untilGoneThenStop(kit,
                                 RDisabling(ramAndShoot(kit), blowUpWithin(kit.target, blastGap)));
    });
}

Plan RamAttackPlan(Ship* target) {
    return leafPlan("RamAttackPlan", ShipCell(target),
                    [](const PlanKit& kit) { return untilGoneThenStop(kit, ramAndShoot(kit)); });
}
