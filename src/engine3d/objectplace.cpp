#include "engine3d/objectplace.h"

#include "base/state.h"
#include "engine3d/object.h"

#include <algorithm>

namespace {

struct MotionClock {
    std::function<int()> ticks;
    int perSecond = 1000;
};
ProgramState<MotionClock> motionClock;

constexpr int updatesPerRound = 100;

Matrix rotationOf(const Vector& angles) {
    Matrix rotation;
    if (angles.x != 0) matrixRotationX(rotation, angles.x);
    Matrix next;
    if (angles.y != 0) {
        matrixRotationY(next, angles.y);
        matrixMultiplyInPlace(rotation, next, rotation);
    }
    if (angles.z != 0) {
        matrixRotationZ(next, angles.z);
        matrixMultiplyInPlace(rotation, next, rotation);
    }
    return rotation;
}

void displace(Object3D* object, const Vector& displacement, const Vector& position) {
    if (object->moveCallback) object->moveCallback(object, displacement);
    object->position = position;
}

}  // namespace

void objectSetPosition(Object3D* object, float x, float y, float z) {
    objectSetPositionVector(object, {x, y, z});
}
void objectSetPositionVector(Object3D* object, const Vector& position) {
    const Vector target = position;  // the callback may move what it was taken from
    displace(object, target - object->position, target);
}
void objectMoveLocal(Object3D* object, float x, float y, float z) {
    objectMoveLocalVector(object, {x, y, z});
}
void objectMoveLocalVector(Object3D* object, const Vector& displacement) {
    const Vector moved = object->orientation * displacement;
    displace(object, moved, object->position + moved);
}

void objectSetPivot(Object3D* object, float x, float y, float z) { object->pivot = {x, y, z}; }
void objectSetPivotVector(Object3D* object, const Vector& pivot) { object->pivot = pivot; }
void objectSetMoveCallback(Object3D* object, std::function<void(Object3D*, const Vector&)> f) {
    object->moveCallback = std::move(f);
}

void objectSetAngles(Object3D* object, float ax, float ay, float az) {
    object->orientation = rotationOf({ax, ay, az});
}
void objectSetAnglesVector(Object3D* object, const Vector& angles) {
    object->orientation = rotationOf(angles);
}
void objectRotate(Object3D* object, float ax, float ay, float az) {
    objectRotateVector(object, {ax, ay, az});
}
void objectRotateVector(Object3D* object, const Vector& angles) {
    matrixMultiplyInPlace(rotationOf(angles), object->orientation, object->orientation);
}

void objectStopSpin(Object3D* object) { object->spin = object->spinChange = {}; }
void objectStopSpinX(Object3D* object) { object->spin.x = 0; }
void objectStopSpinY(Object3D* object) { object->spin.y = 0; }
void objectStopSpinZ(Object3D* object) { object->spin.z = 0; }

void objectSetSpinChange(Object3D* object, float x, float y, float z) {
    object->spinChange = {x, y, z};
}
void objectSetSpinChangeVector(Object3D* object, const Vector& v) { object->spinChange = v; }
void objectAddSpinChange(Object3D* object, float x, float y, float z) {
    object->spinChange += {x, y, z};
}
void objectAddSpinChangeVector(Object3D* object, const Vector& v) { object->spinChange += v; }
void objectSetLocalVelocity(Object3D* object, float x, float y, float z) {
    object->localVelocity = {x, y, z};
}
void objectSetLocalVelocityVector(Object3D* object, const Vector& v) { object->localVelocity = v; }
void objectAddLocalVelocity(Object3D* object, float x, float y, float z) {
    object->localVelocity += {x, y, z};
}
void objectAddLocalVelocityVector(Object3D* object, const Vector& v) { object->localVelocity += v; }
void objectSetVelocity(Object3D* object, float x, float y, float z) {
    object->velocity = {x, y, z};
}
void objectSetVelocityVector(Object3D* object, const Vector& v) { object->velocity = v; }
void objectAddVelocity(Object3D* object, float x, float y, float z) {
    object->velocity += {x, y, z};
}
void objectAddVelocityVector(Object3D* object, const Vector& v) { object->velocity += v; }

