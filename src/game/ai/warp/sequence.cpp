#include "game/ai/warp/sequence.h"

#include "game/ai/motion/avoidance.h"
#include "game/ai/motion/forces.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/plan/crewplans.h"
#include "game/ai/plan/helmsmanplans.h"
#include "game/ai/power/management.h"
#include "game/ai/process/flyto.h"
#include "game/ai/process/pursuit.h"
#include "game/ai/warp/destination.h"
#include "game/ai/warp/flight.h"
#include "game/ai/warp/playerview.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/bridge.h"
#include "game/core/clock.h"
#include "game/core/gamestate.h"
#include "game/core/peers.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/power.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/weapon/effects/warpflash.h"

#include <algorithm>

namespace {

constexpr double spoolSeconds = 8, longestTurn = 80;
constexpr Flags<ShipState2> warpStates2{ShipState2::warpAiTick, ShipState2::aiTickOnly,
                                        ShipState2::pursuedInWarp, ShipState2::warpFlight};

// --- Opening and closing

void stopIdleSound(Ship* ship) {
    sfxStopAt(shipSoundTarget(ship, true), int(WarpSound::idle), 100);
}

// It runs no script, so it is safe while a tree is freed.
void closeSequence(Ship* ship) {
    if (ship->flags.hasAny({ShipState::warping, ShipState::warpLeaving})) shipDropOutOfWarp(ship);
    ship->angularVelocity = {};
    ship->warpValue = 0;
    resourceUse(ship->warp);
    stopIdleSound(ship);
    shipSetFlags(ship, false, shipWarpStates, warpStates2);
}

// Opens the sequence, and closes it when it is freed before WarpCleanup has: also for a ship that
// is going, since the player's view must not stay with that.
class WarpAIInit final : public RProcess {
public:
    WarpAIInit() : RProcess("WarpAIInit") {}

    ~WarpAIInit() override {
        if (!opened_) return;
        Ship* const ship = ship_.get();
        if (players_) {
            warpSequenceEnd();
            warpViewBreakOff(ship);
        }
        if (shipIsValid(ship) && ship->flags2.has(ShipState2::warpAiTick)) closeSequence(ship);
    }

    ProcessPtr Clone() const override { return std::make_unique<WarpAIInit>(); }

private:
    Status Step() override {
        Ship* const ship = static_cast<RShipAI*>(GetIA())->ship;
        if (resourceIsOnline(ship->warp) && ShipIsWarping(ship)) return Status::failed;
        ship_ = ship;
        opened_ = true;
        players_ = ship == shipGetPlayer();
        ship->warpValue = 0;
        shipSetFlags(ship, true, ShipState::warpEntering, ShipState2::warpAiTick);
        tractorRelease(ship);
        if (players_) {
            bridge().stationRequestExit();
            bridge().hudClearTimedMessages();
        }
        return Status::succeeded;
    }

