// What the names of a model's surfaces mark: weapon mounts, fighter bays, the tractor beam's
// origin, emitters of particles and debris, and the places for the ship's name.
//
// A mark's point is the first vertex of its surface's first polygon.
#pragma once

#include "game/names.h"

// Walks the object, its descendants and its following siblings.
void shipScanLaunchPoints(Ship* ship, Object3D* model);
// The particle emitters of one object; with a ship, also its debris emitters.
void shipSetupEmitters(Ship* ship, Object3D* object, Ship* owner);
void shipSetupAllEmitters(Ship* ship);  // of every object of every level of detail

bool shipHasDecalSurfaces(const Ship* ship);
// Paints the pictures that belong to the ship's name on its decal surfaces, if there are any.
void shipApplyNameDecals(Ship* ship);
