#include "game/ai/gunnery/standoff.h"

#include "game/ai/agent/shipai.h"
#include "game/ai/gunnery/bearing.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "math/turns.h"

#include <algorithm>
#include <numbers>

namespace {

constexpr double forwardCone = std::numbers::pi / 6;
constexpr double circlingSeconds = 10, circlingSpeed = 0.25;

// The turn that gets so far to the side; after a quarter turn the ship flies straight on.
TurnOffset turnClearing(const Ship* ship, double clearance) {
    const double speed = vec3dLength(shipWorldVelocity(ship));
    const double rate = std::max(shipMaxTurnRate(ship), leastTurnRate);
    const double acceleration = std::max(shipMaxTurnAcceleration(ship), leastTurnRate);
    double low = 0, high = std::numbers::pi / 2;
    TurnOffset turn = ClothoidTurnOffset(speed, rate, acceleration, high);
    if (turn.sideways < clearance) {
        turn.time += (clearance - turn.sideways) / std::max({speed, aiShipMaxSpeed(ship), 1.0});
        return turn;
    }
    for (int halving = 0; halving < 16; ++halving) {
        const double angle = (low + high) / 2;
        turn = ClothoidTurnOffset(speed, rate, acceleration, angle);
        (turn.sideways < clearance ? low : high) = angle;
    }
    return turn;
}

bool isAhead(const Ship* ship, const Ship* other) {
    return shipBearingTo(ship, other).angle <= forwardCone;
}

}  // namespace

double shipTurnStandoffDistance(const Ship* ship, const Ship* other, double clearance) {
    const DVector line = shipVectorTo(ship, other);
    const double otherApproach = -vec3Dot(shipWorldVelocity(other), line);
    if (vec3Dot(shipWorldVelocity(ship), line) + otherApproach <= 0) return 0;
    const TurnOffset turn = turnClearing(ship, clearance);
    return std::max(0.0, turn.forward + otherApproach * turn.time);
}

void shipAIConsiderEmergencyTurn(RShipAI* agent, Ship* other) {
    Ship* ship = agent->ship;
    if (!shipIsValid(other) || ship->emergencyTurnTime > 0 || isAhead(ship, other)) return;
    const DVector relative = shipWorldVelocity(other) - shipWorldVelocity(ship);
    const double across = vec3dLength(vec3Cross(shipVectorTo(ship, other), relative));
    if (across > shipMaxTurnRate(ship) * shipDistance(ship, other)) shipStartEmergencyTurn(ship);
}

bool turningWarDetect(const Ship* ship, const Ship* target) {
    if (!shipIsValid(ship) || !shipIsValid(target) || !ship->ai) return false;
    const bool underWay = shipVelocityInShipFrame(ship).z > circlingSpeed * aiShipMaxSpeed(ship);
    return ship->ai->target() == target && ship->ai->aspectTimer >= circlingSeconds && underWay &&
           !isAhead(target, ship);
}