    Ref<Ship> ship_;
    bool opened_ = false, players_ = false;
};

ProcessPtr IsPlayerShip(IntCell isPlayer) {
    return shipProcess("IsPlayerShip", {}, {isPlayer}, [=](const ShipStep& step) {
        isPlayer.set(step.ship == shipGetPlayer());
        return Status::succeeded;
    });
}

ProcessPtr ResetPlayerShip(IntCell isPlayer) {
    return shipProcess("ResetPlayerShip", {isPlayer}, {}, [=](const ShipStep& step) {
        if (isPlayer.get()) warpViewReturnToBridge(step.ship);
        return Status::succeeded;
    });
}

ProcessPtr AfterWarpin() {
    return shipProcess("AfterWarpin", {}, {}, [](const ShipStep& step) {
        // The script may well order the next warp.
        shipDropOutOfWarp(step.ship);
        shipSetFlags(step.ship, false, shipWarpStates);
        warpCompleteCallback(step.ship);
        return Status::succeeded;
    });
}

// Null: he flies the ship himself.
Plan helmsmansPlan(const Ship* ship) {
    if (ship->maneuverMode == ManeuverMode::evasive) return HelmsmanEvasiveManeuversPlan();
    if (ship->maneuverMode == ManeuverMode::pursue)
        return HelmsmanFollowTargetPlan(shipTargetShip(ship));
    if (ship->maneuverMode == ManeuverMode::orbit)
        return HelmsmanOrbitEnemyPlan(shipTargetShip(ship));
    return nullptr;
}

void endOrder(RShipAI& agent, bool isPlayer) {
    constexpr auto gunnersWeapons = ShootFlags::fromWord(23);
    if (agent.planner.hasQueuedPlan()) return;
    Ship* const ship = agent.ship;
    const bool hasHelmsman = ship->flags2.has(ShipState2::gunnery);
    if (isPlayer && !hasHelmsman)
        agent.givePlan(AIGunnerPlan(gunnersWeapons), AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP);
    else if (Plan plan = isPlayer ? helmsmansPlan(ship) : nullptr)
        agent.givePlan(std::move(plan), {AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP});
    else
        agent.switchOff();
}

ProcessPtr WarpCleanup(IntCell isPlayer, IntCell stop) {
    return shipProcess("WarpCleanup", {isPlayer, stop}, {}, [=](const ShipStep& step) {
        Ship* const ship = step.ship;
        closeSequence(ship);
        ship->velocity = {};
        // Shields and weapons need that power again.
        resourceDeactivate(ship->warp);
        if (ship->priorityResource == ship->warp) shipSetPriorityResource(ship, nullptr);
        if (isPlayer.get()) {
            warpSequenceEnd();
            warpViewReturnToBridge(ship);
        }
        if (stop.get()) endOrder(step.agent, ship == shipGetPlayer());
        return Status::succeeded;
    });
}

ProcessPtr FailWhenShipDies() {
    return shipProcess("FailWhenShipDies", {}, {}, [](const ShipStep& step) {
        return failWhen(step.ship->flags.hasAny({ShipState::exploding, ShipState::dead}) ||
                        shipIsGoneOrHulked(step.ship));
    });
}

// --- The run-up

void tellFailure(const Ship* ship) {
    if (ship != shipGetPlayer()) return;
    // The same words stand in data/voices/lines.txt.
    crewReport(crewHelm, crewLine::warpDriveFails,
               {"Helm", "The warp drive is not answering, Captain."});
}

// The drive's glow and its sounds. The ship's warpValue counts the seconds.
ProcessPtr SpoolUpWarpDrive() {
    constexpr double rampUpSeconds = 2.5, idleSeconds = 2;
    return shipProcess("SpoolUpWarpDrive", {}, {}, [next = 0.0](const ShipStep& step) mutable {
        Ship* const ship = step.ship;
        if (!shipMayWarp(ship)) {
            tellFailure(ship);
            return Status::failed;
        }
        if (step.first) {
            shipPlayWarpSound(ship, WarpSound::rampUp);
            next = rampUpSeconds;
        }
        ship->warpValue += step.dt;
        if (ship->warpValue < next) return Status::running;
        shipPlayWarpSound(ship, WarpSound::idle);
        if (next == rampUpSeconds) peers().netSendWarpSoundCue(ship, 0);
        next += idleSeconds;
        return Status::running;
    });
}

const Ship* bodyThatHoldsBack(RShipAI& agent) {
    const Ship* body = agent.NearestPlanet();
    const bool holds = body && !agent.mode.has(AgentMode::noGravity) &&
                       shipDistance(agent.ship, body) < shipGravityLimitRadius(agent.ship, body);
    return holds ? body : nullptr;
}

// Returns how far the nose is off the clear way.
double steerClear(const ShipStep& step, const DVector& destination, const CourseCells& out) {
    const Pilot pilot(step);
    const DVector goal = shipWarpGoal(step.ship, destination);
    const Ship* body = bodyThatHoldsBack(step.agent);
    const DVector way = body ? shipVectorTo(body, step.ship) : wayAroundBodies(pilot, goal);
    // It must not pass a goal that is near.
    const double speed =
        std::min(pilot.topSpeed, vec3dLength(goal - pilot.position) / spoolSeconds);
    const DVector heading = pilot.reach(way);
    Course course{pilot.position + heading * (speed * step.dt), heading};
    if (angleBetween(pilot.forward, way) > 0.5 && shipIsBesideObstacle(step.ship))
        course.point = pilot.position;
    else
        shipWarpCollisionAvoidance(step.ship, goal, course);
    out.set(course);
    return angleBetween(pilot.forward, way);
}

bool isClearAhead(const Pilot& pilot) {
    constexpr double lookAhead = 50000;
    const DVector way = wayAroundBodies(pilot, pilot.position + pilot.forward * lookAhead);
    return angleBetween(way, pilot.forward) < 1e-6;
}

// A slow ship leaves the rest of its turn to the drive, which turns it faster.
ProcessPtr RTurnToClearDirection(VectorCell destination, VectorCell point, VectorCell heading) {
    constexpr double onCourse = 0.1, patience = 14;
    const auto turn = [=](const ShipStep& step) {
        const double offCourse = steerClear(step, destination.get(), {point, heading});
        const double seconds = step.ship->warpValue;
        const bool clear =
            offCourse < onCourse || (seconds > patience && isClearAhead(Pilot(step)));
        return succeedWhen((clear && seconds >= spoolSeconds) || seconds >= longestTurn ||
                           step.ship->flags.has(ShipState::disabled));
    };
    return shipProcess("RTurnToClearDirection", {destination}, {point, heading}, turn);
}

ProcessPtr SetNonPlayerWarpPower(IntCell isPlayer) {
    constexpr float leastFactor = 1.25f;
    return shipProcess("SetNonPlayerWarpPower", {isPlayer}, {}, [=](const ShipStep& step) {
        Resource* const drive = step.ship->warp;
        if (isPlayer.get() || !drive) return Status::running;
        resourceSetPowerRequest(drive, std::max<double>(shipWarpPowerFor(step.ship, leastFactor),
                                                        resourceGetPowerLow(drive)));
        resourceSetPriorities(drive, 0);
        return Status::running;
    });
}

bool CheckWithScriptsBeforeWarping(Ship* ship) { return warpCheckHelmScript(ship); }

// The time of a failed start counts too, or a fight would consist of nothing but new tries.
Status endRunUp(const ShipStep& step, bool engages) {
    Ship* const ship = step.ship;
    if (!shipIsValid(ship)) return Status::failed;
    step.agent.lastWarpTime = clockGetMissionTime();
    if (!engages) {
        shipSetFlags(ship, false, {ShipState::warpEntering, ShipState::warping});
        return Status::failed;
    }
    if (const Ship* held = ship->tractoredShip.get())
        ship->towOffset = shipGetRelativePosition(ship, held);
    stopIdleSound(ship);
    shipSetFlags(ship, true, ShipState::warping);
    return Status::succeeded;
}

Status giveUpWarp(const ShipStep& step) {
    tellFailure(step.ship);
    return endRunUp(step, false);
}

ProcessPtr AfterFindingClearDirectionPriorToWarp(VectorCell destination, VectorCell point,
                                                 VectorCell heading) {
    constexpr double longestWaitForPower = 5;
    const auto engage = [=, seconds = 0.0](const ShipStep& step) mutable {
        Ship* const ship = step.ship;
        seconds = step.first ? 0 : seconds + step.dt;
        steerClear(step, destination.get(), {point, heading});
        if (ship->tractorHolder || ship->flags.has(ShipState::disabled) ||
            step.agent.mode.has(AgentMode::immovable) || seconds > longestTurn)
            return giveUpWarp(step);

        if (step.first) resourceEngage(ship->warp);
        if (!shipIsValid(ship)) return Status::failed;  // the drive's script has run
        if (!resourceIsOnline(ship->warp) || !ship->warp->has(ResourceFlag2::engaged))
            return seconds > longestWaitForPower ? giveUpWarp(step) : Status::running;
        if (!resourceIsCharged(ship->warp) || bodyThatHoldsBack(step.agent)) return Status::running;
        return endRunUp(step, CheckWithScriptsBeforeWarping(ship));
    };
    return shipProcess("AfterFindingClearDirectionPriorToWarp", {destination}, {point, heading},
                       engage);
}

// The body that the ship is bound for, if that is in its own system.
ProcessPtr FindBodyToFace(ShipCell body) {
    return shipProcess("FindBodyToFace", {}, {body}, [=](const ShipStep& step) {
        Ship* const found = shipWarpDestinationBody(step.ship);
        body.set(found && shipsInSamePlace(step.ship, found) ? found : nullptr);
        return succeedElseFail(body.get());
    });
}

}  // namespace

