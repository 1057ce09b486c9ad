#include "game/ai/fight/orbitattack.h"

#include "game/ai/core/difficulty.h"
#include "game/ai/fight/maneuver.h"
#include "game/ai/gunnery/bearing.h"
#include "game/ai/gunnery/firepower.h"
#include "game/ai/gunnery/standoff.h"
#include "game/ai/motion/bodies.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/motion/turning.h"
#include "game/ai/process/escape.h"
#include "game/core/debug.h"
#include "game/ship/flight/commands.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "math/rotation.h"
#include "math/turns.h"

#include <algorithm>
#include <numbers>

namespace {

using std::numbers::pi;
using std::numbers::sqrt2;

// The ship in the orbit's cylinder coordinates, with the axis pointing to the ship's side.
class Approach {
public:
    Approach(const Pilot& pilot, const AttackOrbit& orbit, double length)
        : pilot_(pilot), centre_(orbit.centre), radius_(orbit.radius), length_(length) {
        const DVector offset = pilot.position - centre_;
        axis_ = vec3Dot(offset, orbit.axis) < 0 ? -orbit.axis : orbit.axis;
        outward_ = vec3dPerpendicularToward(axis_, vec3Normalized(offset));
        height_ = vec3Dot(offset, axis_);
        across_ = std::max(0.0, vec3Dot(offset, outward_));
    }

    OrbitStep solve() const {
        if (across_ < radius_) return fromInside();
        const bool near = across_ == radius_ || (across_ <= radius_ * sqrt2 && tilt() >= pi / 2);
        return near ? fromNear() : fromFar();
    }

private:
    // Against the orbit's plane, of the turn that touches the orbit; 0 without such a turn.
    double tilt() const {
        if (height_ > radius_) return 0;
        return 2 * std::atan2(2 * height_ * radius_,
                              across_ * across_ + height_ * height_ - radius_ * radius_);
    }

    OrbitStep onArc(const Circle& circle, const DVector& radial, double arc) const {
        return {circle.along(radial, arc),
                circle.axis * (vec3dLength(pilot_.velocity) / circle.radius)};
    }

    OrbitStep onOrbit(const DVector& radial, const DVector& tangent, double arc) const {
        return onArc({centre_, vec3Normalized(vec3Cross(radial, tangent)), radius_}, radial, arc);
    }

    OrbitStep straightAlong(const DVector& direction) const {
        return {{pilot_.position + direction * length_, direction}, {}};
    }

    double alignment(const DVector& direction) const { return vec3Dot(direction, pilot_.forward); }

    // Straight to a loop that stands on the orbit, down that loop, and on along the orbit.
    OrbitStep fromFar() const {
        const double angle = SafeAcos(radius_ / across_);
        const auto touching = [&](double sense) {
            return vec3dRotateAboutAxis(outward_, axis_, sense * angle);
        };
        const auto travel = [&](double sense) { return vec3Cross(axis_, touching(sense)) * sense; };
        const double sense = alignment(travel(1)) >= alignment(travel(-1)) ? 1 : -1;

        const DVector radial = touching(sense);
        const Circle loop(centre_ + (radial + axis_) * radius_, radial * sense, radius_);
        DVector fromLoop = pilot_.position - loop.centre;
        const double toTangent = SafeAcos(radius_ / dvectorNormalize(fromLoop));
        const DVector entry = vec3dRotateAboutAxis(fromLoop, loop.axis, toTangent);
        DVector way = loop.centre + entry * radius_ - pilot_.position;
        const double run = dvectorNormalize(way);
        if (length_ < run) return straightAlong(way);

        // In the orbit's plane the loop has no length, which rounding may make a full turn.
        const double turn = vec3dAngleAround(entry, -axis_, loop.axis);
        const double descent = turn > 2 * pi - 1e-6 ? 0 : turn * radius_;
        if (length_ < run + descent) return onArc(loop, entry, length_ - run);
        return onOrbit(radial, travel(sense), length_ - run - descent);
    }

