#include "game/ai/motion/avoidance.h"

#include "game/ai/agent/photon.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/motion/agentmotion.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/path.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/sidestep.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "game/weapon/aim.h"
#include "game/weapon/arcs.h"
#include "game/weapon/effects/phaser.h"
#include "game/weapon/effects/shot.h"
#include "math/rotation.h"

#include <algorithm>
#include <limits>
#include <numbers>

namespace {

constexpr double clearanceFactor = 1.8;

// One ship's look around in one frame. Each obstacle bends the course that the last one left.
struct Lookout {
    Ship* ship;
    Course& course;
    const AgentMotion& agent = shipAgentMotion(ship);
    const PredictedPath& path = agent.path;
    size_t steps = path.positions.size();
    double dt = motionFrameTime();
    double horizon = double(steps) * dt;  // seconds
    double speed = aiShipMaxSpeed(ship), radius = ship->radius;
    DVector position = shipPosition(ship), velocity = shipGetMotionState(ship).worldVelocity;
};

// Where something that moves along a line comes nearest to the predicted path.
struct NearMiss {
    double distance = 0;
    size_t step = 0;
    DVector point, motion;
};

bool isInBox(const DVector& offset, double reach) {
    return std::abs(offset.x) <= reach && std::abs(offset.y) <= reach &&
           std::abs(offset.z) <= reach;
}

bool closesIn(const Lookout& own, const DVector& offset, const DVector& velocity, double radii) {
    const double closing = vec3Dot(own.velocity - velocity, vec3Normalized(offset));
    return vec3dLength(offset) - radii <= closing * own.horizon;
}

bool isCelestial(const Ship& ship) { return ship.flags2.has(ShipState2::celestialBody); }

bool sharesSpace(const Lookout& own, const Ship& other) {
    return &other != own.ship && &other != shipGetCameraShip() && other.object &&
           shipsInSamePlace(own.ship, &other);
}

// Its fighters make way for a carrier: one that dodged them could never take them in.
bool carries(const Ship* ship, const Ship& other) {
    return other.flags2.has(ShipState2::carriedFighter) &&
           std::ranges::any_of(ship->fighters, [&](const Ref<Ship>& own) { return own == &other; });
}

bool isTraffic(const Lookout& own, const Ship& other) {
    return sharesSpace(own, other) && !isCelestial(other) &&
           !other.flags.hasAny({ShipState::hidden, ShipState::absent}) &&
           !other.flags2.has(ShipState2::inStatisticalBattle) && own.agent.ignoredShip != &other &&
           own.ship->tractoredShip != &other && !carries(own.ship, other);
}

void shipEmergencyTurnIfImminent(Ship* ship, double seconds, double strength) {
    if (ship->emergencyTurnTime <= 0 && seconds < 0.45 && strength > 4)
        shipStartEmergencyTurn(ship);
}

// Away from `forward` toward `side`. Nothing when they are parallel.
void bendHeading(DVector& heading, const DVector& forward, const DVector& side, double angle) {
    DVector axis = vec3Cross(forward, side);
    if (dvectorNormalize(axis) > 0) heading = vec3dRotateAboutAxis(heading, axis, angle);
}

// --- Ships

NearMiss shipsClosestApproach(const Lookout& own, const PredictedPath& other) {
    NearMiss nearest{std::numeric_limits<double>::infinity(), 0, {}, {}};
    for (size_t i = 0; i < std::min(own.steps, other.positions.size()); ++i) {
        const double square = vec3dLengthSquared(own.path.positions[i] - other.positions[i]);
        if (square < nearest.distance) nearest = {square, i, other.positions[i], {}};
    }
    nearest.distance = std::sqrt(nearest.distance);
    return nearest;
}

void shipSidestepShip(Lookout& own, const NearMiss& miss, double clearance) {
    const DVector forward = vec3Normalized(own.path.forwardAxes[miss.step]);
    const DVector offset = own.path.positions[miss.step] - miss.point;
    // Dead ahead there is no side that is nearer; then any will do.
    const DVector side = vec3dPerpendicularToward(forward, vec3Normalized(offset));
    const double across = vec3Dot(side, offset), along = vec3Dot(forward, offset);
    if (across >= clearance || std::abs(along) + across >= 2 * clearance) return;

    const double shortfall = clearance - across;
    const DVector away = vec3dLength(offset) * 1e-6 < across ? vec3Normalized(offset) : side;
    own.course.point +=
        vec3dPerpendicularToward(shipAxisZ(own.ship), away) * (shortfall / double(miss.step + 1));
    bendHeading(own.course.heading, forward, side,
                std::atan2(shortfall, own.path.lengths[miss.step]));
}

// By which a script has told the ship to avoid the other.
double orderedDistance(const Lookout& own, const Ship& other) {
    return own.agent.avoidedShip == &other ? own.agent.avoidDistance : 0;
}

void shipAvoidShip(Lookout& own, Ship& other) {
    const double radii = own.radius + other.radius, clearance = clearanceFactor * radii;
    const NearMiss miss = shipsClosestApproach(own, shipGetPredictedPath(&other));
    const double distanceToKeep = std::max(clearance, radii + orderedDistance(own, other));
    if (miss.distance >= distanceToKeep) return;
    if (miss.distance < clearance)
        shipEmergencyTurnIfImminent(own.ship, double(miss.step + 1) * own.dt, 30);
    else if (miss.step == 0)
        return;  // nearer than it was told to, but it gets no nearer
    shipSidestepShip(own, miss, distanceToKeep);
}

// Some belong to no carrier. A probe has no warp drive either, but no guns.
bool isFighter(const Ship* ship) {
    return ship->flags2.has(ShipState2::carriedFighter) ||
           (!ship->warp && !ship->weaponGroups.front().mounts.empty());
}

// A captain's manoeuvres keep him clear of the ship that he flies at. A fighter's passes are too
// fast and too close for that.
bool mayTouch(const Lookout& own, const Ship& reference) {
    return !isFighter(own.ship) || own.agent.mode.has(AgentMode::ramming) ||
           carries(&reference, *own.ship);
}

void avoidShips(Lookout& own, const Ship* reference) {
    for (Ship& other : ships()) {
        if (&other == reference && mayTouch(own, other)) continue;
        if (!isTraffic(own, other) || own.agent.planet == &other ||
            other.flags.has(ShipState::cloaked))
            continue;
        const DVector offset = shipPosition(&other) - own.position;
        const double room = own.radius + other.radius + orderedDistance(own, other);
        if (isInBox(offset, (aiShipMaxSpeed(&other) + own.speed) * own.horizon + room) &&
            closesIn(own, offset, shipGetMotionState(&other).worldVelocity, room))
            shipAvoidShip(own, other);
    }
}

// --- Celestial bodies and rocks

void shipAvoidMovingObstacle(Lookout& own, DVector centre, const DVector& velocity, double radii) {
    constexpr double sweptSeconds = 5;
    const double clearance = std::min(4 * own.radius, 1000.0) + radii;
    for (size_t i = 0; i < own.steps; ++i) {
        centre += velocity * own.dt;
        const SweptSphere track{centre, centre + velocity * sweptSeconds, clearance};
        if (DistanceFromPointToSegment(track.start, track.end, own.path.positions[i]) >= clearance)
            continue;
        // Faster than the obstacle, or a planet on its orbit runs over a ship that rests.
        own.course = obstacleSidestepSolver(
            own.ship, track, own.path.positions[i], own.path.forwardAxes[i],
            vec3dLength(own.course.point - own.position), 2 * vec3dLength(velocity) * own.dt);
        return;
    }
}

void avoidSphere(Lookout& own, const DVector& centre, const DVector& velocity, double radius,
                 double margin) {
    const DVector offset = centre - own.position;
    // The margin counts here too, or the ship would only mind the hull, and skim along it.
    const double radii = radius + own.radius + margin;
    if (isInBox(offset, own.horizon * own.speed + radii) && closesIn(own, offset, velocity, radii))
        shipAvoidMovingObstacle(own, centre, velocity, radii);
}

// A body on its orbit comes nearer while a ship turns away from it. Without a limit, a crippled
// ship that hardly turns would make way for planets far off.
void avoidBody(Lookout& own, const Ship& body) {
    constexpr double farthestMargin = 2000;
    const DVector velocity = shipGetMotionState(&body).worldVelocity;
    const double turning = shipTimeToTurn(own.ship, std::numbers::pi);
    avoidSphere(own, shipPosition(&body), velocity, body.radius,
                4 * own.radius + std::min(vec3dLength(velocity) * turning, farthestMargin));
}

void avoidTerrain(Lookout& own) {
    for (const Ship& body : ships())
        if (isCelestial(body) && sharesSpace(own, body) && own.agent.planet != &body)
            avoidBody(own, body);
    for (const NearbyRock& rock : own.ship->nearbyRocks)
        avoidSphere(own, DVector(rock.position), DVector(rock.velocity), rock.radius, 0);
}

// --- Beams and shots

// Which way and how far the ship has to go to pass the line of the miss at the clearance.
DirectionAndDistance lateralShortfall(const NearMiss& miss, double clearance,
                                      const DVector& position, const DVector& forward) {
    const DVector offset = position - miss.point;
    const DVector line = miss.motion == DVector{} ? forward : vec3Normalized(miss.motion);
    const DVector away = vec3dPerpendicularToward(line, vec3Normalized(offset));
    const double gap = vec3Dot(offset, away);
    return gap < clearance ? DirectionAndDistance{away, clearance - gap} : DirectionAndDistance{};
}

void shipApplyLateralCorrection(Lookout& own, const NearMiss& miss, double clearance) {
    const DVector& forward = own.path.forwardAxes[miss.step];
    const auto [away, shortfall] =
        lateralShortfall(miss, clearance, own.path.positions[miss.step], forward);
    if (shortfall == 0) return;
    const double cosine = std::clamp(vec3Dot(away, forward), -1.0, 1.0);
    const double along = shortfall * cosine, across = shortfall * std::sqrt(1 - cosine * cosine);
    const double steps = double(miss.step + 1);

    const DVector heading = own.course.heading;
    own.course.point +=
        (heading * along + vec3dPerpendicularToward(heading, away) * across) * (1 / steps);
    bendHeading(own.course.heading, forward, away,
                std::atan2(across, along + own.path.lengths[miss.step]));

    const double neededRate = SafeAcos(vec3Dot(own.course.heading, heading)) / own.dt;
    if (neededRate > shipTurnRateIgnoringEmergencyTurns(own.ship) &&
        own.ship->emergencyTurnTime <= 0 &&
        own.radius <= shipVelocityInShipFrame(own.ship).z * steps * own.dt)
        shipStartEmergencyTurn(own.ship);
}

// Within reach, and aimed within 60 degrees of the ship.
bool threatens(const Lookout& own, const Vector& position, const Vector& direction, double reach) {
    const DVector offset = own.position - DVector(position);
    return isInBox(offset, reach) && vec3Dot(DVector(direction), vec3Normalized(offset)) >= 0.5;
}

NearMiss presentMiss(const Lookout& own, const DVector& point, const DVector& motion) {
    return {vec3dLength(own.path.positions[0] - point), 0, point, motion};
}

void shipAvoidPhaserBeam(Lookout& own, const PhaserBeam& beam, double clearance) {
    const DVector velocity(beam.beamVector), step = velocity * own.dt;
    const DVector direction(beam.direction);
    const double speed = vec3dLength(velocity);
    DVector point(beam.start);
    NearMiss nearest = presentMiss(own, point, step);
    for (size_t i = 0; i < own.steps; ++i) {
        point += step;
        const double distance = DistanceFromPointToSegmentDir(point, point + step, direction, speed,
                                                              own.path.positions[i]);
        if (distance < nearest.distance) nearest = {distance, i, point, step};
    }
    if (nearest.distance < clearance) shipApplyLateralCorrection(own, nearest, clearance);
}

// A guided shot is taken to go on turning as in its last step.
void shipAvoidShot(Lookout& own, const Shot& shot, double clearance) {
    const DMatrix turn = mat3dFromRotationVector(DVector(shot.angularVelocity));
    DVector point(shot.position), velocity(shot.velocity), direction(shot.direction);
    double speed = shot.speed;
    NearMiss nearest = presentMiss(own, point, velocity);
    for (size_t i = 0; i < own.steps; ++i) {
        const double gain =
            std::max(std::min(shot.acceleration * own.dt, shot.maxSpeed - speed), 0.0);
        speed += gain;
        if (shot.guidance) direction = turn * direction;
        velocity = shot.guidance ? direction * speed : velocity + direction * gain;
        const DVector before = std::exchange(point, point + velocity * own.dt);
        const double distance = DistanceFromPointToSegment(before, point, own.path.positions[i]);
        if (distance < nearest.distance) nearest = {distance, i, point, velocity};
    }
    if (nearest.distance >= clearance) return;
    shipEmergencyTurnIfImminent(own.ship, double(nearest.step + 1) * own.dt, shot.damage);
    shipApplyLateralCorrection(own, nearest, clearance);
}

void avoidBeams(Lookout& own) {
    phaserForEach([&](const PhaserBeam& beam) {
        if (beam.owner == own.ship || beam.location != own.ship->location) return;
        const double length = beam.flags.has(BeamFlag::continuous) ? 10 : 800;
        const double travel = (beam.lifetime - beam.age) * 0.001 * beam.length;
        if (threatens(own, beam.start, beam.direction,
                      std::min(double(own.steps) * length, travel)))
            shipAvoidPhaserBeam(own, beam, clearanceFactor * (length + own.radius));
    });
}

void avoidShots(Lookout& own) {
    constexpr double margin = 50;
    shotForEach([&](const Shot& shot) {
        if (shot.owner == own.ship || shot.location != own.ship->location) return;
        if (shot.guidance && shotGuidanceTarget(&shot) != own.ship) return;
        const double seconds = std::min(own.horizon, (double(shot.lifetime) - shot.age) * 0.001);
        if (threatens(own, shot.position, shot.direction, shot.segmentLength * seconds / own.dt))
            shipAvoidShot(own, shot, clearanceFactor * (shot.segmentLength + own.radius + margin));
    });
}

// --- In warp, where a step is longer than a ship

void shipWarpAvoidShip(Lookout& own, Ship& other) {
    const double radii = own.radius + other.radius, clearance = std::min(2 * radii, radii + 2000);
    const std::vector<DVector>& theirs = shipGetPredictedPath(&other).positions;
    // The path of a ship that has yet to move in this frame is read one entry later.
    const size_t lag = shipUpdatedBefore(&other, own.ship) ? 0 : 1;
    DVector from = own.position, theirFrom = lag ? theirs[0] : shipPosition(&other);
    NearMiss nearest{clearance, 0, {}, {}};
    for (size_t i = 0; i < own.steps && i + lag < theirs.size(); ++i) {
        const DVector &to = own.path.positions[i], &theirTo = theirs[i + lag];
        const ClosestPoints closest = DistanceBetweenSegments(from, to, theirFrom, theirTo);
        if (closest.distance < nearest.distance)
            nearest = {closest.distance, i, closest.onSecond, theirTo - theirFrom};
        from = to;
        theirFrom = theirTo;
    }
    if (nearest.distance < clearance) shipApplyLateralCorrection(own, nearest, clearance);
}

}  // namespace

