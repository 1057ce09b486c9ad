// The small maps of the player's star system and of the sector, drawn into 8-bit pictures.
#pragma once

#include <cstdint>

struct RleImage;
struct Vector;

// What doesn't fit is left out.
struct MapCanvas {
    uint8_t* pixels = nullptr;
    int width = 0, height = 0, pitch = 0;
};

// The sun, its planets and the player, by their x and y, on 166 x 108 pixels.
void systemDrawMinimap(const RleImage& marker, const MapCanvas& canvas);
// The whole canvas, with the orbits. The index -1 is the player's system.
void systemDrawMinimapLarge(const RleImage& marker, const MapCanvas& canvas, int systemIndex);
// A cross for each system, 8 pixels apart: white when the maps list it, otherwise red.
void spaceDrawSectorSystems(const MapCanvas& canvas);

// Gives the color of the head-up display at half its brightness, for the minimap. Always true.
bool bodyHalfCallback(Vector& color);
