#include "game/weapon/aim.h"

#include "game/ai/agent/shipai.h"
#include "game/ai/combat/evaluation.h"
#include "game/ai/core/difficulty.h"
#include "game/ai/core/random.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/debug.h"
#include "game/core/frametime.h"
#include "game/ship/flight/target.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/weapon/arcs.h"
#include "game/weapon/fire.h"
#include "game/weapon/lineoffire.h"
#include "game/weapon/readiness.h"
#include "game/weapon/targetinfo.h"
#include "math/rotation.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace {

constexpr double shortestStep = 0.001, longestStep = 0.07;  // seconds
constexpr int mostSteps = 60000;  // for a weapon whose shots live practically for ever
constexpr double blindError = 0.04, easyError = 0.025;

double frameStep() { return std::max(mainGetFrameTime(), shortestStep); }

// A point that the target carries along, as the shooter expects it to move.
class TargetModel {
public:
    TargetModel(Ship* shooter, Ship* target, double step) : step_(step) {
        CombatEvaluation& seen = GetOrMakeShipAI(shooter)->GetCombatEvaluation(target);
        position_ = seen.getPosition();
        velocity_ = seen.getLocalVelocity();
        acceleration_ = seen.getLocalAcceleration();
        orientation_ = seen.getOrientation();
        turn_ = mat3dFromRotationVector(seen.getAngularVelocity() * step);
        topSpeed_ = std::max(aiShipMaxSpeed(target), 0.0);
    }

    void carry(const DVector& point) {
        offset_ = mat3dTransMulVec(orientation_, point - position_);
    }
    DVector point() const { return position_ + orientation_ * offset_; }

    void coast() { position_ += orientation_ * (velocity_ * step_); }

    void manoeuvre() {
        mat3dMulInPlace(orientation_, turn_);
        velocity_ += acceleration_ * step_;
        for (int axis = 0; axis < 3; ++axis)
            velocity_[axis] = std::clamp(velocity_[axis], -topSpeed_, topSpeed_);
        coast();
    }

private:
    double step_, topSpeed_ = 0;
    DVector position_, velocity_, acceleration_, offset_;
    DMatrix orientation_, turn_;
};

// A shot as a sphere that grows around an origin, which drifts on with the shooter.
struct Flight {
    DVector origin;
    double flown = 0, speed = 0;
};

void flyExactly(Flight& flight, const WeaponGroup& group, double step) {
    const double room = group.topSpeed - flight.speed;
    flight.flown += flight.speed * step;
    if (room <= 0) return;
    const double speedingUp = group.acceleration * step <= room ? step : room / group.acceleration;
    flight.flown += group.acceleration * speedingUp * speedingUp / 2 + room * (step - speedingUp);
    flight.speed += group.acceleration * speedingUp;
}

void flyRoughly(Flight& flight, const WeaponGroup& group, double step) {
    flight.speed = std::min<double>(flight.speed + group.acceleration * step, group.topSpeed);
    flight.flown += flight.speed * step;
}

// The step in which the shot comes nearest to the point, or first reaches it.
struct Meeting {
    int step = -1;  // -1: it never comes nearer than it is now
    double time = 0;
    DVector point;
    Flight flight, flightBefore;
    Flight last;  // of the last step computed

    bool reached() const { return vec3dLength(point - flight.origin) < flight.flown; }
};

enum class Purpose { firing, marker };

Meeting predictMeeting(Ship* ship, const WeaponMount& mount, Ship* target, TargetModel model,
                       double step, Purpose purpose) {
    const WeaponGroup& group = *mount.group;
    const bool beam = weaponMountKind(&mount) == MountKind::beam;
    const double frontSpeed = group.startSpeed != 0 ? group.startSpeed : group.topSpeed;
    const DVector drift = shipOrientation(ship) * DVector(ship->object->localVelocity) * step;
    const bool targetMovesFirst = shipUpdatedBefore(ship, target);
    const auto moveTarget =
        beam || purpose == Purpose::firing ? &TargetModel::manoeuvre : &TargetModel::coast;
    const auto fly = purpose == Purpose::firing ? flyExactly : flyRoughly;

    Flight flight{mountWorldPose(ship, &mount).position, 0, group.startSpeed};
    Meeting best{-1, 0, model.point(), flight, flight, flight};
    double gap = vec3dLength(best.point - flight.origin);
    for (int n = 0; n < mostSteps && (n + 1) * step < group.flightTime / 1000.0; ++n) {
        const double time = (n + 1) * step;
        const Flight before = flight;
        if (n > 0 || targetMovesFirst) (model.*moveTarget)();
        if (n > 0 && beam) flight.flown = time * frontSpeed;
        if (n > 0 && !beam) {
            flight.origin += drift;
            fly(flight, group, step);
        }
        const DVector point = model.point();
        const double left = vec3dLength(point - flight.origin) - flight.flown;
        if (left >= gap) continue;
        gap = left;
        best = {n, time, point, flight, before, flight};
        if (left < 0) break;
    }
    best.last = flight;
    return best;
}

