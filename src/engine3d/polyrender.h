// The six ways to draw a polygon, and the render level that chooses among them.
//
// Level 6 draws everything, 4 no textures, 3 flat colours, 2 wires, 1 points, 0 nothing. The mip
// controls choose smaller copies of a texture by distance and by the player's detail setting.
#pragma once

#include <cstdint>

struct Object3D;

void polySetRenderLevel(int level);  // 0..6
int polyGetRenderLevel();

// Wires in one palette colour, shaded; -colour: flat; -1: they don't show.
void polySetColourOverride(int colour);
// On: without a colour override wires show too, in their polygons' colours.
void polySetOwnWireColours(bool on);

// Textures sway: the shift stretches the waves, the amplitude index halves them at each step.
void polySetRipple(int shift, int amplitudeIndex);
void polyClearRipple();
void polyGetRipple(int& shift, int& amplitudeIndex);  // -1 and -1 while off

struct PolyMipControls {
    bool byDistance = true;
    int detailReduction = 0;  // how often textures are halved: 0 high, 1 medium, 2 low detail
};
PolyMipControls& polyMipControls();
float& polyMipDistanceScale();  // above 1, the smaller copies come sooner

// Tells at which distances the object's textures give way to their smaller copies: where several of
// their texels would fall on one pixel and glitter. For loaded models, and after a change of size.
void objectComputeMipDistances(Object3D*);

// Full detail for a drawing that needs it, and back.
void polySaveMipControls();
void polyRestoreMipControls();
