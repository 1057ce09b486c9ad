// The reader of LightWave objects, and what the game writes into surface names.
//
// objectLoad calls it; the object that it returns has geometry, colours, textures and destructible
// parts, but no normals, bounds or lights yet.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "engine3d/object.h"

// Null for a missing, damaged or foreign file.
[[nodiscard]] Object3D* objectReadLWOB(std::string_view fileName, std::string_view folder = {});

// The same from memory. When the model has something that the game can't go on with, fatal tells
// what, and the result is null.
[[nodiscard]] Object3D* objectReadLWOB(std::string_view fileName, std::span<const uint8_t> data,
                                       std::string& fatal);

// Colours, shading kinds, textures and parts of the polygons, from the surfaces.
void objectBuildTextureHeap(Object3D* object);

// "Hull[Warp]" gives the code of "Warp"; 0 when there is no known word in brackets.
void objectParseResourceAssociation(int& code, std::string_view name);
void objectAssociationFromIndex(int& code, int index);
