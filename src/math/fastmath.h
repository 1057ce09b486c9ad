// Fast mathematics of the renderer and the effects, from tables.
//
// Angles are fixed-point numbers here: a full turn is 2^18 units, a quarter turn 0x10000, and any
// integer is an angle. Results are good to about four digits.
#pragma once

#include "math/vector.h"

#include <cstdint>

constexpr int fastTurn = 0x40000;

void lightInitTables();  // nothing is left to do: the program starts with its tables

float fastCos(int angle);
float fastSin(int angle);
int fastAcos(float cosine);         // 0 to half a turn
int fastAcosQuarter(float cosine);  // the same plus a quarter turn
int fastAtan2(float y, float x);
float fastSqrt(float x);
inline float floatReciprocal(float x) { return 1.0f / x; }

// The nearest integer, halves to the even one. What doesn't fit keeps its low 32 bits.
int32_t fastFloatToInt(double x);

// The chance of at least one event in n trials of probability p.
double mathRepeatProbability(double p, double n);

void matrixFromFastAngles(const Matrix& m, int angleX, int angleY, Matrix& out);  // Rx Ry M
void matrixFromFastAxisAngle(Matrix& out, int angle, const Vector& unitAxis);
void vectorRotateAxisFast(Vector& v, const Vector& unitAxis, int angle);
void vectorAnyPerpendicular(const Vector& v, Vector& out);  // of length 1
