// Movies (".rlv") in the shared palette, and the masks of movie sprites (".mra").
#pragma once

#include "tools/formats/picture.h"
#include "tools/formats/sound.h"

namespace make {

struct Film {
    std::vector<Picture> frames;  // of one size: a multiple of 16 wide, and of 8 high
    int framesPerSecond = 15;     // it divides the sample rate
    Samples stereo;               // may be empty, or shorter than the film
    bool isSprite = false;        // then it sets no palette
};

// Every pixel is kept; the sound loses fine detail.
Bytes packMovie(const Film&);

// The pixels are alphas, 0 to 255.
Bytes packMovieMasks(const std::vector<Picture>& masks);

}  // namespace make
