#include "game/ai/plan/cruising.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/motion/limits.h"
#include "game/ai/plan/offplan.h"
#include "game/ai/plan/stopplans.h"
#include "game/ai/process/behavior.h"
#include "game/ai/process/flyto.h"
#include "game/ai/process/monitors.h"
#include "game/ai/process/orbit.h"
#include "game/ai/process/escape.h"
#include "game/ai/process/pursuit.h"
#include "game/ship/ship.h"

namespace {

ProcessPtr RestorePlayersMacros() {
    return shipProcess("RestorePlayersMacros", {}, {}, [](const ShipStep& step) {
        if (step.ship == shipGetPlayer()) restoreStandardMacros(step.agent);
        return Status::succeeded;
    });
}

}  // namespace

ProcessPtr underWay(const PlanKit& kit, PowerMode mode) {
    return RDisabling(kit.fly(), MonitorCloaking(), kit.power(mode));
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
    const double radii = kit.ship->radius + (kit.target.get() ? kit.target.get()->radius : 0);
    return RStopAndFace(kit.target, NumberCell(1.5 * radii), kit.point, kit.heading);
}

ProcessPtr evasiveRun(const PlanKit& kit, double distance) {
    return RDisabling(REvasiveEscape(kit.target, NumberCell(2), NumberCell(4), NumberCell(distance),
                                     kit.point, kit.heading),
                      RCantGetAwayFrom(kit.target), underWay(kit, PowerMode::flyingAway));
}

double loiterRadius(const Ship* ship) {
    constexpr double least = 3000, most = 15000;
    return ship->radius + std::clamp(1.25 * shipTimeToTurn(ship, aiShipMaxSpeed(ship)), least, most);
}

ProcessPtr loiterHere(RShipAI& agent) {
    const PlanKit kit(agent);
    const NumberCell radius(loiterRadius(kit.ship));
    return RSequential(SetLoiteringFlagProcess(),
                       RDisabling(LoiterAroundCurrentLocation(radius, kit.point, kit.heading),
                                  underWay(kit, PowerMode::flyingAway)));
}
