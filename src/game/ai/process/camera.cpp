#include "game/ai/process/camera.h"

#include "game/ai/motion/limits.h"
#include "game/ai/motion/turning.h"
#include "game/ship/ship.h"
#include "math/interpolate.h"
#include "math/profiles.h"
#include "math/rotation.h"

namespace {

Course lookAt(const Pilot& camera, const DVector& point, const Sighting& subject) {
    return {point, unitOr(subject.position - point, camera.forward)};
}

// The external camera has neither a drive nor turn rates: it flies any curve at its MaxVelocity.
double topSpeed(const Pilot& camera) {
    return camera.ship->impulse ? camera.topSpeed : camera.ship->MaxVelocity;
}

double turnSpeed(const Pilot& camera, double radius) {
    return camera.ship->impulse ? camera.turnSpeed(radius) : topSpeed(camera);
}

DVector followPoint(const Pilot& camera, const Sighting& subject, double distance, double angle) {
    DVector radial = camera.position - subject.position;
    const double range = dvectorNormalize(radial);
    const DVector tail = -subject.forward(), side = vec3dPerpendicularToward(tail, radial);
    const DVector arm = tail * std::cos(angle) + side * std::sin(angle);
    const DVector place = subject.position + arm * distance;
    const double along = vec3Dot(arm, radial);
    const auto straight = [&] { return camera.straightTo(place, topSpeed(camera)).point; };
    if (range == 0 || distance <= 0 || vec3Dot(radial, tail) > std::cos(angle) ||
        along * range >= distance)
        return straight();

    if (range < along * distance) {
        const std::optional<GoalArc> arc = arcToGoal(subject.position, place, camera.position);
        if (!arc) return straight();
        const double s = camera.profile(arc->length, turnSpeed(camera, arc->circle.radius));
        return arc->circle.along(arc->goalRadial, s).point;
    }

    const Circle ring(subject.position, vec3Cross(side, tail), distance);
    const CircleEntry entry(ring, radial, range);
    const double arc = ring.arcBetween(entry.joint, arm), arcSpeed = turnSpeed(camera, distance);
    const double s =
        entry.fromInside
            ? PositionTimeDtFromNowForStepUpThenDown(-entry.length, camera.dt, arc,
                                                     turnSpeed(camera, distance / 2), arcSpeed, 0,
                                                     camera.braking, camera.thrust)
            : arc + PositionTimeDtFromNowForStepDown2x(-(entry.length + arc), camera.dt, -arc, 0,
                                                       arcSpeed, topSpeed(camera), camera.braking);
    return entry.at(s).point;
}

CameraLimits limitsToFollow(const Ship* subject) {
    const Vector& rates = subject->MaxAngularVelocity;
    return {std::max(1.2 * aiShipMaxSpeed(subject), 800.0), 1.2 * subject->MaxAcceleration.z,
            1.1 * max3(rates.x, rates.y, rates.z), subject->MaxAngularAcceleration.x};
}

// The camera is carried along with the subject, and closes in on its place from there.
DVector chasePoint(const Pilot& camera, const CameraLimits& limits, const Sighting& subject,
                   const DVector& place) {
    DVector way = place - (camera.position + subject.velocity * camera.dt);
    const double distance = dvectorNormalize(way);
    const double cruise = std::max(limits.speed - vec3Dot(subject.velocity, way), 1.0);
    return place + way * PositionTimeDtFromNowForStepDown(-distance, camera.dt, 0, cruise,
                                                          limits.acceleration);
}

DVector turnRateBetween(const DVector& from, const DVector& to, double seconds) {
    return vec3Normalized(vec3Cross(from, to)) * (angleBetween(from, to) / seconds);
}

double steppedToward(double wanted, double present, double step, double limit) {
    return BoxedValue(wanted, std::max(present - step, -limit), std::min(present + step, limit));
}

}  // namespace

Course cameraFollowSolution(const Pilot& camera, const Sighting& subject, double distance,
                            double angle) {
    return lookAt(camera, followPoint(camera, subject, distance, angle), subject);
}

