#include "game/ai/fight/cloakattack.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/fight/fightplan.h"
#include "game/ai/fight/maneuver.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/turning.h"
#include "game/ai/power/usable.h"
#include "game/ai/process/escape.h"
#include "game/ai/process/pursuit.h"
#include "game/core/debug.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/readiness.h"
#include "math/rotation.h"

#include <algorithm>
#include <numbers>

namespace {

bool carriesGdds(const Ship* ship) { return ship->weaponGroups.back().flags.has(WeaponFlag::gdds); }

bool mayRam(const Ship* ship) {
    return carriesGdds(ship) &&
           (shipSpecialReadyTime(ship, Shoot::fore) == 0 || gddsGetLevel(ship) > 0);
}

// The way in, unless it has to keep from ramming the target.
Course unlessDodging(const Encounter& now, const Course& wayIn) {
    if (mayRam(now.ship)) return wayIn;
    return shipDodgeUnlessHeavier(now.ship, now.target, now.toTarget).value_or(wayIn);
}

void uncloakInTime(const Encounter& now) {
    constexpr double secondsToShoot = 2;
    if (shipTimeToTurn(now.ship, std::numbers::pi / 2) + now.ship->DecloakTime + secondsToShoot >
        shipTimeToContact(now.ship, now.target))
        shipAIRequestUncloak(&now.agent);
}

// A web is for holding, and no part of a volley.
bool mayFireDevice(const Ship* ship) {
    return !ship->weaponGroups.back().flags.has(WeaponFlag::cage) &&
           shipSpecialReadyTime(ship, Shoot::fore) == 0;
}

// The ship is visible, and neither these groups nor its special weapon can fire ahead.
bool volleyIsOut(const Ship* ship, std::initializer_list<Shoot> groups) {
    // Nor can they just after decloaking, until their power is back.
    constexpr double secondsToPowerUp = 1;
    if (ship->cloak && ship->uncloakedTime < ship->DecloakTime + secondsToPowerUp) return false;
    return !ship->flags.hasAny(shipCloakStates) && !mayFireDevice(ship) &&
           std::ranges::all_of(groups, [ship](Shoot group) {
               return shipWeaponReadyTime(ship, {group, Shoot::fore}) > 0;
           });
}

class SideAttack {
public:
    Steering operator()(const Encounter& now) {
        const Steering steering = runningIn_ ? runIn(now) : approach(now);
        if (steering.status == Status::running) now.considerEmergencyTurn();
        return steering;
    }

private:
    // Onto a turn that passes through the side point with the nose on the target.
    Steering approach(const Encounter& now) {
        shipAICloakIfSafe(now.agent, now.target);
        const DVector position = now.pilot.position;
        const SidePoint side = cloakSidePoint(now.ship, now.speed, now.target, now.seen);
        const DVector across = vec3dPerpendicularToward(side.direction, position - side.point);
        const double radius = shipTimeToTurn(now.ship, shipGetMaxImpulseSpeed(now.ship));
        const Circle turn(side.point + across * radius, vec3Cross(across, side.direction), radius);
        const CircleEntry entry(turn, unitOr(position - turn.centre, across),
                                vec3dLength(position - turn.centre));

        const double pastJoint = now.speed * now.dt - entry.length;
        const Course way = entry.at(pastJoint);
        Course course = now.flyAlong(way.heading);
        if (pastJoint > 0 || entry.fromInside) {
            const double rate = now.speed / (pastJoint > 0 ? turn.radius : turn.radius / 2);
            course = {way.point, turnDirectionTowardWithSpin(
                                     now.pilot.forward, way.heading, shipMaxTurnRate(now.ship),
                                     shipMaxTurnAcceleration(now.ship), turn.axis * rate, now.dt)};
        }

        // The side point moves with the target, so it may also pass the ship between two steps.
        const auto isBeyond = [&](const DVector& point) {
            return vec3Dot(point - side.point, side.direction) > 0;
        };
        const bool wasBeyond = std::exchange(beyond_, isBeyond(position));
        runningIn_ = beyond_ ? !isBeyond(course.point) : wasBeyond;
        return {course, shipUpVectorForTurn(now.ship, way.heading)};
    }

    static Steering runIn(const Encounter& now) {
        uncloakInTime(now);
        const DVector sightRate = shipLineOfSightRateTo(now.agent, now.target);
        const Course wayIn{now.pilot.position + now.toTarget * (now.speed * now.dt),
                           shipReachableHeadingWithSpin(now.ship, now.toTarget, sightRate, now.dt)};
        return {
            unlessDodging(now, wayIn), shipUpVectorForTurn(now.ship, now.toTarget),
            succeedWhen(volleyIsOut(now.ship, {Shoot::secondary, Shoot::heavy, Shoot::heavy2}))};
    }

