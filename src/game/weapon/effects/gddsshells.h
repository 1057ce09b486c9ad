// The look of a GDDS field: eight tumbling shells of discharges that branch over a sphere.
#pragma once

#include "engine3d/object.h"

#include <array>

class GddsShells {
public:
    GddsShells();
    void draw(const Object3D& ship, float radius);

private:
    struct Shell {
        ObjectTree object;
        int angleX = 0, angleY = 0;  // in the units of math/fastmath.h
    };
    std::array<Shell, 8> shells_;
};
