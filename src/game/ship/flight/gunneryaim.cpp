#include "game/ship/flight/gunneryaim.h"

#include "game/ai/gunnery/trigger.h"
#include "game/core/options.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/weapon/shootflags.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float aimAcceleration = 1.241f, fastestAim = 0.838f;  // radians, by seconds
constexpr Vector ahead{0, 0, 1};

void turn(GunneryAxis& axis, float seconds) {
    const float step = seconds * aimAcceleration;
    if (axis.commandedRate > axis.rate)
        axis.rate = std::min(axis.rate + step, axis.commandedRate);
    else
        axis.rate = std::max(axis.rate - step, axis.commandedRate);
    axis.rate = std::clamp(axis.rate, -fastestAim, fastestAim);
    axis.commandedRate = 0;
    axis.angle += seconds * axis.rate;
}

void keepWithinLimits(Ship* ship) {
    GunneryAxis &yaw = ship->gunneryYaw, &pitch = ship->gunneryPitch;
    if (std::abs(yaw.angle) > 2 * pi) yaw.angle -= std::copysign(2 * pi, yaw.angle);
    if (pitch.angle > ship->MaxGunneryAngle)
        pitch = {.angle = ship->MaxGunneryAngle};
    else if (pitch.angle < ship->minGunneryAngle)
        pitch = {.angle = ship->minGunneryAngle};
}

}  // namespace

Bearing bearingOf(const Vector& direction) {
    return {pi / 2 - std::atan2(direction.z, direction.x),
            -std::atan2(direction.y, std::hypot(direction.x, direction.z))};
}

void shipUpdateGunneryAim(Ship* ship, double seconds) {
    ship->aimDirection = ahead;
    if (ship != shipGetPlayer()) return;
    const bool automatic = optionsPadlock() != 0;
    const Ship* const target = shipTargetShip(ship);
    if (!ship->flags2.has(ShipState2::gunnery) || (automatic && !target)) {
        ship->gunneryYaw = ship->gunneryPitch = {};
        return;
    }
    if (automatic) {
        const Bearing bearing = bearingOf(shipGetRelativePosition(ship, target));
        ship->gunneryYaw = {.angle = bearing.yaw};
        ship->gunneryPitch = {.angle = bearing.pitch};
    } else {
        turn(ship->gunneryYaw, static_cast<float>(seconds));
        turn(ship->gunneryPitch, static_cast<float>(seconds));
    }
    keepWithinLimits(ship);
    const float yaw = ship->gunneryYaw.angle, pitch = ship->gunneryPitch.angle;
    ship->aimDirection = {std::cos(pitch) * std::sin(yaw), -std::sin(pitch),
                          std::cos(pitch) * std::cos(yaw)};
}

float shipGetMaxGunneryAngle(const Ship* ship) { return ship->MaxGunneryAngle; }
float shipGetMinGunneryAngle(const Ship* ship) { return ship->minGunneryAngle; }

ShootFlags shipGetAimedArc(const Ship* ship) {
    const Vector aim = ship->flags2.has(ShipState2::gunnery) ? ship->aimDirection : ahead;
    const Shoot along = aim.z > 0 ? Shoot::fore : Shoot::aft;
    const Shoot across = aim.x > 0 ? Shoot::starboard : Shoot::port;
    return std::abs(aim.z) > std::abs(aim.x) ? along : across;
}

void shipFireAlongAim(Ship* ship, ShootFlags flags) {
    shipFireWeaponsAtTarget(ship, flags.without(shootAllArcs) | shipGetAimedArc(ship));
}
