// A ship as weapons meet it: its hull, the shell of its shields, and the facings of that shell.
#pragma once

#include "game/names.h"
#include "game/ship/flight/attachedmodel.h"

#include <vector>

// While one of these lives, rays at the ship's object meet its most detailed model.
class HullForRays {
public:
    explicit HullForRays(const Ship* ship);

private:
    AttachedModel attached_;
};

bool shipCanBeHit(const Ship* ship);  // it is there: not hidden, not on its way out, no camera
// The cheap test before a ray is cast: whether it comes within the radius of hull or shell.
bool shipNearRay(const Ship* ship, const Vector& origin, const Vector& direction, float range);

Object3D* shipShieldObject(const Ship* ship);  // null without a shell or a Shields system

// Without facings of its own, the Shields system is the only one.
std::vector<Resource*> shipFacingList(const Ship* ship);
Resource* shipFacingOfPolygon(const Ship* ship, int polygon);
int shipPolygonOfFacing(const Ship* ship, const Resource* facing, const Vector& nearest);

// How far before the start of its step a shot's test has to begin. A ship that flies toward the
// shot may have carried its shield past that point since the last test.
float shipSweepOverlap(const Ship* ship);
