#include "game/ai/fight/potshots.h"

#include "game/ai/combat/cloaking.h"
#include "game/ai/gunnery/firepower.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/limits.h"
#include "game/ai/power/allocation.h"
#include "game/ai/power/usable.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"

#include <algorithm>

namespace {

class Passes {
public:
    Passes(double attackDistance, double runOutDistance, double seconds)
        : attackDistance_(attackDistance), runOutDistance_(runOutDistance), secondsLeft_(seconds) {}

    Steering operator()(const Encounter& now) {
        if (now.first) {
            farPoint_ = pointBehind(now);
            runningOut_ = !shipPotShotWeaponsReady(now.ship);
        }
        const Course course = runningOut_ ? runOut(now) : runIn(now);
        now.considerEmergencyTurn();
        shipAIRequestUncloak(&now.agent);
        secondsLeft_ -= now.dt;
        return {course, upToPresent(side_, course.heading, now.toTarget),
                succeedWhen(runningOut_ && secondsLeft_ < 0)};
    }

private:
    static DVector pointBehind(const Encounter& now) {
        return now.pilot.position - now.toTarget * 100000;
    }

    void turnAround(const Encounter& now) {
        runningOut_ = !runningOut_;
        side_ = shipPotShotSide(now.ship, attackDistance_);
        farPoint_ = pointBehind(now);
    }

    Course runOut(const Encounter& now) {
        const Course course = now.flyAlong(farPoint_ - now.pilot.position);
        if (now.distance >= runOutDistance_) turnAround(now);
        powerAllocate(now.ship, now.target, PowerMode::flyingAway);
        return course;
    }

    Course runIn(const Encounter& now) {
        constexpr double onTarget = 0.9, overrun = 2000;
        const Course course = now.flyAlong(now.toTarget);
        if ((vec3Dot(now.toTarget, course.heading) > onTarget && now.distance <= attackDistance_) ||
            now.distance < attackDistance_ - now.radii - overrun)
            turnAround(now);
        powerAllocate(now.ship, now.target, PowerMode::goingTowardsEnemy);
        return course;
    }

    double attackDistance_, runOutDistance_, secondsLeft_;
    bool runningOut_ = false;
    HullSide side_ = HullSide::none;
    DVector farPoint_;
};

Verdict potShotRule(RShipAI& agent, Ship* target) {
    constexpr double fastestTarget = 500, longestRange = 20000, backingSeconds = 10;
    if (agent.NearestPlanet() ||
        agent.GetCombatEvaluation(target).getLocalVelocity().z > fastestTarget ||
        shipShortestWeaponRange(agent.ship) > longestRange)
        return Verdict::veto;
    return GetOrMakeShipAI(target)->backingTime > backingSeconds ? Verdict::mandate
                                                                 : Verdict::choose;
}

ProcessPtr potShotTree(const PlanKit& kit) {
    constexpr double withinRange = 1000;
    const double attack = shipShortestWeaponRange(kit.ship) + bothRadii(kit) - withinRange;
    const double turnRadius = shipTimeToTurn(kit.ship, shipGetMaxImpulseSpeed(kit.ship));
    const double runOut = attack + randomBetween(1.2, 1.4) * turnRadius;
    const double longest = randomBetween(30, 45);
    const Passes passes(attack, runOut, randomBetween(15, 25));
    kit.flags.set(int(SteerFlag::avoidShips));
    return maneuverTree(
        kit,
        RDisabling(maneuverProcess("HighSpeedPotShotsFromDistanceProcess", kit, passes),
                   helmWithUp(kit), gunsWithoutAmfp(kit), waitSeconds(longest)),
        helmFor(kit, kit.target));
}

}  // namespace

double shipArcFamilyExpectedDamageInRange(const Ship* ship, int arc, int group, double seconds,
                                          double range) {
    if (ship->weaponGroups[size_t(group)].range < range) return 0;
    return shipArcFamilyExpectedDamage(ship, arc, group, seconds);
}

HullSide shipPotShotSide(const Ship* ship, double range) {
    using enum HullSide;
    const auto shield = [ship](HullSide side) {
        return resourceCombinedLevel(side == port        ? ship->ShieldPort
                                     : side == starboard ? ship->ShieldStarboard
                                     : side == top       ? ship->ShieldTop
                                                         : ship->ShieldBottom);
    };
    const auto worth = [&](HullSide side) {
        double damage = 0;
        for (int group = 0; group < weaponGroupCount; ++group)
            damage += shipArcFamilyExpectedDamageInRange(ship, int(side), group,
                                                         expectedDamageSeconds, range);
        return damage * shieldFactor(shield(side));
    };
    const double toStarboard = worth(starboard), toPort = worth(port);
    if (toStarboard != 0 || toPort != 0) return toStarboard >= toPort ? starboard : port;
    return std::ranges::max(std::array{top, bottom, starboard, port}, {}, shield);
}

Plan HighSpeedPotShotsFromDistancePlan(Ship* target) {
    return maneuverPlan("HighSpeedPotShotsFromDistancePlan", target, potShotRule, potShotTree);
}
