#include "game/ai/process/dodge.h"

#include "game/ai/gunnery/standoff.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/turning.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "math/interpolate.h"
#include "math/rotation.h"

#include <numbers>

std::optional<DVector> shipEvasionDirection(Ship* ship, const Sighting& other,
                                            const DVector& proposed, double dt) {
    constexpr double lastMoment = 0.65;
    const Pilot pilot(ship, dt);
    const SphereContact contact = RaySphereContact(pilot.position, pilot.velocity, pilot.radius,
                                                   other.position, other.velocity, other.radius);
    if (!contact.touches) return {};
    const double quarterTurn = shipTimeToTurn(ship, std::numbers::pi / 2);
    const double urgency = InterpolateClamped(quarterTurn, 1, 1.5 * quarterTurn, 0, contact.time);
    if (urgency <= 0) return {};

    // One that is at rest has no path of its own: it comes as the ship sees it come.
    const DVector toOther = unitOr(other.position - pilot.position, pilot.forward);
    const DVector path = unitOr(other.velocity, unitOr(-pilot.velocity, -toOther));
    DVector across = vec3Cross(vec3dPerpendicularToward(path, toOther), path);
    if (vec3Dot(across, pilot.forward) < 0) across = -across;
    const DVector swerve =
        turnDirectionTowardAtRate(pilot.forward, across, shipMaxTurnRate(ship), dt);
    if (contact.time < lastMoment) shipStartEmergencyTurn(ship);
    return vec3dTurnTowardLimited(unitOr(proposed, pilot.forward), swerve, urgency);
}

std::optional<Course> shipPointAlongDirection(Ship* ship, Ship* other, const DVector& proposed) {
    constexpr double leastSpeed = 10;
    if (!shipIsValid(other)) return {};
    const double dt = motionFrameTime();
    const Sighting seen = perceive(*GetOrMakeShipAI(ship), other);
    const std::optional<DVector> direction = shipEvasionDirection(ship, seen, proposed, dt);
    if (!direction) return {};

    const double speed =
        std::min(shipExpectedSpeed(ship, other),
                 std::max(aiShipMaxSpeed(ship) - vec3Dot(*direction, seen.velocity), leastSpeed));
    // It keeps going forward or backward, and the slower the more that leads toward the other.
    const DVector position = shipPosition(ship);
    const DVector travel = shipVelocityInShipFrame(ship).z > 0 ? *direction : -*direction;
    const double toward = std::max(vec3Dot(vec3Normalized(seen.position - position), travel), 0.0);
    return Course{position + travel * (speed * dt * (1 - toward)), *direction};
}

DVector shipPassingPoint(const Ship* ship, const Ship* other) {
    constexpr double turnClearance = 1000, passClearance = 200, squareOff = 1e6;
    const double radii = double(ship->radius) + other->radius, gap = shipGapDistance(ship, other);
    if (gap >= shipTurnStandoffDistance(ship, other, radii + turnClearance))
        return shipPosition(other);
    const double clear = radii + passClearance, distance = gap + radii;
    const double offset = clear + 1e-6 >= distance
                              ? squareOff
                              : clear / std::sqrt(distance * distance - clear * clear);
    return shipSidePassPoint(ship, other, offset);
}

DVector shipSidePassPoint(const Ship* ship, const Ship* other, double offset) {
    constexpr double leastSpeed = 10;
    DVector side = vec3dPerpendicularToward(unitOr(shipVectorTo(ship, other), shipAxisZ(ship)),
                                            vec3Normalized(shipWorldVelocity(ship)));
    DVector path = shipWorldVelocity(other);
    // Not into the other's way.
    if (dvectorNormalize(path) > leastSpeed && vec3Dot(path, side) > 0)
        side = vec3dPerpendicularToward(path, side);
    return shipPosition(other) + side * offset;
}