// How near a shot in this direction passes to the target: 1 for a hit, toward 0 for a wide miss.
double interceptScore(const DVector& direction, const DVector& target, const Flight& now,
                      const Flight& before) {
    const DVector from = before.origin + direction * before.flown;
    const DVector to = now.origin + direction * now.flown;
    if (from == to) return 1;
    return 1 / (vec3dLength(vec3Cross(target - from, vec3Normalized(to - from))) + 1);
}

bool shootAt(Ship* ship, Ship* target, const DVector& point, bool checkLineOfFire, ShootFlags flags,
             ShootFlags groups) {
    WeaponMount* mount = shipFindFiringMount(ship, flags & (groups | shootAllArcs), point);
    return shipTryFire(ship, mount, target, point, checkLineOfFire, false);
}

bool shootAtLocal(Ship* ship, Ship* target, const DVector& inTargetFrame, bool checkLineOfFire,
                  ShootFlags flags, ShootFlags groups) {
    return shipIsValid(target) && shootAt(ship, target, shipFrameToWorld(target, inTargetFrame),
                                          checkLineOfFire, flags, groups);
}

bool shootAtSubsystem(Ship* ship, Ship* target, const RTargetInfo& at, ShootFlags flags,
                      ShootFlags groups) {
    const std::optional<DVector> point = at.FindWorldCoords(target);
    return point && shootAt(ship, target, *point, true, flags, groups);
}

}  // namespace

bool shipShootPhasersAt(Ship* ship, Ship* target, const DVector& inTargetFrame,
                        bool checkLineOfFire, ShootFlags flags) {
    return shootAtLocal(ship, target, inTargetFrame, checkLineOfFire, flags, Shoot::primary);
}

bool shipShootPhotonsAt(Ship* ship, Ship* target, const DVector& inTargetFrame,
                        bool checkLineOfFire, ShootFlags flags) {
    return shootAtLocal(ship, target, inTargetFrame, checkLineOfFire, flags, shootTorpedoes);
}

bool shipShootSpecialAt(Ship* ship, Ship* target, const DVector& inTargetFrame,
                        bool checkLineOfFire, ShootFlags flags) {
    return shootAtLocal(ship, target, inTargetFrame, checkLineOfFire, flags, Shoot::special);
}

bool shipShootPhasersAtSubsystem(Ship* ship, Ship* target, const RTargetInfo& at,
                                 ShootFlags flags) {
    return shootAtSubsystem(ship, target, at, flags, Shoot::primary);
}

bool shipShootPhotonsAtSubsystem(Ship* ship, Ship* target, const RTargetInfo& at,
                                 ShootFlags flags) {
    return shootAtSubsystem(ship, target, at, flags, shootTorpedoes);
}

bool shipShootSpecialAtSubsystem(Ship* ship, Ship* target, const RTargetInfo& at,
                                 ShootFlags flags) {
    return shootAtSubsystem(ship, target, at, flags, Shoot::special);
}

WeaponMount* shipFindFiringMount(Ship* ship, ShootFlags flags, const DVector& point) {
    const int group = shootFirstGroup(flags);
    if (group < 0) return nullptr;
    WeaponMount* best = nullptr;
    double least = 0;
    for (WeaponMount& mount : ship->weaponGroups[static_cast<size_t>(group)].mounts) {
        if (!weaponMountMatchesShootFlags(&mount, flags) || !weaponGetReadyTime(mount.system))
            continue;
        const MountPose pose = mountWorldPose(ship, &mount);
        DVector way = point - pose.position;
        const double distance = dvectorNormalize(way);
        if (SafeAcos(vec3Dot(way, pose.axis)) > mount.arc || (best && distance >= least)) continue;
        best = &mount;
        least = distance;
    }
    return best;
}

bool shipTryFire(Ship* ship, WeaponMount* mount, Ship* target, const DVector& point,
                 bool checkLineOfFire, bool refuseBeyondHorizon) {
    if (!mount || !shipIsValid(target)) return false;
    if (!ship->flags.has(ShipState::decloaked) &&
        !ship->flags2.has(ShipState2::canShootWhileCloaked)) {
        GetOrMakeShipAI(ship)->mode.set(AgentMode::fireRefusedCloaked);
        return false;
    }
    const double step = std::min(frameStep(), longestStep);
    const MountPose pose = mountWorldPose(ship, mount);
    const MountKind kind = weaponMountKind(mount);
    const Flight atMuzzle{pose.position};
    Meeting meeting{-1, 0, point, atMuzzle, atMuzzle, atMuzzle};
    if (kind != MountKind::other) {
        TargetModel model(ship, target, step);
        model.carry(point);
        meeting = predictMeeting(ship, *mount, target, model, step, Purpose::firing);
    }
    DVector direction = meeting.point - meeting.flight.origin;
    const double distance = dvectorNormalize(direction);
    if (kind == MountKind::projectile) {
        if (refuseBeyondHorizon && !meeting.reached()) return false;
        direction = computeInterceptDirection(meeting.point, meeting.flight.origin,
                                              meeting.flightBefore.origin, meeting.flight.flown,
                                              meeting.flightBefore.flown)
                        .value_or(direction);
    }
    if (vec3Dot(direction, pose.axis) < mount->arcCos) return false;
    if (checkLineOfFire &&
        shipLineOfFireBlocked({ship, mount, target, step, meeting.time, pose.position, direction}))
        return false;

    shipAddAimError(ship, mount, target, direction);
    const int group = weaponGroupIndex(mount->group);
    const Vector aimed = vec3dToFloats(direction);
    const Vector aimPoint = vec3dToFloats(meeting.last.origin + direction * distance);
    const bool torpedo = shootTorpedoes.hasAny(shootGroup(group));
    shipFireWeapon(ship, mount->index, group, &aimed, torpedo ? nullptr : &aimPoint);
    return true;
}

