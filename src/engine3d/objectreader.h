// The reader of LightWave objects (".lwo"), and what the game writes into surface names.
//
// objectLoad calls it; the object that it returns has geometry, colours, textures and destructible
// parts, but no normals, bounds or lights yet.
//
// A surface name may begin with three digits: "012_Wing_FIXED" vanishes with the part Wing,
// "012_Wing_BROKEN_20_5" appears when it is destroyed, "012_Wing" can be painted with it. A word in
// brackets, "Phot [Phot]", belongs to a resource of the ship. What follows "!" or ":" is about
// lights, see light.h.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "engine3d/object.h"

// Null for a missing, damaged or foreign file. A model that breaks the game's own limits ends the
// game, with the reason and the file's name on stderr.
[[nodiscard]] Object3D* objectReadLWOB(std::string_view fileName, std::string_view folder = {});

// The same from memory; instead of ending the game it tells the reason in fatal.
[[nodiscard]] Object3D* objectReadLWOB(std::string_view fileName, std::span<const uint8_t> data,
                                       std::string& fatal);

// Colours, shading kinds, textures and parts of the polygons, from the surfaces.
void objectBuildTextureHeap(Object3D* object);

// "Hull[Warp]" gives the code of "Warp"; 0 when there is no known word in brackets.
void objectParseResourceAssociation(int& code, std::string_view name);
void objectAssociationFromIndex(int& code, int index);

// Ends the game in order because of a model or scene file that it can't go on with.
void objectFileFatal(std::string_view fileName, std::string_view reason);
