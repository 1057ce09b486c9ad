// Rotations as quaternions, with which the network smooths the motion of remote ships.
//
// w is the scalar part. A unit quaternion q turns v into q (0, v) q^-1, the same as the matrix that
// ToMatrix writes.
#pragma once

#include "math/dvector.h"

#include <cstdint>

struct Quaternion {
    double w = 1, x = 0, y = 0, z = 0;

    void SetIdentity();
    void Assign(const Quaternion& a);
    double Dot(const Quaternion& a) const;
    double Length() const;
    void Normalize();  // zero stays zero
    void Invert();     // and so it does here
    void SetUnitInverse(const Quaternion& a);

    void Multiply(const Quaternion& a, const Quaternion& b);  // a b, normalised
    void Square(const Quaternion& a);                         // a a, not normalised
    void AddNormalized(const Quaternion& a, const Quaternion& b);
    void SubtractNormalized(const Quaternion& a, const Quaternion& b);
    void ConjugateQuotient(const Quaternion& a, const Quaternion& b);

    // A zero axis gives no vector part: a ship that doesn't turn has none.
    void FromAxisAngle(const DVector& axis, double angle);
    double ToAxisAngle(DVector& axis) const;  // returns the angle
    double ScaleAngle(double factor);         // returns the new angle

    DVector& RotateVector(DVector& out, const DVector& v) const;
    DMatrix& ToMatrix(DMatrix& out) const;
    double* ToMatrix4(double out[16]) const;
    void FromMatrix(const DMatrix& m);
    void FromMatrix4(const double m[16]);  // reads the 3x3 part transposed
    void FromEuler(double ax, double ay, double az);
    void FromVectors(const DVector& a, const DVector& b);  // the turn from one to the other

    void Lerp(const Quaternion& a, const Quaternion& b, double t);
    void Slerp(const Quaternion& a, const Quaternion& b, double t);
    void Exp(const Quaternion& a);
    void Log(const Quaternion& a);
    void LogRelative(const Quaternion& a, const Quaternion& b);

    friend bool operator==(const Quaternion&, const Quaternion&) = default;
};

// How a ship moves at one moment, as the network sends it.
struct MotionSample {
    DVector position;
    DVector velocity;      // in the ship's own frame
    DVector acceleration;  // in the ship's own frame
    Quaternion orientation;
    Quaternion spin;  // the turn made in one second
    float targetSpeed = 0;
    uint32_t time = 0;  // network time in ms
};

void motionSampleAssign(MotionSample& out, const MotionSample& sample);
