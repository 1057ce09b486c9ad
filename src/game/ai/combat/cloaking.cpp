#include "game/ai/combat/cloaking.h"

#include "game/ai/agent/shipprocess.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/ship.h"
#include "game/ship/systems/power.h"
#include "game/world/galaxy/terrain.h"

#include <algorithm>

namespace {

constexpr double plainlyVisible = 0.95, fadePerFrame = 0.0125;
constexpr double abeamCosine = 0.3;

bool isCloakOn(const Ship* ship) {
    return ship->flags.hasAny({ShipState::cloaked, ShipState::cloaking});
}

bool isCloakOff(const Ship* ship) {
    return ship->flags.hasAny({ShipState::decloaked, ShipState::decloaking});
}

bool cannotCloakHere(const Ship* ship) {
    return shipIsInside(ship, BodyType::nebula) || ship->tractorHolder;
}

double visibilityToGain(const Ship* ship) {
    if (!ship->cloak || ship->flags.has(ShipState::decloaked)) return 0;
    return std::max(0.0, plainlyVisible - ship->object->visibility);
}

// A cloak that gets no power in its first frame goes off again, and this frame's power may have
// been shared out already.
void switchCloakOn(Ship* ship) {
    shipCloakOn(ship);
    if (ship->flags2.has(ShipState2::aiAllocatedPower)) resourceSetPriorities(ship->cloak, 0);
}

void applyCloakWishes(Ship* ship, Flags<AgentMode>& mode) {
    const bool forbidden = cannotCloakHere(ship);
    if (!forbidden && mode.has(AgentMode::stayCloaked)) {
        if (isCloakOff(ship)) switchCloakOn(ship);
    } else if (forbidden || mode.has(AgentMode::stayUncloaked)) {
        if (isCloakOn(ship)) shipCloakOff(ship);
    } else if (mode.has(AgentMode::cloakRequested)) {
        if (!isCloakOff(ship) || ship->uncloakedTime < ship->MinTimeInSecToRecloak) return;
        mode.clear(AgentMode::cloakRequested);
        switchCloakOn(ship);
    } else if (mode.has(AgentMode::uncloakRequested) && isCloakOn(ship)) {
        mode.clear(AgentMode::uncloakRequested);
        shipCloakOff(ship);
    }
}

}  // namespace

void shipAIRequestCloak(RShipAI* agent) {
    agent->mode.set(AgentMode::cloakRequested);
    agent->mode.clear(AgentMode::uncloakRequested);
}

void shipAIRequestUncloak(RShipAI* agent) {
    agent->mode.set(AgentMode::uncloakRequested);
    agent->mode.clear(AgentMode::cloakRequested);
    agent->decloakTimer = 0;
    agent->decloakHold = 1000;
}

ProcessPtr MonitorCloaking() {
    return shipProcess("MonitorCloaking", {}, {}, [](const ShipStep& step) {
        if (step.ship->cloak) applyCloakWishes(step.ship, step.agent.mode);
        return Status::running;
    });
}

ProcessPtr RCloakShip() {
    return shipProcess("RCloakShip", {}, {}, [](const ShipStep& step) {
        shipAIRequestCloak(&step.agent);
        return Status::succeeded;
    });
}

ProcessPtr RUncloakShip() {
    return shipProcess("RUncloakShip", {}, {}, [](const ShipStep& step) {
        shipAIRequestUncloak(&step.agent);
        return Status::succeeded;
    });
}

ProcessPtr RCloakShipWhenNotFacing(ShipCell other) {
    return shipProcess("RCloakShipWhenNotFacing", {other}, {}, [=](const ShipStep& step) {
        if (other.get() && !shipOtherIsAbeam(step.ship, other.get())) return Status::running;
        shipAIRequestCloak(&step.agent);
        return Status::succeeded;
    });
}

ProcessPtr TimeToDecloak(NumberCell secondsLeft) {
    return shipProcess("TimeToDecloak", {secondsLeft}, {}, [=](const ShipStep& step) {
        return succeedWhen(step.ship->flags.has(ShipState::decloaked) ||
                           secondsLeft.get() <= shipCloakTimeEstimate(step.ship));
    });
}

bool shipOtherIsAbeam(const Ship* ship, const Ship* other) {
    return std::abs(vec3Dot(shipAxisZ(ship), shipVectorTo(ship, other))) < abeamCosine;
}

int shipCloakFadeFrames(const Ship* ship) { return int(visibilityToGain(ship) / fadePerFrame); }

double shipCloakTimeEstimate(const Ship* ship) {
    double seconds = std::max(shipCloakFadeFrames(ship) * motionFrameTime(),
                              visibilityToGain(ship) * ship->DecloakTime);
    if (isCloakOn(ship))
        seconds += std::max(0.f, ship->MinTimeInSecToRecloak - ship->uncloakedTime);
    return seconds;
}
