#include "game/ai/process/sensing.h"

#include "game/ai/motion/shipgeometry.h"
#include "game/ai/process/piloting.h"

#include <algorithm>

ProcessPtr IfSeesThenSucceedElseFail(ShipCell other) {
    return shipProcess("IfSeesThenSucceedElseFail", {other}, {}, [=](const ShipStep& step) {
        return succeedElseFail(step.agent.CanSee(other.get()));
    });
}

ProcessPtr SucceedWhenWeCanSeeEnemyAndHeIsWithinRange(ShipCell enemy, NumberCell range) {
    const auto watch = [=](const ShipStep& step) {
        return succeedWhen(step.agent.CanSee(enemy.get()) &&
                           shipDistance(step.ship, enemy.get()) <= range.get());
    };
    return shipProcess("SucceedWhenWeCanSeeEnemyAndHeIsWithinRange", {enemy, range}, {}, watch);
}

ProcessPtr GetShipPosition(ShipCell other, VectorCell point) {
    return shipProcess("GetShipPosition", {other}, {point}, [=](const ShipStep& step) {
        if (other.get() == step.ship)
            point.set(shipPosition(step.ship));
        else if (other.get())
            point.set(perceive(step.agent, other.get()).position);
        return Status::running;
    });
}

ProcessPtr AdjustLoiterRadius(VectorCell centre, NumberCell least, NumberCell most,
                              NumberCell radius) {
    const auto adjust = [=](const ShipStep& step) {
        const double distance = vec3dLength(shipPosition(step.ship) - centre.get());
        radius.set(std::max(least.get(), std::min(distance, most.get())));
        return Status::running;
    };
    return shipProcess("AdjustLoiterRadius", {centre, least, most}, {radius}, adjust);
}