    bool runningIn_ = false, beyond_ = false;
};

bool cloakIsIdle(const Resource* cloak) {
    return !cloak || (!cloak->has(ResourceFlag::switchedOn) &&
                      !cloak->flags2.hasAny({ResourceFlag2::engaged, ResourceFlag2::engageWanted}));
}

Steering frontalAttack(const Encounter& now) {
    if (now.first) shipAIRequestCloak(&now.agent);
    uncloakInTime(now);
    const Course wayIn{now.pilot.position + now.toTarget * now.speed,
                       now.pilot.reach(now.toTarget)};
    if (cloakIsIdle(now.ship->cloak) && volleyIsOut(now.ship, {Shoot::secondary, Shoot::heavy}))
        now.agent.SendPlannerMessage(PM_SET_PLAN, 0, FightPlan(now.target));
    return {unlessDodging(now, wayIn), shipUpVectorForTurn(now.ship, now.toTarget)};
}

// At where the target will be.
Steering ram(const Encounter& now) {
    constexpr double longestLead = 4;
    const double lead = std::min(longestLead, now.distance / std::max(now.speed, 1.0));
    const DVector way =
        unitOr(now.seen.position + now.seen.velocity * lead - now.pilot.position, now.toTarget);
    shipAIRequestUncloak(&now.agent);
    now.considerEmergencyTurn();
    return {unlessDodging(now, now.flyAlong(way)), shipUpVectorForTurn(now.ship, way)};
}

ProcessPtr armament(const PlanKit& kit) {
    constexpr double amfpGap = 2000;
    if (!carriesGdds(kit.ship))
        return RDisabling(kit.guns(amfpGap), kit.power(PowerMode::goingTowardsEnemy));
    kit.shoot.set(int((shootAllArcs | Shoot::special).word()));
    return RDisabling(RConditional(ShootGDDSWhenCloseToTargetShip(kit.target),
                                   RDisabling(FailWhenGDDSOffOrAfterCollision(),
                                              RShootAtEnemies(kit.target, kit.shoot))),
                      kit.power(PowerMode::usingGdds));
}

// A negative time is never over.
ProcessPtr attackTree(const PlanKit& kit, ProcessPtr maneuver, double seconds) {
    return maneuverTree(
        kit, RDisabling(std::move(maneuver), helmWithUp(kit), armament(kit), waitSeconds(seconds)),
        RDisabling(helmFor(kit, kit.target), kit.power(PowerMode::goingTowardsEnemy)));
}

Verdict sideAttackRule(RShipAI& agent, Ship* target) {
    constexpr double clearance = 2000;
    Ship* ship = agent.ship;
    if (!resourceBelowLimit(ship->cloak) || spaceRule(agent) == Verdict::veto ||
        !powerSuffices(ship, target,
                       resourceGetPowerLow(ship->cloak) + resourceGetPowerHigh(ship->impulse)))
        return Verdict::veto;
    const Sighting truth{shipPosition(target), {}, shipOrientation(target), target->radius};
    const SidePoint side = cloakSidePoint(ship, aiShipMaxSpeed(ship), target, truth);
    return chooseIf(DistanceFromPointToSegment(truth.position, side.point, shipPosition(ship)) >=
                        ship->radius + target->radius + clearance &&
                    !shipForeHeavyVolleyTest(ship));
}

Verdict ramRule(RShipAI& agent, Ship* target) {
    constexpr double farthest = 12000;
    const bool possible = mayRam(agent.ship) && agent.CanSee(target) &&
                          shipGapDistance(agent.ship, target) <= farthest;
    return possible ? spaceRule(agent) : Verdict::veto;
}

}  // namespace

SidePoint cloakSidePoint(const Ship* ship, double speed, const Ship* target, const Sighting& seen) {
    constexpr double rolling = 0.0001, runIn = 5000;
    const DVector toUs = vec3Normalized(shipPosition(ship) - seen.position);
    const DVector up = vec3Normalized(seen.orientation.column(1));
    const DVector direction = std::abs(target->currentAngularVelocity.z) > rolling
                                  ? vec3dPerpendicularToward(seen.forward(), toUs)
                              : vec3Dot(toUs, up) > 0 ? up
                                                      : -up;
    const double distance = ship->radius + target->radius + ship->DecloakTime * speed + runIn;
    return {seen.position + direction * distance, direction, distance};
}

Plan CloakFlyToSideDecloakUnloadHeaviesPlan(Ship* target) {
    const auto build = [](const PlanKit& kit) {
        debugPrint("Running CloakFlyToSideDecloakUnloadHeaviesPlan for %s against %s\n",
                   kit.agent.GetName(), kit.target.get()->name.c_str());
        return attackTree(
            kit, maneuverProcess("CloakFlyToSideDecloakUnloadHeaviesProcess", kit, SideAttack()),
            randomBetween(20, 30));
    };
    return maneuverPlan("CloakFlyToSideDecloakUnloadHeaviesPlan", target, sideAttackRule, build);
}

Plan CloakFlyToShipDecloakUnloadWeaponsPlan(Ship* target) {
    const auto build = [](const PlanKit& kit) {
        debugPrint("Running CloakFlyToShipDecloakUnloadWeaponsPlan for %s against %s\n",
                   kit.agent.GetName(), kit.target.get()->name.c_str());
        ProcessPtr maneuver =
            maneuverProcess("CloakFlyToShipDecloakUnloadWeaponsProcess", kit, frontalAttack);
        return RDisabling(MonitorCloaking(), attackTree(kit, std::move(maneuver), -1));
    };
    return maneuverPlan("CloakFlyToShipDecloakUnloadWeaponsPlan", target, anywhere, build);
}

Plan GDDSRamAttackPlan(Ship* target) {
    return maneuverPlan("GDDSRamAttackPlan", target, ramRule, [](const PlanKit& kit) {
        constexpr double longest = 20;
        return RDisabling(
            MonitorCloaking(),
            attackTree(kit, maneuverProcess("GDDSRamAttackProcess", kit, ram), longest));
    });
}
