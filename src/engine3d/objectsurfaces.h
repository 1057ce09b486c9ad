// What the surfaces of a model say about its polygons: colour, shading, texture, and by their names
// also destructible parts and special treatment.
//
// A surface name may begin with three digits: "012_Wing_FIXED" vanishes with the part Wing,
// "012_Wing_BROKEN_20_5" appears when it is destroyed, "012_Wing" can be painted with it. A word in
// brackets, "Phot [Phot]", belongs to a resource of the ship. What follows "!" or ":" is about
// lights, see objectlights.h.
#pragma once

#include "engine3d/object.h"

#include <string_view>

// The last step of reading a model.
void objectBuildTextureHeap(Object3D* object);

// "Hull[Warp]" gives the code of "Warp"; 0 when there is no known word in brackets.
void objectParseResourceAssociation(int& code, std::string_view name);
void objectAssociationFromIndex(int& code, int index);
