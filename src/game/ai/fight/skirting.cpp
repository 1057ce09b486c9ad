#include "game/ai/fight/skirting.h"

#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/forces.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/orbitplans.h"
#include "game/ai/process/escape.h"
#include "game/ship/ship.h"
#include "math/interpolate.h"
#include "math/rotation.h"

#include <numbers>

namespace {

using std::numbers::pi;

const Ship* planetOf(RShipAI& agent, const ShipCell& given) {
    return given.get() && shipsInSamePlace(agent.ship, given.get()) ? given.get()
                                                                    : agent.NearestPlanet();
}

double turnRadius(const Ship* ship) { return shipTimeToTurn(ship, aiShipMaxSpeed(ship)); }

}  // namespace

double planetLowestOrbit(const Ship* ship, const Ship* planet) {
    constexpr double margin = 2000, widestTurn = 10000;
    return std::max<double>(planet->radius, shipLeastGravityLimitRadius(ship, planet)) +
           ship->radius + std::min(turnRadius(ship), widestTurn) + margin;
}

double planetClearOrbit(const Ship* ship, const Ship* planet) {
    return std::max(SafeDistanceFromShip(ship, planet), planetLowestOrbit(ship, planet));
}

std::optional<Course> planetDetour(const Pilot& pilot, const Ship* planet, double radius,
                                   const DVector& goal, double speed) {
    constexpr double steepestAtDepth = 3000, slowest = 0.3;
    const DVector centre = shipPosition(planet);
    if (DistanceFromPointToSegment(pilot.position, goal, centre) >= radius) return {};

    DVector down = centre - pilot.position;
    const double height = dvectorNormalize(down);
    const DVector wish = unitOr(goal - pilot.position, pilot.forward);
    const double least =
        height > radius ? SafeAsin(radius / height)
                        : InterpolateClamped(0, pi / 2, steepestAtDepth, 0.8 * pi, radius - height);
    // With the goal right behind the planet, it goes round on the side that it faces.
    const DVector way = angleBetween(down, wish) >= least
                            ? wish
                            : vec3dRotateToward(down, wish + pilot.forward * 0.05, least);
    const DVector heading = pilot.reach(way);
    const double pace = speed * std::max(slowest, vec3Dot(heading, way));
    return Course{pilot.position + heading * (pace * pilot.dt), heading};
}

ProcessPtr DetourAroundPlanet(const PlanKit& kit, ShipCell planet) {
    const auto detour = [planet, target = kit.target,
                         out = CourseCells{kit.point, kit.heading}](const ShipStep& step) {
        const Ship* body = planetOf(step.agent, planet);
        if (!body || !target.get()) return Status::running;
        const Encounter now(step, target.get());
        const double reach = shipMaxWeaponRange(step.ship);
        const double itsHeight = vec3dLength(now.seen.position - shipPosition(body));
        const double floor = std::clamp(itsHeight + 0.3 * reach, planetLowestOrbit(step.ship, body),
                                        planetClearOrbit(step.ship, body));
        // The last part of the way is the weapons'.
        const double way = std::max(0.0, now.distance - now.radii - 0.5 * reach);
        if (const auto course = planetDetour(now.pilot, body, floor,
                                             now.pilot.position + now.toTarget * way, now.speed))
            out.set(*course);
        return Status::running;
    };
    return shipProcess("DetourAroundPlanet", {kit.target, planet}, {kit.point, kit.heading},
                       detour);
}

ProcessPtr FlyAwayClearOfPlanet(const PlanKit& kit, ShipCell planet, double angle) {
    constexpr double lookAhead = 15000;
    return maneuverProcess("FlyAwayClearOfPlanet", kit, [=](const Encounter& now) -> Steering {
        shipAICloakIfSafe(now.agent, now.target);
        const Ship* body = planetOf(now.agent, planet);
        const DVector side =
            body ? vec3Normalized(now.pilot.position - shipPosition(body)) : now.pilot.forward;
        const DVector away = vec3dRotateToward(-now.toTarget, side, angle);
        const auto detour = body ? planetDetour(now.pilot, body, planetClearOrbit(now.ship, body),
                                                now.pilot.position + away * lookAhead, now.speed)
                                 : std::nullopt;
        // This turn is the dodge already: a second one would only brake and undo it.
        const Course course = detour ? *detour : now.flyAlong(away);
        return {course, upForBroadside(now, course.heading)};
    });
}
