#include "game/ai/process/hide.h"

#include "game/ai/motion/nearestplanet.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/ship.h"
#include "math/interpolate.h"
#include "math/profiles.h"
#include "math/rotation.h"

namespace {

// All of the way lies in the plane of the ship, the enemy and the planet. At its longest it leads
// around the enemy, along the tangent that the two circles share, and around the planet.
class HidingWay {
public:
    HidingWay(const Pilot& pilot, const Sighting& enemy, const DVector& planet, double planetRadius)
        : pilot_(pilot),
          enemy_(enemy),
          radial_(unitOr(pilot.position - planet, -pilot.forward)),
          lee_(unitOr(planet - enemy.position, radial_)),
          side_(vec3dPerpendicularToward(lee_, radial_)),
          ring_(planet, vec3Cross(side_, lee_), 2 * (pilot.radius + planetRadius)),
          berth_(enemy.position, ring_.axis, 2 * pilot.radius + 1.5 * planetRadius),
          separation_(vec3dLength(planet - enemy.position)),
          height_(vec3dLength(pilot.position - planet)) {
        const double slope = SafeAsin((ring_.radius - berth_.radius) / std::max(separation_, 1e-6));
        tangent_ = lee_ * std::cos(slope) + side_ * std::sin(slope);
        tangentRadial_ = side_ * std::cos(slope) - lee_ * std::sin(slope);
        tangentLength_ = separation_ * std::cos(slope);
    }

    DVector hidingPoint() const { return ring_.centre + lee_ * ring_.radius; }

    Course step() const {
        const double endSpeed = arrivalSpeed(), behind = vec3Dot(radial_, lee_);
        if (behind * height_ >= ring_.radius) return straightIn(endSpeed);
        if (height_ <= behind * ring_.radius) return fromTheLee(endSpeed);
        if (height_ <= ring_.radius || isClearOfEnemy()) return aroundPlanet(endSpeed);
        return aroundEnemy();
    }

private:
    // It keeps circling with an enemy that comes around the planet after it.
    double arrivalSpeed() const {
        const auto nearness = [&](double distance) {
            return InterpolateClamped(1.5 * ring_.radius, 1, 3 * ring_.radius, 0, distance);
        };
        const auto share = [](double x) { return std::clamp(x, 0.0, 1.0); };
        const DVector enemyWay = vec3Normalized(enemy_.velocity);
        const DVector enemyTurn = vec3Cross(enemyWay, -lee_);
        const DVector ownTurn = vec3Cross(vec3Normalized(pilot_.velocity), radial_);
        const DVector fromEnemy = vec3Normalized(pilot_.position - enemy_.position);
        return vec3dLength(enemy_.velocity) * nearness(separation_) * nearness(height_) *
               share(2 * vec3dLength(enemyTurn)) * share(2 * vec3dLength(ownTurn)) *
               share(2 * vec3Dot(ownTurn, enemyTurn)) * share(4 * vec3Dot(fromEnemy, enemyWay));
    }

    bool isClearOfEnemy() const {
        const DVector fromEnemy = pilot_.position - enemy_.position;
        const double outward = vec3Dot(fromEnemy, tangentRadial_);
        return separation_ <= std::abs(ring_.radius - berth_.radius) ||
               vec3Dot(fromEnemy, tangent_) >= 0 || outward >= berth_.radius ||
               vec3dLengthSquared(fromEnemy) <= outward * berth_.radius;
    }

    Course straightIn(double endSpeed) const {
        return pilot_.straightTo(hidingPoint(), pilot_.topSpeed, endSpeed);
    }

    Course fromTheLee(double endSpeed) const {
        const std::optional<GoalArc> arc = arcToGoal(ring_.centre, hidingPoint(), pilot_.position);
        if (!arc) return straightIn(endSpeed);
        const double speed = pilot_.turnSpeed(arc->circle.radius);
        return arc->circle.along(arc->goalRadial,
                                 endSpeed >= speed ? endSpeed * pilot_.dt - arc->length
                                                   : pilot_.profile(arc->length, speed, endSpeed));
    }

