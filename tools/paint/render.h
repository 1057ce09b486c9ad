// Renders a model to a canvas: for title pictures and icons, and to look at a hull before it flies.
//
// One sun with shadows, a little blue from the sky, and self-lit surfaces. Render at three or four
// times the size and scale down for soft edges.
#pragma once

#include "tools/formats/lightwave.h"
#include "tools/paint/canvas.h"

#include <map>
#include <string>

namespace make {

using Photos = std::map<std::string, Photo, std::less<>>;  // by file name

struct View {
    float heading = 0, pitch = 0, bank = 0;  // degrees by which the model is turned
    Vector position{0, 0, 400};              // seen from the camera: right, up, ahead
    float zoom = 1.5f;                       // 1 shows 90 degrees across
    Vector sun{-0.5f, 0.7f, -0.6f};          // where the light comes from, seen from the camera
    Ink sunlight{1.0f, 0.96f, 0.9f}, sky{0.07f, 0.09f, 0.14f};
    int shadowCells = 1024;  // across the model; most of the time goes into them
};

Matrix turnOf(const View&);  // of the model's directions into the camera's
void render(Canvas&, const Model&, const Photos&, const View&);

}  // namespace make
