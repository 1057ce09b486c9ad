// The reader of LightWave objects (".lwo").
//
// objectLoad calls it; the object that it returns has geometry, colours, textures and destructible
// parts, but no normals, bounds or lights yet.
#pragma once

#include "engine3d/object.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// Null for a missing, damaged or foreign file. A model that breaks the game's own limits ends the
// game, with the reason and the file's name on stderr.
[[nodiscard]] Object3D* objectReadLWOB(std::string_view fileName, std::string_view folder = {});

// The same from memory; instead of ending the game it tells the reason in fatal.
[[nodiscard]] Object3D* objectReadLWOB(std::string_view fileName, std::span<const uint8_t> data,
                                       std::string& fatal);

// Ends the game in order because of a model or scene file that it can't go on with.
void objectFileFatal(std::string_view fileName, std::string_view reason);
