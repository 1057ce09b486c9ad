#include "tools/stage/plainplayer.h"

#include "game/ai/gunnery/trigger.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "math/rotation.h"

#include <algorithm>
#include <cmath>

// A key turns the ship at its full rate or not at all.
bool plainPlayerSteer(Ship* ship, const Ship* other) {
    constexpr double onTarget = 0.15, inSights = 0.9, close = 4000, inRange = 9000;
    const DVector to = mat3dTransMulVec(shipOrientation(ship), shipVectorTo(ship, other));
    const auto key = [&](double off) {
        return std::abs(off) > onTarget || to.z < 0 ? std::copysign(1.f, float(off)) : 0;
    };
    shipSetAngularVelocity(
        ship, {-key(to.y) * ship->MaxAngularVelocity.x, key(to.x) * ship->MaxAngularVelocity.y, 0});
    const double gap = shipGapDistance(ship, other);
    ship->velocity.z =
        shipGetMaxImpulseSpeed(ship) * float(std::clamp(gap / close - 0.5, 0.0, 1.0));
    return to.z > inSights && gap < inRange;
}

void plainPlayerFight(Ship* ship, Ship* enemy) {
    if (enemy->flags.has(ShipState::cloaked)) return shipSetAngularVelocity(ship, {});
    if (shipTargetShip(ship) != enemy) shipSetTargetObject(ship, enemy);
    if (plainPlayerSteer(ship, enemy))
        shipFireWeaponsAtTarget(
            ship, shootTorpedoes | ShootFlags{Shoot::primary, Shoot::special, Shoot::fore});
}
