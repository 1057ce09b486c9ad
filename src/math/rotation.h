// Directions, rotations and orientations in double precision, beyond the elementary operations of
// math/dvector.h.
//
// A rotation vector points along its axis and is as long as its angle. Rotations follow the right
// hand. Turning an orientation "toward" a direction takes the smallest turn that does it.
#pragma once

#include "math/dvector.h"

#include <span>

// Products of matrices.
DMatrix mat3dMul(const DMatrix& a, const DMatrix& b);           // A B
DMatrix mat3dTransposeMul(const DMatrix& a, const DMatrix& b);  // At B
void mat3dMulInPlace(DMatrix& m, const DMatrix& n);             // M := M N
DVector mat3dTransMulVec(const DMatrix& m, const DVector& v);   // Mt v

// Rotation vectors.
DMatrix mat3dFromRotationVector(const DVector& r);
void mat3dInitFromRotationVector(DMatrix& m, const DVector& r);
DMatrix mat3dFromAxisAngle(const DVector& unitAxis, double angle);
DMatrix mat3dRotationZ(double angle);
DVector mat3dToRotationVector(const DMatrix& m);
DVector mat3dRotationVectorBetween(const DMatrix& a, const DMatrix& b);  // in a's own frame
Vector matrixToRotationVector(const Matrix& m);
Matrix matrixFromRotationVector(const Vector& r);
void SplitRotationVector(const DVector& r, DVector& axis, double& angle);
void ScaleRotationVector(const DVector& r, DVector& out, double s);
DVector BlendRotationVectors(const DVector& r1, const DVector& r2, double weightOfFirst);

// Comparison.
bool mat3dEqual(const DMatrix& a, const DMatrix& b);
bool mat3dNotEqual(const DMatrix& a, const DMatrix& b);
bool mat3dNearlyEqual(const DMatrix& a, const DMatrix& b, double tolerance);  // relative to a
bool mat3dIsOrthonormal(const DMatrix& m);                                    // within 0.1

// Directions. d and t are unit vectors.
void vec3dAnyPerpendicularInto(const DVector& d, DVector& out);
DVector vec3dAnyPerpendicular(const DVector& d);
void vec3dPerpendicularTowardInto(const DVector& d, const DVector& t, DVector& out);
DVector vec3dPerpendicularToward(const DVector& d, const DVector& t);
DVector vec3dRotateToward(const DVector& d, const DVector& t, double angle);  // may go past t
DVector vec3dTurnTowardLimited(const DVector& d, const DVector& t, double fraction);
DVector vec3dRotateAboutAxis(const DVector& v, const DVector& axis, double angle);  // length 1
double vec3dAngleAround(const DVector& a, const DVector& b, const DVector& axis);   // 0 to 2 pi
DVector vec3dUnitInYZPlane(double angle);
double SafeAcos(double x);
double SafeAsin(double x);

// Orientations.
void mat3dTurnAxisRotation(const DMatrix& m, DVector d, DMatrix& rotation, int axis);
void mat3dTurnAxis0Toward(DMatrix& m, const DVector& d);
void mat3dTurnAxis1Toward(DMatrix& m, const DVector& d);
void mat3dTurnAxis2Toward(DMatrix& m, const DVector& d);
void matrixTurnAxis2Toward(const Matrix& m, const Vector& d, Matrix& out);
void mat3dOrthonormalize(DMatrix& m);
void matrixOrthonormalize(Matrix& m);
DMatrix mat3dFromEulerAngles(double alpha, double beta, double gamma);  // Ry Rx Rz
DMatrix mat3dFromRollPitchYaw(double roll, double pitch, double yaw);   // Rz Ry Rx
void mat3dToEulerAngles(const DMatrix& m, double& roll, double& pitch, double& yaw);

// Looks along d, with the roll moved 1/n of the way toward that of the reference. Called once a
// frame with the number of frames left, it ends on the reference's roll.
void mat3dLookAt(const DMatrix& m, const DMatrix& reference, const DVector& d, double n,
                 DMatrix& out);
void matrixLookAt(const Matrix& m, const Vector& from, const Vector& to, const Matrix& reference,
                  double n, Matrix& out);

// Divides all numbers by their Euclidean norm and returns it; all zero stays so and gives 0.
double vecNormalize(std::span<double> values);

// To the log.
void vec3dPrint(const char* title, const DVector& v);
void mat3dPrint(const char* title, const DMatrix& m);
