#include "game/ai/warp/flight.h"

#include "game/ai/motion/avoidance.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/turning.h"
#include "game/ai/order/statbattle.h"
#include "game/ai/process/flyto.h"
#include "game/ai/warp/clearpoint.h"
#include "game/ai/warp/destination.h"
#include "game/ai/warp/playerview.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/gamestate.h"
#include "game/core/peers.h"
#include "game/ship/flight/place.h"
#include "game/ship/life/playersounds.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/weapon/effects/warpflash.h"

#include <algorithm>
#include <numbers>

namespace {

constexpr double startSpeed = 300, endSpeed = 100, cruiseSpeed = 1e6;
constexpr double engineSpeed = 10000, flashSpeed = 70000;
constexpr double growthRate = 2.1, brakingRate = 2.2;  // of the speed and of the distance, a second
constexpr double longestStage = 60;                    // seconds, for a ship that can hardly turn
constexpr double cruiseSeconds = 8, shownTopSpeed = 2e7, runInLength = 2e6;

void steerAtWarp(const ShipStep& step, const Course& course) {
    const DVector allAxes(1, 1, 1);
    SteeringLimits limits;
    limits.maxAngularVelocity = allAxes * shipWarpTurnRate(step.ship);
    limits.maxAngularAcceleration = allAxes * shipWarpTurnAcceleration(step.ship);
    limits.limitLinear = false;
    const HelmCommand helm =
        shipRateLimitedVelocity(shipPresentMotion(step.ship), limits, step.dt, course);
    step.ship->velocity = vec3dToFloats(helm.velocity);
    step.ship->angularVelocity = vec3dToFloats(helm.angularVelocity);
    step.agent.mode.set(AgentMode::warpMotion);
    step.agent.breakdownCountdown = 0;  // it would tumble on at this speed
    shipSetAIFlags(step.ship, AiFlag::AI_FLYS_SHIP);
}

Course turnToward(const Pilot& pilot, const DVector& way, double advance) {
    const DVector heading =
        turnDirectionToward(pilot.forward, way, pilot.dt, shipWarpTurnRate(pilot.ship),
                            shipWarpTurnAcceleration(pilot.ship) / 2);
    return {pilot.position + heading * advance, heading};
}

bool canFly(const Ship* ship) { return !ship->flags.has(ShipState::disabled); }

// One stretch of flight, with what is seen and heard of it.
struct Leg {
    static Leg fromRest(Ship* ship, double topSpeed);
    // Makes one step toward the goal, and tells whether it is reached.
    bool fly(const ShipStep& step, const DVector& goal);
    void pace(const Pilot& pilot, double offCourse, double distance);
    void show(Ship* ship, double distance);