ProcessPtr warpTree(const PlanKit& kit, const WarpCells& cells, ProcessPtr setup, AfterWarp after) {
    const HelmCells helm(kit.ship, int(SteerFlag::avoidShips));
    const IntCell isPlayer(0);
    const ShipCell body(nullptr);
    const auto steered = [&](ProcessPtr manoeuvre) {
        return RDisabling(std::move(manoeuvre), helmFor(helm, kit.target));
    };

    ProcessPtr faceBody =
        RConditional(FindBodyToFace(body),
                     RDisabling(waitSeconds(spoolSeconds / 2),
                                steered(RStopFaceSucceed(body, helm.point, helm.heading))));
    ProcessPtr runUp = RDisabling(
        SpoolUpWarpDrive(),
        RSequential(std::move(faceBody),
                    steered(RTurnToClearDirection(cells.destination, helm.point, helm.heading)),
                    RDisabling(SetNonPlayerWarpPower(isPlayer),
                               steered(AfterFindingClearDirectionPriorToWarp(
                                   cells.destination, helm.point, helm.heading)))));
    ProcessPtr flight = RIfThenElse(
        SucceedIfDestinationInSameSystem_ElseFail(), RWarpFromAToB(cells.destination, body),
        RConditional(RWarpOut(), ResetPlayerShip(isPlayer), InterSystemWarpCruise(cells.direction),
                     RWarpIn2(cells.destination), AfterWarpin()));
    return RSequential(
        ProcessPtr(std::make_unique<WarpAIInit>()), IsPlayerShip(isPlayer),
        RDisabling(FailWhenShipDies(), MonitorPowerForNonPlayerOnly(isPlayer),
                   RConditional(std::move(setup), std::move(runUp),
                                RDisabling(SetNonPlayerWarpPower(isPlayer), std::move(flight)))),
        WarpCleanup(isPlayer, IntCell(after == AfterWarp::stop)));
}

ProcessPtr warpAfterTarget(const PlanKit& kit, const DVector& offset, AfterWarp after) {
    const WarpCells cells;
    return warpTree(
        kit, cells,
        SetupWarpWhereTargetShipWarpingTo(kit.target, VectorCell(offset), cells.destination),
        after);
}

ProcessPtr warpWhereTargetIs(const PlanKit& kit, const DVector& offset, AfterWarp after) {
    const WarpCells cells;
    return warpTree(kit, cells,
                    SetupWarpWhereTargetShipAt(kit.target, VectorCell(offset), cells.destination),
                    after);
}

bool shipMayWarp(const Ship* ship) {
    return ship->warp && !ship->warp->has(ResourceFlag::destroyed) &&
           !shipHasMode(ship, AgentMode::noWarpFollowing);
}
