#include "game/ai/process/wiring.h"

#include "game/ai/agent/shipprocess.h"
#include "game/ai/core/compounds.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/process/helm.h"
#include "game/ship/ship.h"

#include <algorithm>

namespace {

bool pressesAttack(const RShipAI& agent, const Ship* target) {
    const Ship* ship = agent.ship;
    if (ship->flags2.has(ShipState2::carriedFighter) || !agent.IsEnemy(target)) return false;
    const double distance = shipDistance(ship, target), range = shipMaxWeaponRange(ship);
    const double slow = std::max(0.2 * ship->radius, 0.35 * aiShipMaxSpeed(ship));
    return distance <= (shipVelocityInShipFrame(ship).z <= slow ? range : 0.5 * range);
}

}  // namespace

HelmCells::HelmCells(const Ship* ship, int steerFlags)
    : point(shipPosition(ship)), up(DVector()), heading(shipAxisZ(ship)), flags(steerFlags) {}

ProcessPtr AdjustCollisionAvoidanceFlags(ShipCell target, IntCell flags) {
    return shipProcess(
        "AdjustCollisionAvoidanceFlags", {target}, {flags}, [=](const ShipStep& step) {
            const bool steady = target.get() && (pressesAttack(step.agent, target.get()) ||
                                                 shipSpecialWeaponFlagged(step.ship));
            flags.set(steady ? int(SteerFlag::avoidShips) : HelmCells::avoidAll);
            return Status::running;
        });
}

ProcessPtr SetFullCollisionAvoidanceFlags(IntCell flags) {
    return makeProcess("SetFullCollisionAvoidanceFlags", {}, {flags}, [=](RProcess&) {
        flags.set(HelmCells::avoidAll);
        return Status::running;
    });
}

ProcessPtr helmFor(const HelmCells& cells, ShipCell reference) {
    return RUpdateShipCoords(reference, cells.point, cells.heading, cells.flags);
}

ProcessPtr helmNear(const HelmCells& cells, ShipCell target) {
    return RDisabling(AdjustCollisionAvoidanceFlags(target, cells.flags), helmFor(cells, target));
}
