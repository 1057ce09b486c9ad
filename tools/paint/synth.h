// Sounds from oscillators and filtered noise, mixed dry and low.
#pragma once

#include "tools/formats/sound.h"

#include <string>
#include <string_view>

namespace make {

enum class Shape { sine, triangle, saw, hiss };  // hiss has no pitch: only its filter shapes it

// One voice of a sound. Pitch and filter glide from their first value to their second.
struct Voice {
    Shape shape = Shape::sine;
    float level = 0;
    float from = 220, to = 220;             // hertz
    float brightFrom = 9000, brightTo = 0;  // where the filter closes; 0 keeps the first value
    float wobble = 0, wobbleDepth = 0;      // hertz, and part of the loudness that it takes away
    float interval = 1, step = 0;  // the pitch jumps to its multiple and back each `step` seconds
};

struct Recipe {
    std::string_view name;
    float lufs;  // of its loudest moment; see loudness.h
    float seconds;
    float attack;  // seconds until it is there
    float fall;    // how fast it dies away; 0 holds it, and then it loops without a seam
    Voice voices[3];
    float rest = 0;  // part of the length that is silent at the end
};

const std::vector<Recipe>& recipes();

// Recordings of it, which differ a little. Their files are "blast", "blast2" and "blast3".
int takesOf(const Recipe&);
std::string takeName(const Recipe&, int take);

// A stereo sound hears the same voices from two places.
Samples play(Recipe, int channels, int take = 0);

}  // namespace make
