#include "game/ai/motion/path.h"

#include "game/ai/agent/shipai.h"
#include "game/ai/motion/integrator.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/ship.h"
#include "math/rotation.h"

#include <algorithm>

namespace {

constexpr int leastEntries = 96;

// Steps that need more entries than slow motion does are those in which no time has passed.
size_t entriesFor(double dt) {
    constexpr double seconds = 3.2, mostEntries = 1100, rounding = 1e-3;
    if (dt < 1e-4) return leastEntries;
    return size_t(std::clamp(std::ceil(seconds / dt - rounding), 1.0 * leastEntries, mostEntries));
}

void fillAtRest(const Ship* ship, size_t count, PredictedPath& path) {
    path.positions.assign(count, shipPosition(ship));
    path.forwardAxes.assign(count, shipAxisZ(ship));
    path.lengths.assign(count, 0);
}

}  // namespace

void predictStandstill(const Ship* ship, PredictedPath& path) {
    if (ship->object) fillAtRest(ship, entriesFor(motionFrameTime()), path);
}

void predictPath(const Ship* ship, bool inWarpMotion, PredictedPath& path) {
    const double dt = motionFrameTime();
    const size_t count = entriesFor(dt);
    fillAtRest(ship, count, path);
    auto [position, velocity, acceleration, orientation, spin] = shipPresentMotion(ship);
    if (velocity == DVector{} && acceleration == DVector{} && spin == DVector{}) return;

    const bool turns = spin.x != 0 || spin.y != 0, rolls = spin.z != 0;
    const DMatrix turn = mat3dFromRotationVector({spin.x * dt, spin.y * dt, 0});
    const DMatrix roll = mat3dFromRotationVector({0, 0, spin.z * dt});
    const bool disabled = ship->flags.has(ShipState::disabled);
    const double top = std::max(aiShipMaxSpeed(ship), 0.0);
    const DVector gain = acceleration * dt;
    double length = 0;
    for (size_t i = 0; i < count; ++i) {
        if (turns && !disabled) mat3dMulInPlace(orientation, turn);
        if (!disabled) {
            const DVector v = velocity + gain;
            velocity = inWarpMotion
                           ? DVector(0, 0, v.z)
                           : DVector(std::clamp(v.x, -top, top), std::clamp(v.y, -top, top),
                                     std::clamp(v.z, -top, top));
        }
        const DVector step = orientation * velocity * dt;
        if (turns && disabled) mat3dMulInPlace(orientation, turn);
        if (rolls) mat3dMulInPlace(orientation, roll);
        path.positions[i] = position += step;
        path.forwardAxes[i] = orientation.column(2);
        path.lengths[i] = length += vec3dLength(step);
    }
}

int LookAheadSteps(int count, double dt) {
    constexpr double seconds = 6;
    return dt > 0 ? int(std::ceil(std::min(seconds / dt, double(count)))) : count;
}

void shipPredictPath(Ship* ship) { GetOrMakeShipAI(ship)->PredictPath(); }
const PredictedPath& shipGetPredictedPath(Ship* ship) { return shipAgentMotion(ship).path; }