    // One turn that passes through the ship and touches the orbit.
    OrbitStep fromNear() const {
        const auto turns = OrbitAttackPathSolver(centre_, axis_, radius_, pilot_.position);
        if (!turns) return byQuarterTurn();
        const auto radialOf = [&](const OrbitAttackPaths::Path& path) {
            return vec3Normalized(pilot_.position - path.centre);
        };
        const auto path = std::ranges::max(turns->paths, {}, [&](const auto& each) {
            return alignment(vec3Cross(each.axis, radialOf(each)));
        });

        const Circle turn(path.centre, path.axis, radius_);
        const DVector exit = vec3Normalized(path.touchingPoint - path.centre);
        const double arc = turn.arcBetween(radialOf(path), exit);
        if (length_ < arc) return onArc(turn, radialOf(path), length_);
        return onOrbit(vec3Normalized(path.touchingPoint - centre_), vec3Cross(path.axis, exit),
                       length_ - arc);
    }

    OrbitStep byQuarterTurn() const {
        const auto ways = OrbitAttackPathSolver2(centre_, axis_, radius_, pilot_.position);
        if (!ways) return withoutSolution();
        const auto directionOf = [&](const OrbitAttackPath2& way) {
            return vec3Normalized(way.pointA - pilot_.position);
        };
        const OrbitAttackPath2 way = std::ranges::max(
            *ways, {}, [&](const auto& each) { return alignment(directionOf(each)); });

        const DVector direction = directionOf(way);
        const double run = vec3dLength(way.pointA - pilot_.position) - radius_;
        if (length_ < run) return straightAlong(direction);
        const DVector radial = vec3dPerpendicularToward(direction, pilot_.position - way.pointB);
        return quarterTurnOntoOrbit(way.pointB, radial, direction, way.axis, length_ - run);
    }

    OrbitStep quarterTurnOntoOrbit(const DVector& turnCentre, const DVector& radial,
                                   const DVector& direction, const DVector& orbitRadial,
                                   double arc) const {
        const double quarter = radius_ * pi / 2;
        if (arc > quarter) return onOrbit(orbitRadial, -radial, arc - quarter);
        return onArc({turnCentre, vec3Cross(radial, direction), radius_}, radial, arc);
    }

    OrbitStep withoutSolution() const {
        if (std::hypot(across_ - radius_, height_) <= 1e-6 * radius_) {
            const DVector tangent = vec3Cross(axis_, outward_);
            return onOrbit(outward_, alignment(tangent) >= 0 ? tangent : -tangent, length_);
        }
        debugPrint("ERROR : Shouldn't get here in FastOrbitAttackProcess - oops!\n");
        return {pilot_.hold(), {}};
    }

    // A helix of half the radius out to the cylinder, straight down its side, and a quarter turn.
    OrbitStep fromInside() const {
        double angle = pi;
        DVector sense = axis_;
        DVector exit = vec3Cross(axis_, vec3dPerpendicularToward(axis_, pilot_.forward));
        if (across_ > 0) {
            angle = SafeAcos(across_ / radius_);
            const auto exitFor = [&](const DVector& about) {
                return vec3dRotateAboutAxis(outward_, about, angle);
            };
            if (alignment(vec3Cross(-axis_, exitFor(-axis_))) >=
                alignment(vec3Cross(axis_, exitFor(axis_))))
                sense = -axis_;
            exit = exitFor(sense);
        }

        const DVector level = centre_ + axis_ * height_;
        const double slope = height_ / ((angle + 1) * radius_), stretch = std::hypot(1, slope);
        const double helix = stretch * angle * radius_, run = radius_ * (stretch - 1);
        if (length_ < helix) {
            const Circle turn(level + exit * (radius_ / 2), sense, radius_ / 2);
            const OrbitStep flat =
                onArc(turn, vec3Normalized(pilot_.position - turn.centre), length_ / stretch);
            return {{flat.course.point - axis_ * (slope * length_ / stretch),
                     vec3Normalized(flat.course.heading - axis_ * slope)},
                    flat.spin * (1 / (stretch * stretch))};
        }

        const DVector tangent = vec3Cross(sense, exit);
        const DVector down = vec3Normalized(tangent - axis_ * slope);
        if (length_ <= helix + run) {
            const DVector top = level + exit * radius_ - axis_ * (slope * helix / stretch);
            return {{top + down * (length_ - helix), down}, {}};
        }
        return quarterTurnOntoOrbit(centre_ + (tangent - down) * radius_, exit, down, tangent,
                                    length_ - helix - run);
    }

