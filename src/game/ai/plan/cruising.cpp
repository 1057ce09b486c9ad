#include "game/ai/plan/cruising.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/fight/maneuver.h"
#include "game/ai/fight/skirting.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/offplan.h"
#include "game/ai/plan/stopplans.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/escape.h"
#include "game/ai/process/flyto.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/orbit.h"
#include "game/ai/process/pursuit.h"
#include "game/ship/ship.h"

#include <algorithm>

namespace {

ProcessPtr RestorePlayersMacros() {
    return shipProcess("RestorePlayersMacros", {}, {}, [](const ShipStep& step) {
        if (step.ship == shipGetPlayer()) restoreStandardMacros(step.agent);
        return Status::succeeded;
    });
}

bool mayRunInto(const RShipAI& agent, const Ship* body, const Ship* target) {
    return body == target || agent.ignoredShip == body ||
           agent.mode.has(AgentMode::collisionAvoidanceOff);
}

// It goes into the gas only when it is there already, or the target is.
double heightToKeep(const Ship* ship, const Ship* body, const Ship* target) {
    constexpr double rim = 2000;
    const double clear = planetClearOrbit(ship, body);
    const double own =
        shipDistance(ship, body) > clear - rim ? clear : planetLowestOrbit(ship, body);
    return target ? std::min(own, shipDistance(target, body)) : own;
}

}  // namespace

ProcessPtr keepClearOfPlanet(const PlanKit& kit) {
    constexpr double secondsAhead = 12, headingThere = 0.7;
    const auto skirt = [target = kit.target,
                        out = CourseCells{kit.point, kit.heading}](const ShipStep& step) {
        const Ship *body = step.agent.NearestPlanet(), *other = target.get();
        if (!body || mayRunInto(step.agent, body, other)) return Status::running;
        const Pilot pilot(step);
        const DVector heading = unitOr(out.heading.get(), pilot.forward);
        const double speed =
            std::min(vec3Dot(out.point.get() - pilot.position, heading) / pilot.dt, pilot.topSpeed);
        if (speed <= 0) return Status::running;
        double way = speed * secondsAhead;
        if (other && vec3Dot(heading, shipVectorTo(step.ship, other)) > headingThere)
            way = std::min(way, shipGapDistance(step.ship, other));
        if (const auto course = planetDetour(pilot, body, heightToKeep(step.ship, body, other),
                                             pilot.position + heading * way, speed))
            out.set(*course);
        return Status::running;
    };
    return shipProcess("keepClearOfPlanet", {kit.target}, {kit.point, kit.heading}, skirt);
}

ProcessPtr underWay(const PlanKit& kit, PowerMode mode) {
    return RDisabling(keepClearOfPlanet(kit), kit.fly(), MonitorCloaking(), kit.power(mode));
}

ProcessPtr underWayShooting(const PlanKit& kit, PowerMode mode) {
    return RDisabling(kit.guns(), underWay(kit, mode));
}

ProcessPtr untilGoneThenStop(const PlanKit& kit, ProcessPtr tree) {
    return RSequential(RDisabling(kit.gone(), std::move(tree)),
                       RDisabling(slowDownGently(kit.ship), kit.power(PowerMode::flyingAway)));
}

ProcessPtr stopThenAIOff(const PlanKit& kit, PowerMode mode) {
    return RSequential(RDisabling(SucceedWhenStopped(), slowDownGently(kit.ship), kit.power(mode)),
                       RestorePlayersMacros(), TurnShipAIOff());
}

ProcessPtr stopAndFace(const PlanKit& kit) {
    return RStopAndFace(kit.target, NumberCell(1.5 * bothRadii(kit)), kit.point, kit.heading);
}

ProcessPtr evasiveRun(const PlanKit& kit, double distance) {
    return RDisabling(REvasiveEscape(kit.target, NumberCell(2), NumberCell(4), NumberCell(distance),
                                     kit.point, kit.heading),
                      RCantGetAwayFrom(kit.target), underWay(kit, PowerMode::flyingAway));
}

double classTurnRate(const Ship* ship) {
    return std::max<double>(std::min(ship->MaxAngularVelocity.x, ship->MaxAngularVelocity.y),
                            leastTurnRate);
}

double loiterRadius(const Ship* ship) {
    constexpr double least = 3000, most = 15000;
    return ship->radius +
           std::clamp(1.25 * aiShipMaxSpeed(ship) / classTurnRate(ship), least, most);
}

ProcessPtr loiterHere(RShipAI& agent) {
    const PlanKit kit(agent);
    const NumberCell radius(loiterRadius(kit.ship));
    return RSequential(SetLoiteringFlagProcess(),
                       RDisabling(LoiterAroundCurrentLocation(radius, kit.point, kit.heading),
                                  underWay(kit, PowerMode::flyingAway)));
}
