// The AI's own random numbers, apart from those of the world. They are the same in every run.
#pragma once

#include <cstdint>

// Between 0 and 1, and never one of the two. A negative seed starts the sequence anew; a positive
// one replaces half of the state.
double RandomUniform(int32_t seed = 0);
