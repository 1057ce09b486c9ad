// Random numbers: the game's own sequence, and small generators for what only decorates.
//
// Galaxy, rocks and explosions are drawn from the game's sequence, on several machines alike: each
// draw and its order belong to the contract of the module that draws. Its seed is the top of a
// stack of 16, so that code can push a known seed, draw the same numbers as every time, and pop
// back to the running sequence.
#pragma once

#include <cstdint>

void randSetSeed(uint32_t seed);  // of the current level
int randNext();                   // 0 to 32767
float randFloat(float below);     // 0 up to, not including, below
void randPushSeed(uint32_t seed);
uint32_t randPopSeed();
uint32_t randGetSeed();

// A generator of its own, for sparks, dust and static, which must not disturb the game's sequence.
class DecorRandom {
public:
    explicit DecorRandom(uint32_t seed = 1) : seed_(seed) {}
    int next() {
        seed_ = seed_ * 1664525u + 1013904223u;
        return static_cast<int>(seed_ >> 17);
    }
    float below(float limit) { return limit * static_cast<float>(next()) / 32768.0f; }

private:
    uint32_t seed_;
};
