#include "base/random.h"

#include "base/state.h"

#include <array>
#include <cstdio>

namespace {

struct Seeds {
    std::array<uint32_t, 16> stack{1};
    size_t level = 0;
};

ProgramState<Seeds> seeds;

}  // namespace

void randSetSeed(uint32_t seed) { seeds->stack[seeds->level] = seed; }

int randNext() {
    uint32_t& seed = seeds->stack[seeds->level];
    seed = seed * 1103515245u + 12345u;
    return static_cast<int>(seed >> 16 & 0x7fff);
}

float randFloat(float below) { return below * static_cast<float>(randNext()) / 32768.0f; }

void randPushSeed(uint32_t seed) {
    if (seeds->level + 1 == seeds->stack.size()) {
        std::fputs("Warning:  Seed stack overflow.\n", stdout);
        return;
    }
    seeds->stack[++seeds->level] = seed;
}

uint32_t randPopSeed() {
    if (seeds->level == 0) {
        std::fputs("Warning:  Seed stack underflow.\n", stdout);
        return 0;
    }
    return seeds->stack[seeds->level--];
}

uint32_t randGetSeed() { return seeds->stack[seeds->level]; }
