// Space and what hangs in it: stars, dust, planets and suns.
#pragma once

#include "tools/formats/lightwave.h"
#include "tools/paint/canvas.h"

namespace make {

// Black, few stars, and a soft band of dust that rises from left to right.
void paintSpace(Canvas&, uint32_t seed);

float noiseAt(Vector place, uint32_t seed, int octaves);
float wisps(Vector place, float stir, uint32_t seed, int octaves);  // noise that was stirred

enum class World { ice, rock, earthly, blueGas, amberGas, bandedGas, sun, whiteDwarf };

// The colour of a place on the surface, by its direction from the middle.
Ink surfaceOf(World, Vector direction, uint32_t seed);

// A lit ball with a thin bright rim. `sun` is where the light comes from: right, up, toward us.
void paintGlobe(Canvas&, World, uint32_t seed, float x, float y, float radius, Vector sun,
                float tilt = 0.35f);

// The surface as an image that wraps around a ball, and such a ball.
Canvas paintWrapped(World, uint32_t seed, int width, int height);
Model makeBall(std::string image, float radius, bool shines);

}  // namespace make
