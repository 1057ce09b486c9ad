// The color of a model's polygon, for what takes its tint from a model.
#pragma once

#include "engine3d/object.h"
#include "engine3d/textureformat.h"
#include "Wbx/video.h"

struct PolygonColor {
    int red = 0, green = 0, blue = 0;  // 0 to 255

    Vector unit() const { return Vector{float(red), float(green), float(blue)} * (1.0f / 255); }
};

inline PolygonColor polygonColor(const Polygon& polygon) {
    constexpr uint32_t packed = 0x80000000;
    const auto byte = [&polygon](int shift) { return int(polygon.colour >> shift & 0xff); };
    if (polygon.colour & packed) return {byte(16), byte(8), byte(0)};
    PolygonColor color;
    d3d_UnpackColour(screenColor16[polygon.colour & 0xff], screenFormat, color.red, color.green,
                     color.blue);
    return color;
}
