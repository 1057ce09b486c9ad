// The galaxy at large: which places hold a star, and the colors in which the map shows them.
//
// All of it follows from a location's seed. Places with equal seeds share one system.
#pragma once

#include "math/location.h"

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

void galaxyBuildTables();  // reseeds the game's generator, and reads "quadrant.qad"

int galaxyCoordinateSeed(const Location& location);
// Reseeds the game's generator, from which the star's planets are drawn next.
std::optional<int> galaxyGenerateStar(int seed);  // its class code

// The class code of each system's main star, or -1, at x + 32 y + 1024 z.
std::vector<int> galaxyBuildSectorGrid(const Location::Triple& quadrant,
                                       const Location::Triple& sector);

using QuadrantGrid = std::array<int8_t, 64>;  // at x + 4 y + 16 z; 0 is empty, 1 to 8 a color
const QuadrantGrid& galaxyGetQuadrantGrid();
int galaxyGetQuadrantByte(const Location::Triple& sector);

// Palette indexes.
int galaxyPaletteColour(int quadrantByte);
int galaxyClassColour(int sunClassCode);