void objectSetClock(std::function<int()> frameTicks, int ticksPerSecond) {
    motionClock->ticks = std::move(frameTicks);
    motionClock->perSecond = ticksPerSecond;
}

namespace {

void moveTree(Object3D* object, float t) {
    for (; object; object = object->nextSibling) {
        moveTree(object->firstChild, t);
        if (++object->updateCount > updatesPerRound) object->updateCount = 0;

        object->spin += object->spinChange;
        object->spinChange = {};
        object->spinMatrix = rotationOf(object->spin);
        if (object->spin != Vector())
            matrixMultiplyInPlace(object->spinMatrix, object->orientation, object->orientation);

        object->position += object->orientation * object->localVelocity * t;
        object->position += object->velocity * t;
        object->localVelocity += object->localAcceleration * (t * t);
    }
}

}  // namespace

void objectMove(Object3D* object) {
    float t = 1;
    // The clock goes back at the end of a pause, the objects don't.
    if (motionClock->ticks && motionClock->perSecond != 0)
        t = float(std::max(motionClock->ticks(), 0) / double(motionClock->perSecond));
    moveTree(object, t);
}

int objectPointAxes(Object3D* object, const Vector& target, int pointAxis, int rotAxis1,
                    int rotAxis2, int upAxis) {
    const auto turn = [&](const Vector& toward, int rotAxis, int axis) {
        pointMatrix(object->orientation, object->position, toward, rotAxis, axis,
                    object->orientation);
    };
    if (rotAxis1 != -1) turn(target, rotAxis1, pointAxis);
    if (rotAxis2 != -1) turn(target, rotAxis2, pointAxis);
    if (upAxis == -1) return -1;
    Vector up;
    up[upAxis] = 10;
    turn(object->position + up, pointAxis, upAxis);
    return 0;
}

int objectPointAt(Object3D* object, const Object3D* other, int pointAxis, int rotAxis1,
                  int rotAxis2, int upAxis) {
    return objectPointAxes(object, other->position, pointAxis, rotAxis1, rotAxis2, upAxis);
}

void objectAxisAngles(const Object3D* object, const Vector& target, int pointAxis, int rotAxis1,
                      int rotAxis2, float& angle1, float& angle2) {
    const auto angle = [&](int rotAxis) {
        return matrixAxisAngleTo(object->orientation, object->position, target, rotAxis, pointAxis);
    };
    angle1 = angle(rotAxis1);
    angle2 = angle(rotAxis2);
}

// --- Between frames ----------------------------------------------------------------------------

void objectPointToAncestor(Vector& out, const Object3D* ancestor, const Vector& localPoint,
                           const Object3D* object) {
    out = localPoint;
    for (; object && object != ancestor; object = object->parent)
        out = object->orientation * (out - object->pivot) + object->position;
}

void objectDirectionToAncestor(Vector& out, const Object3D* ancestor, const Vector& localDirection,
                               const Object3D* object) {
    out = localDirection;
    for (; object && object != ancestor; object = object->parent) out = object->orientation * out;
}

void objectToWorld(Vector& out, const Object3D* object, const Vector& localPoint) {
    objectPointToAncestor(out, nullptr, localPoint, object);
}
void objectDirectionToWorld(Vector& out, const Object3D* object, const Vector& localDirection) {
    objectDirectionToAncestor(out, nullptr, localDirection, object);
}

void worldToObject(Vector& out, const Object3D* object, const Vector& worldPoint) {
    out = worldPoint;
    if (object->parent) worldToObject(out, object->parent, out);
    matrixTransposeTransformVector(out - object->position, object->orientation, out);
    out += object->pivot;
}

void worldDirectionToObject(Vector& out, const Object3D* object, const Vector& worldDirection) {
    out = worldDirection;
    if (object->parent) worldDirectionToObject(out, object->parent, out);
    matrixTransposeTransformVector(out, object->orientation, out);
}

void objectPointToRoot(Vector& out, const Object3D* object, const Vector& localPoint) {
    const Object3D* root = object;
    while (root->parent) root = root->parent;
    objectPointToAncestor(out, root, localPoint, object);
}
