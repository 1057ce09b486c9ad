// The greys of the static that disturbed sensors show, taken from the palette when a world loads.
#pragma once

#include "Wbx/color.h"

#include <array>
#include <cstdint>

struct StaticColors {
    uint8_t white = 0;
    const ColorShadeTable* shades = nullptr;  // of the white; null between missions
    std::array<uint8_t, 8> greys{};           // from black to white
};

const StaticColors& sensorStaticColors();
void sensorStaticColorsInit();
void sensorStaticColorsFree();
