// Drawing a ship: the model in its level of detail, cage, shimmer, shield glow and warp trail; and
// the brackets that mark its systems on the head-up display.
#pragma once

#include "game/names.h"

#include <memory>
#include <span>

struct Vector;

struct ShipDrawSwitches {
    bool ships = true;
    bool ownShip = true;  // also while the camera sits in it
    bool markers = true;  // on the systems of ships; those of celestial bodies always have them
    float detailDistanceFactor = 1;
    float celestialDetail = 1;
};
ShipDrawSwitches& shipDrawSwitches();

bool shipDraw(Ship* ship);  // false when it is not to be seen in the present star system
void shipChooseDetail(Ship* ship, float distance);  // from the viewer

// Both mark the systems below as well.
void shipDrawSystemMarkers(const Resource* system, const Ship* ship);
void shipDrawResourceMarkers(std::span<const std::unique_ptr<Resource>> resources,
                             const Ship* ship);
// Lit when the direction faces the viewer within the cone, or the cone is -1 or less.
void shipDrawPointMarker(const Object3D* part, const Vector& point, const Object3D* shipObject,
                         const Vector& direction, float cone);