    double speed = 0, top = 0;
    double seconds = 0;  // below its top speed
    bool flashedOut = false, brakes = false, flashedIn = false;
};

Leg Leg::fromRest(Ship* ship, double topSpeed) {
    shipPlayWarpSound(ship, WarpSound::acceleration);
    return {.speed = std::max<double>(ship->speed, startSpeed), .top = topSpeed};
}

void Leg::pace(const Pilot& pilot, double offCourse, double distance) {
    constexpr double onCourse = 0.15, surgeSeconds = 1.5;
    const double growth = growthRate * std::min(seconds / surgeSeconds, 1.0);
    const double rate = offCourse < onCourse ? growth : -2 * growthRate * offCourse;
    speed = std::clamp(speed * std::exp(rate * pilot.dt), startSpeed, top);
    speed = std::min({speed, distance * brakingRate + endSpeed, distance / pilot.dt});
}

void Leg::show(Ship* ship, double distance) {
    constexpr double brakingSoundSpeed = 200000;
    if (speed >= engineSpeed && !ship->flags2.has(ShipState2::warpFlight))
        shipSetFlags(ship, true, {}, ShipState2::warpFlight);
    if (speed >= flashSpeed && !std::exchange(flashedOut, true))
        warpFlashCreate(ship, shipWarpsTo(ship, ship->location));

    const double allowed = distance * brakingRate;
    if (allowed < std::min(speed, brakingSoundSpeed) && !std::exchange(brakes, true)) {
        shipPlayWarpSound(ship, WarpSound::deceleration);
        peers().netSendWarpSoundCue(ship, 1);
    }
    if (flashedOut && allowed < flashSpeed / 3 && !std::exchange(flashedIn, true))
        warpFlashCreate(ship, true);
}

bool Leg::fly(const ShipStep& step, const DVector& goal) {
    constexpr double there = 5, nearlyThere = 500, freeOfShips = 10000;
    const Pilot pilot(step);
    const DVector toGoal = goal - pilot.position;
    const double distance = vec3dLength(toGoal);
    if (speed < top) seconds += step.dt;
    if (distance < there || (distance < nearlyThere && vec3Dot(toGoal, pilot.forward) <= 0))
        return true;

    const DVector way = wayAroundBodies(pilot, goal);
    pace(pilot, angleBetween(pilot.forward, way), distance);
    Course course = turnToward(pilot, way, speed * step.dt);
    if (distance > freeOfShips) shipWarpCollisionAvoidance(step.ship, goal, course);
    steerAtWarp(step, course);
    show(step.ship, distance);
    return false;
}

// The last leg of a warp, and the turn at its end.
struct Approach {
    Status step(const ShipStep& step, const DVector& goal, const Ship* object);

    Leg leg;
    bool arrived = false;
};

Status Approach::step(const ShipStep& step, const DVector& goal, const Ship* object) {
    constexpr double facing = 0.01;
    if (leg.seconds > longestStage && !std::exchange(arrived, true))
        shipPlaceAt(step.ship, vec3dToFloats(goal));
    arrived = arrived || leg.fly(step, goal);
    if (!arrived) return Status::running;

    const Pilot pilot(step);
    const DVector way = object ? shipVectorTo(step.ship, object) : pilot.forward;
    leg.seconds += step.dt;
    if (angleBetween(pilot.forward, way) < facing || leg.seconds > longestStage)
        return Status::succeeded;
    steerAtWarp(step, turnToward(pilot, way, 0));
    return Status::running;
}

// A ship that it holds, and the fighters in its bays.
void takeAlong(Ship* ship) {
    std::vector<Ref<Ship>> carried{ship->tractoredShip};
    for (const Ref<Ship>& fighter : ship->fighters)
        if (fighter && fighter->flags.has(ShipState::hidden)) carried.push_back(fighter);
    for (const Ref<Ship>& other : carried)
        if (other && shipIsValid(ship)) shipSetLocationAndSend(other.get(), ship->location);
}

// Others may be bound for the same point, or have come there during the run-up.
DVector claimArrival(Ship* ship, const DVector& wanted) {
    const DVector point = FindClearWarpPoint(ship, wanted, 0, 0);
    ship->warpArrival = vec3dToFloats(point);
    return point;
}

// Puts the ship on its way in, and returns the point at which that ends.
DVector enterSystem(const ShipStep& step, DVector point) {
    Ship* const ship = step.ship;
    point = shipTakeScriptedWarpArrival(ship).value_or(point);
    const Ship* body = shipWarpDestinationBody(ship);
    const DVector straightOn = vec3Normalized(shipAxisZ(ship));
    const DVector direction =
        unitOr(step.agent.warpDirection,
               body ? unitOr(shipPosition(body) - point, straightOn) : straightOn);
    shipTeleportTo(ship, nullptr, point - direction * runInLength, direction);
    point = claimArrival(ship, point);
    // The start may lie in a body too.
    const DVector start = FindClearWarpPoint(ship, point, runInLength, 0);
    shipPlaceAt(ship, vec3dToFloats(canFly(ship) ? start : point));
    shipSetFlags(ship, false, {}, ShipState2::aiTickOnly);
    return point;
}

}  // namespace

