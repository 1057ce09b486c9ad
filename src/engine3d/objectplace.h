// Where 3D objects are and how they move: position, angles, pivot, spin and velocities, and points
// and directions between the frames of a tree.
//
// A point p of an object's frame lies at orientation (p - pivot) + position in its parent's frame.
// Every operation that takes a Vector has a twin that takes three numbers.
#pragma once

#include "math/vector.h"

#include <functional>

struct Object3D;

// --- Place and motion --------------------------------------------------------------------------

void objectSetPosition(Object3D* object, float x, float y, float z);
void objectSetPositionVector(Object3D* object, const Vector& position);
void objectMoveLocal(Object3D* object, float x, float y, float z);
void objectMoveLocalVector(Object3D* object, const Vector& displacement);
void objectSetPivot(Object3D* object, float x, float y, float z);
void objectSetPivotVector(Object3D* object, const Vector& pivot);
void objectSetMoveCallback(Object3D* object, std::function<void(Object3D*, const Vector&)>);
void objectSetAngles(Object3D* object, float ax, float ay, float az);
void objectSetAnglesVector(Object3D* object, const Vector& angles);
void objectRotate(Object3D* object, float ax, float ay, float az);
void objectRotateVector(Object3D* object, const Vector& angles);

void objectStopSpin(Object3D* object);
void objectStopSpinX(Object3D* object);
void objectStopSpinY(Object3D* object);
void objectStopSpinZ(Object3D* object);
void objectSetSpinChange(Object3D* object, float x, float y, float z);
void objectSetSpinChangeVector(Object3D* object, const Vector& change);
void objectAddSpinChange(Object3D* object, float x, float y, float z);
void objectAddSpinChangeVector(Object3D* object, const Vector& change);
void objectSetLocalVelocity(Object3D* object, float x, float y, float z);
void objectSetLocalVelocityVector(Object3D* object, const Vector& velocity);
void objectAddLocalVelocity(Object3D* object, float x, float y, float z);
void objectAddLocalVelocityVector(Object3D* object, const Vector& velocity);
void objectSetVelocity(Object3D* object, float x, float y, float z);
void objectSetVelocityVector(Object3D* object, const Vector& velocity);
void objectAddVelocity(Object3D* object, float x, float y, float z);
void objectAddVelocityVector(Object3D* object, const Vector& velocity);

// One update of the object, its descendants and its following siblings. Spin is applied once per
// call, velocities by the clock.
void objectMove(Object3D* object);
// The clock of objectMove: the ticks since the last frame. Without one every update takes a second.
void objectSetClock(std::function<int()> frameTicks, int ticksPerSecond);

// Turns the object about its axes rotAxis1 and then rotAxis2 so that pointAxis points at the
// target, then about pointAxis so that upAxis points up. Axes are 0, 1, 2, or -1 for none. Returns
// -1 without an upAxis, else 0.
int objectPointAxes(Object3D* object, const Vector& target, int pointAxis, int rotAxis1,
                    int rotAxis2, int upAxis);
int objectPointAt(Object3D* object, const Object3D* other, int pointAxis, int rotAxis1,
                  int rotAxis2, int upAxis);
// The angles of these turns, without turning the object.
void objectAxisAngles(const Object3D* object, const Vector& target, int pointAxis, int rotAxis1,
                      int rotAxis2, float& angle1, float& angle2);

// --- Between frames ----------------------------------------------------------------------------

void objectToWorld(Vector& out, const Object3D* object, const Vector& localPoint);
void objectDirectionToWorld(Vector& out, const Object3D* object, const Vector& localDirection);
void worldToObject(Vector& out, const Object3D* object, const Vector& worldPoint);
void worldDirectionToObject(Vector& out, const Object3D* object, const Vector& worldDirection);
// Stops before the ancestor: the result is in the ancestor's own frame.
void objectPointToAncestor(Vector& out, const Object3D* ancestor, const Vector& localPoint,
                           const Object3D* object);
void objectDirectionToAncestor(Vector& out, const Object3D* ancestor, const Vector& localDirection,
                               const Object3D* object);
void objectPointToRoot(Vector& out, const Object3D* object, const Vector& localPoint);
