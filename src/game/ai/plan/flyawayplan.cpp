#include "game/ai/plan/flyawayplan.h"

#include "game/ai/core/random.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/builders.h"
#include "game/ai/process/escape.h"
#include "game/ai/process/helm.h"
#include "game/ai/process/pursuit.h"
#include "game/core/debug.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "math/interpolate.h"
#include "math/rotation.h"

#include <numbers>

namespace {

using std::numbers::pi;

DVector wayOut(const Pilot& pilot, const Sighting& target, double angle) {
    DVector toTarget = target.position - pilot.position;
    const double distance = dvectorNormalize(toTarget);
    if (distance == 0) return pilot.forward;
    if (vec3Dot(toTarget, pilot.forward) > 0) return -toTarget;

    const double close = 4 * (target.radius + pilot.radius);
    const double leastTurn = InterpolateClamped(close, pi, close + 15000, pi / 2, distance);
    const DVector across = vec3dPerpendicularToward(target.forward(), -toTarget);
    const DVector point =
        target.position + (across * std::sin(angle) - toTarget * std::cos(angle)) * (close + 5000);
    const DVector way = unitOr(point - pilot.position, -toTarget);
    return std::cos(leastTurn) < vec3Dot(way, toTarget)
               ? vec3dRotateToward(toTarget, way, leastTurn)
               : way;
}

Verdict withinReachRule(RShipAI& agent, Ship* target) {
    constexpr double leastReach = 20000, margin = 2000;
    if (!target || spaceRule(agent) == Verdict::veto) return Verdict::veto;
    const double reach = std::max<double>(shipMaxMountedWeaponRange(target), leastReach);
    return chooseIf(shipGapDistance(agent.ship, target) <= reach + margin);
}

}  // namespace

ProcessPtr FlyAwayFromTargetShipProcess(ShipCell target, NumberCell angle, VectorCell point,
                                        VectorCell up, VectorCell heading) {
    const auto fly = [=, out = CourseCells{point, heading}](const ShipStep& step) {
        Ship* const other = target.get();
        if (!other) return out.hold(step.ship);
        const Pilot pilot(step);
        const double speed = shipExpectedSpeed(step.ship, other);
        const DVector way = wayOut(pilot, perceive(step.agent, other), angle.get());
        const DVector reachable = pilot.reach(way);
        out.set(shipDodgeUnlessHeavier(step.ship, other, way)
                    .value_or(Course{pilot.position + reachable * (speed * step.dt), reachable}));
        up.set(shipUpVectorForTurn(step.ship, way));
        if (vec3Dot(way, pilot.forward) < std::cos(pi / 6) && step.ship->emergencyTurnTime <= 0)
            shipStartEmergencyTurn(step.ship);
        shipAICloakIfSafe(step.agent, other);
        return Status::running;
    };
    return shipProcess("FlyAwayFromTargetShipProcess", {target, angle}, {point, up, heading}, fly);
}

Plan FlyAwayFromTargetShipPlan(std::string_view name, Ship* target, double angle) {
    return learningPlan(name, ShipCell(target), withinReachRule, [=](const PlanKit& kit) {
        debugPrint("Running FlyAwayFromTargetShipPlan (angle %f) for %s against %s\n", angle,
                   kit.agent.GetName(), kit.target.get() ? kit.target.get()->name.c_str() : "");
        return withdrawalTree(kit, FlyAwayFromTargetShipProcess(kit.target, NumberCell(angle),
                                                                kit.point, kit.up, kit.heading));
    });
}

ProcessPtr withdrawalTree(const PlanKit& kit, ProcessPtr manoeuvre) {
    const double seconds = 10 * (1 + RandomUniform());
    return RDisabling(
        kit.gone(),
        RSequential(
            RDisabling(std::move(manoeuvre),
                       UpdateShipCoordsPYZ(kit.target, kit.point, kit.up, kit.heading, kit.flags),
                       RShootAtEnemies(kit.target, kit.shoot),
                       kit.power(PowerMode::goingTowardsEnemy), waitSeconds(seconds)),
            RDisabling(helmFor(kit, kit.target), kit.power(PowerMode::goingTowardsEnemy),
                       RSucceed())));
}
