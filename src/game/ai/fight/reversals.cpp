#include "game/ai/fight/reversals.h"

#include "game/ai/combat/threats.h"
#include "game/ai/core/difficulty.h"
#include "game/ai/fight/maneuver.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/emergency.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/motionorders.h"
#include "game/ai/process/dodge.h"
#include "game/ai/process/escape.h"
#include "game/ai/process/pursuit.h"
#include "game/core/debug.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "math/rotation.h"
#include "math/turns.h"

#include <algorithm>
#include <numbers>

namespace {

using std::numbers::pi;

// --- When

// A target that flies the same way as the ship, behind it, and is there within seconds.
struct Tail {
    double distance, gap, speed;
};

std::optional<Tail> findTail(RShipAI& agent, const Ship* target, double leastSpeedShare,
                             double cone) {
    constexpr double farthest = 10000, latest = 8;
    const Ship* ship = agent.ship;
    if (ship->flags2.has(ShipState2::carriedFighter)) return {};
    const Sighting seen = perceive(agent, target);
    const double speed = agent.GetCombatEvaluation(target).getLocalVelocity().z;
    const double leastSpeed = leastSpeedShare * aiShipMaxSpeed(ship);
    if (shipVelocityInShipFrame(ship).z < leastSpeed || speed < leastSpeed || speed <= 0) return {};

    const DVector forward = shipAxisZ(ship);
    DVector line = shipPosition(ship) - seen.position;
    const double distance = dvectorNormalize(line), gap = distance - ship->radius - target->radius;
    if (std::min(vec3Dot(seen.forward(), forward), vec3Dot(line, forward)) < std::cos(cone) ||
        gap > farthest || distance / speed > latest)
        return {};
    return Tail{distance, gap, speed};
}

Verdict sideReverseRule(RShipAI& agent, Ship* target) {
    constexpr double leastGap = 100, overshoot = 1.1;
    const std::optional<Tail> tail = findTail(agent, target, 0.25, 0.33 * pi);
    if (!tail || tail->gap < leastGap) return Verdict::veto;
    const double time = tail->distance / tail->speed;
    return chooseIf(tail->distance + 0.25 * target->MaxAcceleration.z * time * time >=
                    overshoot * tail->distance);
}

Verdict straightReverseRule(RShipAI& agent, Ship* target) {
    return chooseIf(GetAIDifficulty() > 0 && findTail(agent, target, 0.0625, pi / 3) &&
                    shipMass(target) < 1.5 * shipMass(agent.ship));
}

Verdict stopRule(RShipAI& agent, Ship* target) {
    constexpr double usualSpeed = 1400;
    // Beyond each share of the weapons' range, the target has to close at that share of top speed.
    constexpr std::pair<double, double> charges[] = {{0.8, 0.7}, {0.6, 0.5}, {0.4, 0.3}};
    const Ship* ship = agent.ship;
    const auto [toUs, distance] = shipVectorAndDistanceTo(target, ship);
    const DVector velocity = shipWorldVelocity(target);
    const double range = shipMaxWeaponRange(ship), topSpeed = aiShipMaxSpeed(ship);
    const double closing = vec3Dot(toUs, velocity) / (topSpeed > 0 ? topSpeed : usualSpeed);
    if (ship->flags2.has(ShipState2::carriedFighter) || distance > range) return Verdict::veto;
    for (const auto& [share, least] : charges)
        if (distance > share * range && closing < least) return Verdict::veto;

    const double rate = shipTurnRateIgnoringEmergencyTurns(ship);
    const double quarterTurn = rate > 0 ? std::max(pi / (2 * rate), 1.0) : 1;
    const SphereContact pass = RaySphereContact(shipPosition(ship), {}, ship->radius,
                                                shipPosition(target), velocity, target->radius);
    return chooseIf(pass.miss >= 2 * ship->radius || pass.time >= quarterTurn);
}

// --- How

class Reversal {
protected:
    enum Stage { leading, backing, pursuing };

    void begin() {
        stage_ = leading;
        for (double& seconds : secondsLeft_) seconds = randomBetween(10, 14);
    }