DVector cameraLimitMotion(const Pilot& camera, const CameraLimits& limits, const DVector& wanted) {
    const auto& history = camera.ship->positionHistory;
    const double dt = camera.dt, maxRate = 1.5 * limits.turnRate;
    const double lastDt = camera.ship->lastFrameMs > 0 ? camera.ship->lastFrameMs / 1000.0 : dt;
    DVector travel = camera.position - history[1];
    const double lastMove = dvectorNormalize(travel);

    DVector way = vec3Normalized(wanted - camera.position);
    if (lastMove > 0) {
        if (way != DVector())
            way = turnDirectionToward(travel, way, dt, maxRate, limits.turnAcceleration);
        const DVector before = vec3Normalized(history[1] - history[0]);
        const DVector lastSpin = turnRateBetween(before, travel, lastDt);
        DVector spin = turnRateBetween(travel, way, dt);
        for (int i = 0; i < 3; ++i)
            spin[i] = steppedToward(spin[i], lastSpin[i], limits.turnAcceleration * dt, maxRate);
        way = mat3dFromRotationVector(spin * dt) * travel;
    }
    const double speed = steppedToward(vec3Dot(wanted - camera.position, way) / dt,
                                       lastMove / lastDt, limits.acceleration * dt, limits.speed);
    return camera.position + way * (speed * dt);
}

ProcessPtr RCameraFollow(ShipCell subject, NumberCell distance, NumberCell angle, VectorCell point,
                         VectorCell heading) {
    const auto follow = [=](const ShipStep&, const Pilot& camera, const Sighting& seen) {
        return cameraFollowSolution(camera, seen, distance.get(), angle.get());
    };
    return solverProcessBy("RCameraFollow", subject, {subject, distance, angle}, {point, heading},
                           follow);
}

ProcessPtr RCameraFollow2(ShipCell subject, NumberCell x, NumberCell y, NumberCell z,
                          VectorCell point, VectorCell heading) {
    // So many steps fill the camera's history with places from after the jump.
    const auto follow = [=, jumps = 3](const ShipStep&, const Pilot& camera,
                                       const Sighting& seen) mutable -> Course {
        const DVector place = seen.position + seen.orientation * DVector(x.get(), y.get(), z.get());
        if (jumps > 0) {
            --jumps;
            return lookAt(camera, place, seen);
        }
        const CameraLimits limits = limitsToFollow(subject.get());
        const Course wanted = lookAt(camera, chasePoint(camera, limits, seen, place), seen);
        return {cameraLimitMotion(camera, limits, wanted.point), wanted.heading};
    };
    return solverProcessBy("RCameraFollow2", subject, {subject, x, y, z}, {point, heading}, follow);
}

ProcessPtr RCameraFlyBy(ShipCell subject, VectorCell direction, VectorCell offset, VectorCell point,
                        VectorCell heading) {
    const auto watch = [=](const ShipStep& step, const Pilot& camera) {
        if (!subject.get())
            return step.first ? Course{camera.position + offset.get(), direction.get()}
                              : camera.hold();
        const Sighting seen = perceive(step.agent, subject.get());
        const DVector stand = seen.position + seen.orientation * offset.get();
        return lookAt(camera, step.first ? stand : camera.position, seen);
    };
    return solverProcess("RCameraFlyBy", {subject, direction, offset}, {point, heading}, watch);
}

ProcessPtr RCameraPan(VectorCell from, VectorCell offset, VectorCell to, NumberCell seconds,
                      VectorCell point, VectorCell heading) {
    const auto pan = [=, time = 0.0](const ShipStep& step, const Pilot& camera) mutable -> Course {
        time = step.first ? 0 : time + step.dt;
        const DVector start = unitOr(from.get(), camera.forward);
        const double done = time < seconds.get() ? time / seconds.get() : 1;
        return {step.first ? camera.position + offset.get() : camera.position,
                vec3dTurnTowardLimited(start, unitOr(to.get(), start), done)};
    };
    return solverProcess("RCameraPan", {from, offset, to, seconds}, {point, heading}, pan);
}
