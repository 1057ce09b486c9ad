// Points, lines, beams and single pixels in the view.
//
// Colours are palette indexes unless a name says otherwise. Within a 3D frame they are placed on
// the real screen like everything else in the scene, outside it in the camera's 8-bit buffer.
#pragma once

#include "math/vector.h"

#include <cstdint>
#include <span>

struct Object3D;

void polyDrawPoint(const Vector& world, int colour);
// One pixel without a depth test, only within a 3D frame.
void polyDrawPointDirect(const Vector& world, uint16_t screenColour);
void polySetPointFarClip(bool on);  // off: points behind the far distance show

// Around polyPutPixel, for which the caller holds the lock. x and y are view pixels.
bool polyLockScreen();
void polyUnlockScreen();
void polyPutPixel(int x, int y, uint16_t screenColour);
void polyPutPixelIndexed(int x, int y, std::span<const uint32_t> table, int index);
void polyDrawDebugRamp(int y, int x0, int x1, int count);

// These return the larger view depth of the ends that were drawn, 0 when nothing was.
float polyDrawLine3D(const Vector& worldA, const Vector& worldB, int colour);
float polyDrawLineViewFlat(const Vector& viewA, const Vector& viewB, int colour);
float polyDrawLineView(const Vector& viewA, const Vector& viewB, int colourA, int colourB);

// From a point relative to the camera's object to a world point, in white.
void polyDrawObjectLine(const Vector& relative, const Vector& world);

enum BeamFlag : int { beamClip = 1 };
// A band that faces the camera; colours are red, green and blue of 0..1. False when it isn't seen.
bool polyDrawBeam3D(const Vector& worldA, const Vector& worldB, const Vector& colourA,
                    const Vector& colourB, float width, int flags);