    bool timeIsUp(Stage stage, double dt) { return (secondsLeft_[stage] -= dt) <= 0; }

    // True from the frame in which the engines are thrown into reverse.
    static bool reverseWhen(const Encounter& now, bool ready) {
        if (now.agent.mode.has(AgentMode::emergencyReverse)) return true;
        if (ready) shipEmergencyReverse(now.ship);
        return ready;
    }

    Steering pursue(const Encounter& now) {
        constexpr double standoff = 2000;
        return {shipPursuitSolution(now.agent, now.target, now.seen.position, standoff, now.speed),
                shipUpVectorForTurn(now.ship, now.toTarget),
                succeedWhen(timeIsUp(pursuing, now.dt) &&
                            !shipFavourableAttackTest(&now.agent, now.target))};
    }

    Stage stage_ = leading;

private:
    std::array<double, 3> secondsLeft_{};
};

// Pulls out to the side, backs until the target has passed, and turns on it.
class EmergencyReverseManeuver1 : Reversal {
public:
    explicit EmergencyReverseManeuver1(double breakAngle) : breakAngle_(breakAngle) {}

    Steering operator()(const Encounter& now) {
        if (now.first) {
            begin();
            side_ = mat3dTransMulVec(now.seen.orientation,
                                     vec3dPerpendicularToward(now.seen.forward(), -now.toTarget));
        }
        Steering steering;
        const Stage before = stage_;
        if (before == leading) steering = pullOut(now);
        if (before == backing) steering = backOff(now);
        if (stage_ == pursuing) steering = pursue(now);
        shipAICloakIfSafe(now.agent, now.target);
        return steering;
    }

private:
    Steering unlessDodging(const Encounter& now, const Course& course, const DVector& direction,
                           Stage stage) {
        return {shipPointAlongDirection(now.ship, now.target, direction).value_or(course),
                shipUpVectorForTurn(now.ship, direction), succeedWhen(timeIsUp(stage, now.dt))};
    }

    Steering pullOut(const Encounter& now) {
        const DVector beside = now.seen.position + now.seen.orientation * side_ * (2 * now.radii);
        const DVector direction = vec3Normalized(beside - now.pilot.position);
        if (reverseWhen(now,
                        vec3Dot(now.seen.forward(), now.pilot.forward) <= std::cos(breakAngle_)))
            stage_ = backing;
        return unlessDodging(now, now.flyAlong(direction), direction, leading);
    }

    Steering backOff(const Encounter& now) {
        constexpr double leastLead = 1000, clearance = 2000;
        const DVector ahead = now.seen.forward(), position = now.pilot.position;
        const double lead = vec3Dot(position - now.seen.position, ahead);
        const DVector beside =
            OffsetTowardPerpendicular(now.seen.position + ahead * std::max(leastLead - lead, 0.0),
                                      ahead, now.radii + clearance, position);
        const DVector direction = vec3Normalized(position - beside);
        const DVector heading = now.pilot.reach(direction);
        if (lead < 0) stage_ = pursuing;
        return unlessDodging(now, {position - heading * (0.25 * now.speed), heading}, direction,
                             backing);
    }