ProcessPtr RWarpFromAToB(VectorCell destination, ShipCell object) {
    const auto fly = [=, approach = Approach()](const ShipStep& step) mutable {
        if (step.first) {
            destination.set(claimArrival(step.ship, destination.get()));
            approach = {Leg::fromRest(step.ship, inSystemWarpSpeed)};
        }
        if (!canFly(step.ship)) return Status::succeeded;
        return approach.step(step, destination.get(), object.get());
    };
    return shipProcess("RWarpFromAToB", {destination, object}, {}, fly);
}

ProcessPtr RWarpOut() {
    return shipProcess("RWarpOut", {}, {}, [leg = Leg()](const ShipStep& step) mutable {
        Ship* const ship = step.ship;
        if (step.first) {
            warpViewLeaveBridge(ship);
            leg = Leg::fromRest(ship, cruiseSpeed);
        }
        if (canFly(ship) && leg.speed < cruiseSpeed && leg.seconds < longestStage &&
            !leg.fly(step, shipWarpGoal(ship, DVector(ship->warpArrival))))
            return Status::running;
        shipNoteWarpOutAI(ship);
        shipSetFlags(ship, true, ShipState::warpLeaving);
        statBatNoteWarpOut(ship);
        return Status::succeeded;
    });
}

ProcessPtr InterSystemWarpCruise(VectorCell direction) {
    const auto cruise = [=, seconds = 0.0](const ShipStep& step) mutable {
        Ship* const ship = step.ship;
        if (step.first) {
            seconds = 0;
            step.agent.SetWarpDirection(direction.get());
            shipSetFlags(ship, true, {}, ShipState2::aiTickOnly);
            steerAtWarp(step, turnToward(Pilot(step), shipAxisZ(ship), cruiseSpeed * step.dt));
        }
        // Nothing else moves it now, and from its bridge the system has to fall behind.
        shipStorePosition(ship, shipPosition(ship) + shipAxisZ(ship) * (cruiseSpeed * step.dt));
        seconds += step.dt;
        // The streaks on its screen grow with this, and shrink again.
        const double swell = std::sin(std::numbers::pi * std::min(seconds / cruiseSeconds, 1.0));
        ship->speed = float(std::lerp(cruiseSpeed, shownTopSpeed, swell));
        if (ship == shipGetPlayer()) shipUpdateEngineSounds(ship);
        if (seconds < cruiseSeconds) return Status::running;
        if (ship != shipGetPlayer() || warpSequenceActive()) return Status::succeeded;
        warpSequenceBegin();  // an empty view stands while the next system is loaded
        return Status::running;
    };
    return shipProcess("InterSystemWarpCruise", {direction}, {}, cruise);
}

ProcessPtr RWarpIn2(VectorCell destination) {
    const auto fly = [=, approach = Approach()](const ShipStep& step) mutable {
        Ship* const ship = step.ship;
        if (step.first) {
            // A pursuer may have cut the flight short, so the destination is read only now.
            shipSetLocationAndSend(ship, shipLocationAfterWarp(ship));
            if (ship == shipGetPlayer()) warpSequenceEnd();
            takeAlong(ship);
            if (!shipIsValid(ship)) return Status::running;  // the systems' scripts have run
            destination.set(enterSystem(step, destination.get()));
            approach = {{.speed = cruiseSpeed, .top = cruiseSpeed, .flashedOut = true}};
        }
        if (!canFly(ship)) return Status::succeeded;
        return approach.step(step, destination.get(), nullptr);
    };
    return shipProcess("RWarpIn2", {destination}, {}, fly);
}

void shipPlayWarpSound(Ship* ship, WarpSound sound) {
    sfxPlayAt(shipSoundTarget(ship, true), int(sound), ship != shipGetPlayer());
}

void shipDropOutOfWarp(Ship* ship) {
    for (Ship* const stopped : {ship, ship->tractoredShip.get()}) {
        if (!stopped || !stopped->object) continue;
        stopped->object->localVelocity = stopped->object->localAcceleration = {};
        stopped->velocity = stopped->angularVelocity = stopped->currentAngularVelocity = {};
        stopped->speed = 0;
    }
}