    Course aroundPlanet(double endSpeed) const {
        const CircleEntry entry(ring_, radial_, height_);
        const double arc = ring_.arcBetween(entry.joint, lee_), whole = entry.length + arc;
        const double speed = pilot_.turnSpeed(ring_.radius);
        if (endSpeed >= speed)
            return entry.at(entry.fromInside
                                ? endSpeed * pilot_.dt - entry.length
                                : arc + pilot_.profile(whole, pilot_.topSpeed, endSpeed));
        if (entry.fromInside)
            return entry.at(PositionTimeDtFromNowForStepUpThenDown(
                -entry.length, pilot_.dt, arc, pilot_.turnSpeed(ring_.radius / 2), speed, endSpeed,
                pilot_.braking, pilot_.thrust));
        return entry.at(arc + PositionTimeDtFromNowForStepDown2x(-whole, pilot_.dt, -arc, endSpeed,
                                                                 speed, pilot_.topSpeed,
                                                                 pilot_.braking));
    }

    Course aroundEnemy() const {
        DVector radial = pilot_.position - enemy_.position;
        const double distance = dvectorNormalize(radial);
        const CircleEntry entry(berth_, radial, distance);
        const double arc = berth_.arcBetween(entry.joint, tangentRadial_);
        const double speed = pilot_.turnSpeed(berth_.radius);
        const double s =
            entry.fromInside
                ? PositionTimeDtFromNowForStepUp2x(-entry.length, pilot_.dt, arc,
                                                   pilot_.turnSpeed(berth_.radius / 2), speed,
                                                   pilot_.topSpeed, pilot_.thrust)
                : PositionTimeDtFromNowForStepDownThenUp(-entry.length, pilot_.dt, arc, speed,
                                                         pilot_.topSpeed, pilot_.braking,
                                                         pilot_.thrust);
        if (s < arc) return entry.at(s);
        if (s < arc + tangentLength_)
            return {berth_.centre + tangentRadial_ * berth_.radius + tangent_ * (s - arc),
                    tangent_};
        return ring_.along(tangentRadial_, s - arc - tangentLength_);
    }

    const Pilot& pilot_;
    const Sighting& enemy_;
    DVector radial_, lee_;        // from the planet toward the ship, and away from the enemy
    DVector side_;                // across the lee, where the ship is
    Circle ring_, berth_;         // about the planet and about the enemy
    double separation_, height_;  // of the enemy and of the ship from the planet's centre
    DVector tangent_, tangentRadial_;
    double tangentLength_ = 0;
};

}  // namespace

Course hideSolution(const Pilot& pilot, const Sighting& enemy, const DVector& planet,
                    double planetRadius) {
    const HidingWay way(pilot, enemy, planet, planetRadius);
    Course course = way.step();
    // Once it has all but arrived, it doesn't turn after every little correction.
    const double unrest = std::max(vec3dLength(course.point - pilot.position) / 5,
                                   vec3dLength(course.point - way.hidingPoint()) / 200);
    course.heading = vec3dTurnTowardLimited(pilot.forward, course.heading, 2 * (unrest - 0.5));
    return course;
}

ProcessPtr RHideFromShipBehindPlanet(ShipCell enemy, ShipCell planet, VectorCell point,
                                     VectorCell heading) {
    const auto hide = [=, out = CourseCells{point, heading}](const ShipStep& step) {
        Ship* const body = planet.get();
        if (step.first) step.agent.SetPlanet(body);
        if (!enemy.get() || !body) return out.hold(step.ship);
        return out.set(hideSolution(Pilot(step), perceive(step.agent, enemy.get()),
                                    shipPosition(body), body->radius));
    };
    return shipProcess("RHideFromShipBehindPlanet", {enemy, planet}, {point, heading}, hide,
                       [](RShipAI& agent) { agent.SetPlanet(nullptr); });
}

ProcessPtr RFindClosestNearbyPlanet(NumberCell maxDistance, ShipCell planet) {
    return shipProcess(
        "RFindClosestNearbyPlanet", {maxDistance}, {planet}, [=](const ShipStep& step) {
            Ship* const body = shipFindClosestNearbyPlanet(step.ship, maxDistance.get()).body;
            planet.set(body);
            return succeedElseFail(body != nullptr);
        });
}
