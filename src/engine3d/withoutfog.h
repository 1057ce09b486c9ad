// Puts the region's fog aside for a scope, for pictures that are not of the region.
#pragma once

#include "engine3d/renderer.h"

class WithoutFog {
public:
    WithoutFog();
    ~WithoutFog();
    WithoutFog(const WithoutFog&) = delete;
    WithoutFog& operator=(const WithoutFog&) = delete;

private:
    FogParams before_;
};