void collisionAvoidanceAdjust(Ship* ship, const Ship* reference, Flags<SteerFlag> flags,
                              Course& course) {
    Lookout own{ship, course};
    if (own.agent.mode.has(AgentMode::collisionAvoidanceOff) || own.speed == 0 || !own.steps)
        return;
    if (flags.has(SteerFlag::avoidShips)) avoidShips(own, reference);
    avoidTerrain(own);
    if (own.agent.mode.has(AgentMode::shotAvoidanceOff) || !flags.has(SteerFlag::avoidShots))
        return;
    avoidBeams(own);
    avoidShots(own);
}

void shipWarpCollisionAvoidance(Ship* ship, const DVector& warpPoint, Course& course) {
    constexpr double contactSeconds = 1.75;
    Lookout own{ship, course};
    const double reach = 20000 + own.radius + 40 * std::abs(shipVelocityInShipFrame(ship).z);
    DVector way = warpPoint - own.position;
    const double length = dvectorNormalize(way);
    for (Ship& other : ships()) {
        if (!isTraffic(own, other)) continue;
        DVector offset = shipPosition(&other) - own.position;
        if (!isInBox(offset, reach + other.radius) || vec3Dot(offset, way) > length) continue;
        const double gap = dvectorNormalize(offset) - other.radius - own.radius;
        const double closing =
            vec3Dot(own.velocity - shipGetMotionState(&other).worldVelocity, offset);
        if (gap <= std::max(closing, 0.0) * contactSeconds) shipWarpAvoidShip(own, other);
    }
}

bool shipIsBesideObstacle(Ship* ship) {
    constexpr double room = 2000, restSpeed = 50;
    Course unused;
    const Lookout own{ship, unused};
    for (const Ship& other : ships())
        if (isTraffic(own, other) && shipGapDistance(ship, &other) < room &&
            vec3dLength(shipGetMotionState(&other).worldVelocity) < restSpeed)
            return true;
    return false;
}
