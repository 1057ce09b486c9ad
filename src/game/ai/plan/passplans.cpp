#include "game/ai/plan/passplans.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/core/random.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/cruising.h"
#include "game/ai/process/attacksite.h"
#include "game/ai/process/dive.h"
#include "game/ai/process/flyby.h"
#include "game/ai/process/monitors.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "game/weapon/attackinfo.h"
#include "math/interpolate.h"

#include <algorithm>
#include <numbers>

namespace {

using enum PowerMode;

constexpr double siteGap = 3500, siteArcRadius = 2000;
constexpr double longestApproach = 40;

// The numbers of one run, and its stages.
struct Pass {
    Pass(const PlanKit& planKit, double gap) : kit(planKit) {
        const Ship* ship = kit.ship;
        const double share = 0.8 + 0.2 * RandomUniform();
        radii = double(ship->radius) + kit.target.get()->radius;
        turnRadius = shipTurnRadiusAtSpeed(ship, share * shipGetMaxImpulseSpeed(ship));
        turnSpeed = shipMaxSpeedForTurnRadius(ship, turnRadius);
        const double toCentre = radii + gap + turnRadius;
        veerDistance = std::sqrt(toCentre * toCentre - turnRadius * turnRadius);
    }

    ProcessPtr approach(ProcessPtr manoeuvre) const {
        return RDisabling(std::move(manoeuvre), waitSeconds(longestApproach),
                          underWayShooting(kit, goingTowardsEnemy));
    }

    // Beside an approach that tells its seconds; it never ends.
    ProcessPtr decloakInTime() const {
        // A visible ship is in time at once: one that has asked for its cloak gets a moment.
        return RSequential(waitSeconds(1), TimeToDecloak(secondsLeft), RUncloakShip(),
                           waitSeconds(-1));
    }

    ProcessPtr fromAstern() const {
        const VectorCell astern(-vec3Normalized(shipAxisZ(kit.target.get())));
        return approach(RDisabling(
            RPrepareFlybyApproachC(kit.target, astern, kit.point, kit.heading, secondsLeft),
            RWithinRange(kit.target, NumberCell(radii + siteGap)), decloakInTime()));
    }

    VectorCell siteDirection() const {
        const AttackInfo* site =
            kit.agent.target() == kit.target.get() ? kit.agent.attackPoint : nullptr;
        if (!site) site = nearestAttackPoint(kit.target.get(), shipPosition(kit.ship));
        return VectorCell(site ? site->point : DVector());
    }

    ProcessPtr throughSite() const {
        return approach(RDisabling(
            RFlyToAttackSite(kit.target, NumberCell(radii + siteGap), NumberCell(siteArcRadius),
                             siteDirection(), kit.point, kit.heading, secondsLeft),
            decloakInTime()));
    }

    ProcessPtr ontoSite() const {
        return approach(RStickToAttackSite(kit.target, NumberCell(radii + siteGap),
                                           NumberCell(siteArcRadius), siteDirection(), kit.point,
                                           kit.heading));
    }

    ProcessPtr dive() const {
        return RDisabling(REvasiveDive(kit.target, NumberCell(veerDistance), NumberCell(turnSpeed),
                                       kit.point, kit.up, kit.heading),
                          kit.flyU(), kit.guns(), MonitorCloaking(), kit.power(goingTowardsEnemy));
    }

    ProcessPtr veer() const {
        return RDisabling(
            REvasiveVeer(kit.target, NumberCell(turnRadius), NumberCell(std::numbers::pi / 2),
                         NumberCell(turnSpeed), NumberCell(veerDistance), kit.point, kit.heading,
                         VectorCell(DVector())),
            RCantGetAwayFrom(kit.target), underWayShooting(kit, flyingAway));
    }

    const PlanKit& kit;
    double radii, turnRadius, turnSpeed, veerDistance;
    NumberCell secondsLeft{never};
};

Plan passPlan(std::string_view name, Ship* target, double gap, ProcessPtr (*stages)(const Pass&)) {
    return leafPlan(name, ShipCell(target), [=](const PlanKit& kit) {
        if (!kit.target.get()) return kit.gone();
        return RDisabling(kit.gone(), stages(Pass(kit, std::max(gap, 0.0))));
    });
}

}  // namespace

Plan DiveNowPlan(Ship* target, double gap) {
    return passPlan("DiveNowPlan", target, gap,
                    [](const Pass& pass) { return RSequential(pass.dive(), pass.veer()); });
}

Plan DiveAndVeerPlan(Ship* target, double gap) {
    return passPlan("DiveAndVeerPlan", target, gap, [](const Pass& pass) {
        return RSequential(pass.fromAstern(), pass.dive(), pass.veer());
    });
}

Plan DiveAttackSiteAndVeerPlan(Ship* target, double gap) {
    return passPlan("DiveAttackSiteAndVeerPlan", target, gap, [](const Pass& pass) {
        return RSequential(pass.throughSite(), pass.dive(), pass.veer());
    });
}

Plan DiveAttackSiteAndVeerPlanB(Ship* target, double gap) {
    return passPlan("DiveAttackSiteAndVeerPlanB", target, gap, [](const Pass& pass) {
        return RSequential(RCloakShip(), pass.throughSite(), pass.dive(), pass.veer());
    });
}

Plan StickToAttackSiteAndVeerPlan(Ship* target, double gap) {
    return passPlan("StickToAttackSiteAndVeerPlan", target, gap,
                    [](const Pass& pass) { return RSequential(pass.ontoSite(), pass.veer()); });
}