    double breakAngle_;
    DVector side_;  // in the target's frame
};

// Lines the target up on its tail and reverses straight at it.
class EmergencyReverseManeuver2 : Reversal {
public:
    Steering operator()(const Encounter& now) {
        if (now.first) begin();
        debugPrint("Stage %d of EmergencyReverseManeuver2 for %s vs %s\n", int(stage_),
                   now.agent.GetName(), now.target->name.c_str());
        if (stage_ == pursuing) return pursue(now);

        const DVector away = -now.toTarget, ahead = now.seen.forward();
        Steering steering{now.flyAlong(away), shipUpVectorForTurn(now.ship, away)};
        if (stage_ == leading) {
            const double aligned =
                std::min(vec3Dot(ahead, now.pilot.forward), vec3Dot(ahead, away));
            if (reverseWhen(now, aligned > std::cos(pi / 6))) stage_ = backing;
            steering.status = succeedWhen(timeIsUp(leading, now.dt));
            return steering;
        }
        steering.course.point =
            now.pilot.position +
            steering.course.heading * (shipVelocityInShipFrame(now.ship).z * now.dt);
        if (shipIsBrokenDown(now.ship))
            stage_ = pursuing;
        else
            steering.status = succeedWhen(timeIsUp(backing, now.dt));
        return steering;
    }
};

ProcessPtr EmergencyStopProcess() {
    return shipProcess("EmergencyStopProcess", {}, {}, [](const ShipStep& step) {
        shipSetEmergencyStop(step.ship, 0.01);
        return Status::succeeded;
    });
}

// Succeeds once the target is within the angle of the nose, or the time is over.
ProcessPtr EmergencyTurnProcess(ShipCell target, double seconds, double angle) {
    const auto turn = [=, elapsed = 0.0](const ShipStep& step) mutable {
        elapsed += step.dt;
        if (!target.get() || elapsed > seconds ||
            vec3Dot(shipAxisZ(step.ship), shipVectorTo(step.ship, target.get())) > std::cos(angle))
            return Status::succeeded;
        if (step.ship->emergencyTurnTime <= 0) shipStartEmergencyTurn(step.ship);
        return Status::running;
    };
    return shipProcess("EmergencyTurnProcess", {target}, {}, turn);
}

// For some seconds close to the target, shooting.
ProcessPtr stickAndShoot(const PlanKit& kit, double extraGap, ProcessPtr guns) {
    const double seconds = randomBetween(5, 10);
    const NumberCell standoff(randomBetween(0, 500) + 1.5 * kit.ship->radius + extraGap);
    return RDisabling(RStickToTargetShip(kit.target, standoff, kit.point, kit.heading), kit.fly(),
                      std::move(guns), kit.power(PowerMode::flyingAway), waitSeconds(seconds));
}

ProcessPtr reverseTree(const PlanKit& kit, ProcessPtr reversal) {
    constexpr double amfpGap = 100;
    return maneuverTree(
        kit,
        RConditional(RDisabling(std::move(reversal), kit.flyU(), gunsWithoutAmfp(kit),
                                kit.power(PowerMode::flyingAway)),
                     stickAndShoot(kit, 0, kit.guns(amfpGap))),
        helmFor(kit, kit.target));
}

}  // namespace

Plan EmergencyReverseManeuverPlan1(Ship* target) {
    const auto build = [](const PlanKit& kit) {
        debugPrint("Running EmergencyReverseManeuverPlan1 on %s\n", kit.agent.GetName());
        const EmergencyReverseManeuver1 reversal(randomBetween(pi / 8, pi / 4));
        return reverseTree(kit, maneuverProcess("EmergencyReverseManeuver1", kit, reversal));
    };
    return maneuverPlan("EmergencyReverseManeuverPlan1", target, sideReverseRule, build);
}

Plan EmergencyReverseManeuverPlan2(Ship* target) {
    const auto build = [](const PlanKit& kit) {
        debugPrint("Running EmergencyReverseManeuverPlan2 on %s\n", kit.agent.GetName());
        return reverseTree(
            kit, maneuverProcess("EmergencyReverseManeuver2", kit, EmergencyReverseManeuver2()));
    };
    return maneuverPlan("EmergencyReverseManeuverPlan2", target, straightReverseRule, build);
}

Plan EmergencyStopManeuverPlan1(Ship* target) {
    return maneuverPlan("EmergencyStopManeuverPlan1", target, stopRule, [](const PlanKit& kit) {
        constexpr double turnSeconds = 3;
        debugPrint("Running EmergencyStopManeuverPlan1 on %s\n", kit.agent.GetName());
        return maneuverTree(
            kit,
            RSequential(EmergencyStopProcess(),
                        RDisabling(EmergencyTurnProcess(kit.target, turnSeconds, pi / 2),
                                   stickAndShoot(kit, bothRadii(kit), gunsWithoutAmfp(kit)))),
            helmFor(kit, kit.target));
    });
}
