// The ".atk" file, which spares a class the search for its attack points.
//
// It is big-endian: 16-bit numbers and floats. Lists come out of it in the reverse of the order in
// which they went in.
#pragma once

#include "base/reader.h"
#include "game/core/paths.h"
#include "game/weapon/attackinfo.h"

#include <optional>
#include <span>
#include <vector>

// Nothing for another version, or a damaged file.
std::optional<std::vector<AttackInfo>> attackFileDecode(std::span<const uint8_t> data);
Bytes attackFileEncode(std::span<const AttackInfo> points);
bool attackFileIsValidFor(std::span<const AttackInfo> points, const Ship* ship);

GamePath attackFilePath(const Ship* ship);
bool attackFileIsOutdated(const GamePath& path, const Ship* ship);  // its class has changed since
std::optional<std::vector<AttackInfo>> attackFileRead(const GamePath& path);
bool attackFileWrite(const GamePath& path, std::span<const AttackInfo> points);