    const Pilot& pilot_;
    DVector centre_, axis_, outward_;
    double radius_, length_, height_, across_;
};

AttackOrbit orbitAbout(RShipAI& agent, const Ship* target) {
    constexpr double clearance = 2000;
    const Ship* ship = agent.ship;
    const double radius =
        std::max(target->radius + ship->radius + clearance,
                 shipTurnRadiusAtSpeed(ship, shipGetMaxImpulseSpeed(ship)) * sqrt2);
    if (!target->flags2.has(ShipState2::celestialBody)) {
        const Sighting seen = perceive(agent, target);
        return {seen.position, seen.forward(), radius};
    }
    return {
        shipPosition(target), vec3Normalized(shipAxisY(target)),
        std::max(radius, ship->radius + terrainObjectAtmosphereBody(target).radius + clearance)};
}

Steering circleTarget(const Encounter& now) {
    const Course course = fastOrbitAttackSolve(now.agent, now.target);
    shipAICloakIfSafe(now.agent, now.target);
    return {course, shipUpVectorForTurn(now.ship, course.heading),
            failWhen(GetAIDifficulty() > 0 && turningWarDetect(now.ship, now.target))};
}

Verdict orbitRule(RShipAI& agent, Ship* target) {
    constexpr double beforeItsNose = 0.5;
    Ship* ship = agent.ship;
    if (spaceRule(agent) == Verdict::veto ||
        !powerSuffices(ship, target, resourceGetPowerHigh(ship->impulse)))
        return Verdict::veto;
    if (GetAIDifficulty() > 0 &&
        vec3Dot(shipAxisZ(target), shipVectorTo(target, ship)) > beforeItsNose)
        return Verdict::veto;
    return chooseIf(shipHasSideArcWeapon(ship));
}

}  // namespace

OrbitStep orbitApproach(const Pilot& pilot, const AttackOrbit& orbit, double length) {
    return Approach(pilot, orbit, length).solve();
}

Course fastOrbitAttackSolve(RShipAI& agent, Ship* target) {
    Ship* ship = agent.ship;
    const Pilot pilot(ship, motionFrameTime());
    const AttackOrbit orbit = orbitAbout(agent, target);
    const auto [way, spin] =
        orbitApproach(pilot, orbit, shipExpectedSpeed(ship, target) * pilot.dt);
    const DVector heading = spin == DVector()
                                ? pilot.reach(way.heading)
                                : shipReachableHeadingWithSpin(ship, way.heading, spin, pilot.dt);
    return {way.point, heading};
}

Plan FastOrbitAttackPlan(Ship* target) {
    return maneuverPlan("FastOrbitAttackPlan", target, orbitRule, [](const PlanKit& kit) {
        const double seconds = randomBetween(5, 10);
        return maneuverTree(
            kit,
            RDisabling(maneuverProcess("FastOrbitAttackProcess", kit, circleTarget), kit.flyU(),
                       gunsWithoutAmfp(kit), kit.power(PowerMode::goingTowardsEnemy),
                       waitSeconds(seconds)),
            helmFor(kit, kit.target));
    });
}

Broadside shipPreferredBroadside(const Ship* ship) {
    const auto strength = [ship](HullSide side, const Resource* shield) {
        return shipExpectedWeaponDamage(ship, int(side)) *
               shieldFactor(resourceGetChargedOutput(shield));
    };
    return strength(HullSide::starboard, ship->ShieldStarboard) >=
                   strength(HullSide::port, ship->ShieldPort)
               ? Broadside::starboard
               : Broadside::port;
}

void shipPlaceFacing(Ship* ship, const DVector& position, const DVector& direction) {
    DMatrix orientation = shipOrientation(ship);
    mat3dTurnAxis2Toward(orientation, unitOr(direction, orientation.column(2)));
    shipStorePosition(ship, position);
    ship->velocity = ship->angularVelocity = ship->currentAngularVelocity = {};
    ship->object->orientation = mat3dToFloat(orientation);
}