std::optional<DVector> computeInterceptDirection(const DVector& target, const DVector& origin,
                                                 const DVector& originBefore, double flown,
                                                 double flownBefore) {
    // The direction e has to satisfy r x q + m x e = 0.
    const DVector q = origin - originBefore, r = target - originBefore;
    DVector m = r * (flown - flownBefore) + q * flownBefore;
    const double length = dvectorNormalize(m);
    if (length == 0) return {};
    const double sine = vec3dLength(vec3Cross(r, q)) / length;
    if (sine >= 1) return {};
    if (sine == 0) return m;
    const DVector drift = vec3Normalized(q);
    const DVector axis = vec3Cross(drift, vec3dPerpendicularToward(drift, vec3Normalized(r)));
    const DVector plus = vec3dRotateAboutAxis(m, axis, SafeAsin(sine));
    const DVector minus = vec3dRotateAboutAxis(m, axis, -SafeAsin(sine));
    const Flight now{origin, flown}, before{originBefore, flownBefore};
    return interceptScore(minus, target, now, before) >= interceptScore(plus, target, now, before)
               ? minus
               : plus;
}

void shipAddAimError(Ship* ship, const WeaponMount* mount, Ship* target, DVector& direction) {
    const double level = shipDetectionLevel(ship, target, false);
    double error = mount->group->param11;
    if (level > 1)
        error /= level;
    else
        error += (1 - std::max(level, 0.0)) * blindError;
    Ship* player = shipGetPlayer();
    if (GetAIDifficulty() == 0 && shipIsAIFlown(ship) &&
        !(player && GetOrMakeShipAI(player)->IsFriend(ship)))
        error += easyError;
    for (int axis = 0; axis < 3; ++axis) direction[axis] += error - 2 * error * RandomUniform();
    dvectorNormalize(direction);
}

bool shipUpdatedBefore(const Ship* a, const Ship* b) {
    if (a == shipGetCameraShip()) return false;
    if (b == shipGetCameraShip()) return true;
    bool metA = false;
    for (const Ship& ship : ships()) {
        // A held ship is updated right after its holder, not in its own place.
        if (ship.tractorHolder) continue;
        for (const Ship* each : {&ship, static_cast<const Ship*>(ship.tractoredShip.get())}) {
            if (each == b) return metA;
            metA |= each == a;
        }
    }
    return false;
}

std::optional<double> GetWeaponRange(const Ship* ship, ShootFlags flags) {
    const int index = shootFirstGroup(flags);
    if (index < 0) {
        debugPrint("Error : ShootFlags do not indicate weapon type in routine GetWeaponRange!");
        return {};
    }
    const WeaponGroup& group = ship->weaponGroups[static_cast<size_t>(index)];
    if (shootGroup(index) == Shoot::special && group.flags.has(WeaponFlag::tractor))
        return std::min<double>(group.range, shipDefaults().MaxTractorRange);
    return group.range;
}

AimSolution WhereToAim(Ship* ship, ShootFlags flags) {
    AimSolution aim;
    if (!shipGetTargetRecord(ship)) {
        aim.distance = GetWeaponRange(ship, flags).value_or(0);
        aim.point =
            vec3dToFloats(shipFrameToWorld(ship, DVector(ship->aimDirection) * aim.distance));
    }
    if (!std::has_single_bit((flags & shootAllGroups).word())) {
        debugPrint("Error: WhereToAim given more than one weapon type at a time!");
        return aim;
    }
    const WeaponMount* mount = shipPickAimMount(ship, flags);
    Ship* target = shipTargetShip(ship);
    if (mount) aim.mountIndex = mount->index;
    if (!mount || !target) return aim;
    if (weaponMountKind(mount) == MountKind::other)
        return {true, target->object->position, shipDistance(ship, target), 0, mount->index};
    const double step = frameStep();
    const Meeting meeting = predictMeeting(ship, *mount, target, TargetModel(ship, target, step),
                                           step, Purpose::marker);
    constexpr int noStep = 1000;
    return {true, vec3dToFloats(meeting.point), meeting.last.flown,
            meeting.step < 0 ? noStep : meeting.step, mount->index};
}

bool shipWhereToAim(Ship* ship, ShootFlags flags, Vector& point) {
    const AimSolution aim = WhereToAim(ship, flags);
    point = aim.point;
    return aim.found;
}
