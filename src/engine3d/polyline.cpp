#include "engine3d/polyline.h"

#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/camera.h"
#include "engine3d/executelist.h"
#include "engine3d/object.h"
#include "engine3d/poly.h"
#include "engine3d/prepared.h"
#include "engine3d/targetview.h"
#include "engine3d/textureformat.h"
#include "engine3d/viewspace.h"
#include "engine3d/viewstate.h"
#include "Wbx/color.h"
#include "Wbx/video.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <utility>

namespace {

ProgramState<bool> pointFarClip;

// One end of a line: in view space, later on the screen.
struct LineEnd {
    Vector at;  // x, y and view z; then pixels and depth value
    Vector colour;
    float intensity = 1;
};

LineEnd between(const LineEnd& a, const LineEnd& b, float t) {
    return {a.at + (b.at - a.at) * t, a.colour + (b.colour - a.colour) * t,
            a.intensity + (b.intensity - a.intensity) * t};
}

// Cuts off what lies below 0 of a distance. False when nothing remains.
template <class Distance>
bool cutLine(LineEnd& a, LineEnd& b, Distance distance) {
    const float da = distance(a.at), db = distance(b.at);
    if (da < 0 && db < 0) return false;
    if (da < 0)
        a = between(a, b, da / (da - db));
    else if (db < 0)
        b = between(b, a, db / (db - da));
    return true;
}

bool cutToView(LineEnd& a, LineEnd& b, const Camera& camera) {
    const float x = camera.tanHalfX, y = camera.tanHalfY;
    return cutLine(a, b, [&](const Vector& v) { return v.z - camera.nearDist; }) &&
           cutLine(a, b, [&](const Vector& v) { return camera.farDist - v.z; }) &&
           cutLine(a, b, [x](const Vector& v) { return v.z * x + v.x; }) &&
           cutLine(a, b, [x](const Vector& v) { return v.z * x - v.x; }) &&
           cutLine(a, b, [y](const Vector& v) { return v.z * y - v.y; }) &&
           cutLine(a, b, [y](const Vector& v) { return v.z * y + v.y; });
}

bool polyClipScreenLine(LineEnd& a, LineEnd& b, const ViewPixels& view) {
    const auto right = static_cast<float>(view.width - 1);
    const auto bottom = static_cast<float>(view.height - 1);
    const bool remains = cutLine(a, b, [bottom](const Vector& v) { return bottom - v.y; }) &&
                         cutLine(a, b, [](const Vector& v) { return v.y; }) &&
                         cutLine(a, b, [right](const Vector& v) { return right - v.x; }) &&
                         cutLine(a, b, [](const Vector& v) { return v.x; });
    // Also false for an end that is no number.
    const auto isInside = [&](const Vector& v) {
        return v.x > -1 && v.x < right + 1 && v.y > -1 && v.y < bottom + 1;
    };
    return remains && isInside(a.at) && isInside(b.at);
}

// Calls plot(x, y, end) for every pixel of a line that lies within the view.
template <class Plot>
void walkLine(const LineEnd& a, const LineEnd& b, Plot plot) {
    const int x = static_cast<int>(a.at.x), y = static_cast<int>(a.at.y);
    const int dx = static_cast<int>(b.at.x) - x, dy = static_cast<int>(b.at.y) - y;
    const int steps = std::max(std::abs(dx), std::abs(dy));
    const auto along = [steps](int distance, int i) {
        return steps ? (2 * i * distance + (distance < 0 ? -steps : steps)) / (2 * steps) : 0;
    };
    for (int i = 0; i <= steps; ++i)
        plot(x + along(dx, i), y + along(dy, i),
             between(a, b, steps ? static_cast<float>(i) / static_cast<float>(steps) : 0));
}

uint8_t intensityOf(int colour, float intensity) {
    constexpr float brightest = 130416.0f / 65536;
    return colorIntensity(static_cast<uint32_t>(std::clamp(intensity, 0.0f, brightest) * 65536),
                          static_cast<uint8_t>(colour));
}

uint16_t screenColour(int index) { return screenColor16[static_cast<size_t>(index & 0xFF)]; }

D3DTLVERTEX lineVertex(const LineEnd& end, const ViewPixels& view) {
    D3DTLVERTEX v{};
    v.sx = end.at.x + static_cast<float>(view.left);
    v.sy = end.at.y + static_cast<float>(view.top);
    v.sz = end.at.z / 32767.5f;
    v.rhw = 1 - v.sz;
    return v;
}

// Full intensity is the colour itself; above it the line turns white.
D3DTLVERTEX shadedVertex(const LineEnd& end, const ViewPixels& view, int colour, bool flat) {
    D3DTLVERTEX v = lineVertex(end, view);
    const float intensity = flat ? 1 : std::clamp(end.intensity, 0.0f, 2.0f);
    const auto white = static_cast<uint32_t>(std::max(intensity - 1, 0.0f) * 255);
    int red, green, blue;
    d3d_UnpackColour(screenColour(colour), screenFormat, red, green, blue);
    const auto part = [intensity](int value) {
        return static_cast<uint32_t>(static_cast<float>(value) * std::min(intensity, 1.0f));
    };
    v.color = 0xFF000000u | part(red) << 16 | part(green) << 8 | part(blue);
    v.specular = (255 - white) << 24 | white << 16 | white << 8 | white;
    return v;
}

// Into the camera's 8-bit buffer, where the line is nearer than what is there.
template <class Colour>
void plotIntoBuffer(const Camera& camera, const LineEnd& a, const LineEnd& b, Colour colour) {
    if (camera.rows.empty() || camera.depthRows.empty()) return;
    walkLine(a, b, [&](int x, int y, const LineEnd& end) {
        uint32_t& there = camera.depthRows[static_cast<size_t>(y)][x];
        const uint32_t depth = depthFixed(end.at.z);
        if (depth >= there) return;
        there = depth;
        camera.rows[static_cast<size_t>(y)][x] = colour(end);
    });
}

// A line of one colour between two points on the screen.
bool polyRasterLine(LineEnd a, LineEnd b, int colour, bool flat) {
    const Camera& camera = *cameraGetCurrent();
    const ViewPixels view(camera);
    if (a.at.y > b.at.y) std::swap(a, b);
    if (!polyClipScreenLine(a, b, view)) return false;
    if (!view.onScreen) {
        plotIntoBuffer(camera, a, b, [&](const LineEnd& end) {
            return flat ? static_cast<uint8_t>(colour) : intensityOf(colour, end.intensity);
        });
        return true;
    }
    if (d3d_LinesSupported()) {
        const std::array vertices = {shadedVertex(a, view, colour, flat),
                                     shadedVertex(b, view, colour, flat)};
        return (flat ? d3d_DrawLinesFlat(vertices) : d3d_DrawLinesGouraud(vertices)) != 0;
    }
    const BufferAccess screen(lockColour);
    if (!screen) return false;
    walkLine(a, b, [&](int x, int y, const LineEnd& end) {
        screen.put(view.left + x, view.top + y,
                   screenColour(flat ? colour : intensityOf(colour, end.intensity)));
    });
    return true;
}

Vector rgb15Of(int index) {
    const int colour = colorIndexToRgb15(static_cast<uint8_t>(index));
    return {static_cast<float>(colour >> 10 & 31), static_cast<float>(colour >> 5 & 31),
            static_cast<float>(colour & 31)};
}

int rgb15(const Vector& colour) {
    const auto part = [](float value) { return static_cast<int>(std::clamp(value, 0.0f, 31.0f)); };
    return part(colour.x) << 10 | part(colour.y) << 5 | part(colour.z);
}

// A line from one colour to another between two points on the screen.
void rasterGradient(LineEnd a, LineEnd b) {
    const Camera& camera = *cameraGetCurrent();
    const ViewPixels view(camera);
    if (a.at.y > b.at.y) std::swap(a, b);
    if (!polyClipScreenLine(a, b, view)) return;
    if (!view.onScreen) {
        plotIntoBuffer(camera, a, b,
                       [](const LineEnd& end) { return colorRgb15ToIndex(rgb15(end.colour)); });
        return;
    }
    if (d3d_LinesSupported()) {
        std::array vertices = {lineVertex(a, view), lineVertex(b, view)};
        for (size_t i = 0; i < 2; ++i) {
            const auto colour = static_cast<uint32_t>(rgb15(i ? b.colour : a.colour));
            vertices[i].color =
                (colour >> 10 & 31) << 19 | (colour >> 5 & 31) << 11 | (colour & 31) << 3;
        }
        d3d_DrawLinesGouraud(vertices);
        return;
    }
    const BufferAccess screen(lockColourAndDepth);
    if (!screen) return;
    walkLine(a, b, [&](int x, int y, const LineEnd& end) {
        const int sx = view.left + x, sy = view.top + y;
        if (screen.contains(sx, sy) && screen.depthTest(sx, sy, depthOnScreen(end.at.z)))
            screen.put(sx, sy,
                       d3d_MakeColour(end.colour.x / 31, end.colour.y / 31, end.colour.z / 31));
    });
}

struct PointPixel {
    int x, y;
    float depth;
};

// The pixel of a point before the eye, counted as drawn. Nothing when it lies outside the view.
std::optional<PointPixel> projectPixel(const Vector& viewPoint, const Camera& camera) {
    const bool hidden = viewPoint.z < camera.nearDist || viewPoint.z <= 0 ||
                        (*pointFarClip && viewPoint.z > camera.farDist);
    if (hidden) return {};
    const ViewPixels view(camera);
    const Vector pixel = view.project(viewPoint);
    // Compared as floats first: a point at the eye's side may lie millions of pixels away.
    if (!(pixel.x >= -0.5f && pixel.y >= -0.5f && pixel.x < static_cast<float>(view.width) &&
          pixel.y < static_cast<float>(view.height)))
        return {};
    polyCountLastDrawn(pixel.x, pixel.y, pixel.z);
    const int x = static_cast<int>(std::floor(pixel.x + 0.5f));
    const int y = static_cast<int>(std::floor(pixel.y + 0.5f));
    if (x >= view.width || y >= view.height) return {};
    return PointPixel{x, y, pixel.z};
}

void putPixel(int x, int y, uint16_t colour) {
    const Camera* camera = cameraGetCurrent();
    const BackBufferLock& screen = d3d_BackBuffer();
    if (!camera || !screen.colour) return;
    const ViewPixels view(*camera);
    x += view.left;
    y += view.top;
    if (x >= 0 && y >= 0 && x < screen.width && y < screen.height) screen.row(y)[x] = colour;
}

}  // namespace

// --- Points -------------------------------------------------------------------------------------

void polySetPointFarClip(bool on) { *pointFarClip = on; }

void polyDrawPoint(const Vector& world, int colour) {
    const Camera* camera = cameraGetCurrent();
    if (!camera) return;
    Vector viewPoint;
    worldToView(world, viewPoint);
    const auto pixel = projectPixel(viewPoint, *camera);
    if (!pixel) return;
    const float haze = cameraHazeAmount(viewPoint);
    const float brightness = 1 + haze * (camera->pointHaze - haze);
    const ViewPixels view(*camera);
    const LineEnd point{
        {static_cast<float>(pixel->x), static_cast<float>(pixel->y), pixel->depth}, {}, brightness};
    if (!view.onScreen) {
        plotIntoBuffer(*camera, point, point,
                       [&](const LineEnd& end) { return intensityOf(colour, end.intensity); });
    } else if (d3d_PointsSupported()) {
        D3DTLVERTEX vertex = shadedVertex(point, view, colour, false);
        vertex.color &= 0xFFFFFF;
        vertex.specular = 0;
        d3d_DrawPoints({&vertex, 1});
    } else if (const BufferAccess screen(lockColour); screen) {
        screen.put(view.left + pixel->x, view.top + pixel->y,
                   screenColour(*pointFarClip ? intensityOf(colour, brightness) : colour));
    }
}

void polyDrawPointDirect(const Vector& world, uint16_t colour) {
    const Camera* camera = cameraGetCurrent();
    if (!camera) return;
    Vector viewPoint;
    worldToView(world, viewPoint);
    const auto pixel = projectPixel(viewPoint, *camera);
    if (!pixel || !d3d_IsActive()) return;
    if (const BufferAccess screen(lockColour); screen) putPixel(pixel->x, pixel->y, colour);
}

bool polyLockScreen() { return d3d_LockBackBuffer(lockColour) != 0; }
void polyUnlockScreen() { d3d_UnlockBackBuffer(); }

void polyPutPixel(int x, int y, uint16_t colour) { putPixel(x, y, colour); }

void polyPutPixelIndexed(int x, int y, std::span<const uint32_t> table, int index) {
    if (index >= 0 && static_cast<size_t>(index) < table.size())
        putPixel(x, y, static_cast<uint16_t>(table[static_cast<size_t>(index)]));
}

void polyDrawDebugRamp(int y, int x0, int x1, int count) {
    if (!polyLockScreen()) return;
    const int middle = (x0 + x1) / 2;
    int red = 0, ramps = 0;
    for (int x = x0; x < x1 && ramps < count; ++x) {
        red += x < middle ? 4 : -4;
        if (red < 0 || red > 31) {
            red = std::clamp(red, 0, 31);
            ++ramps;
        }
        if (x > x0) putPixel(x, y, screenColour(colorRgb15ToIndex(red << 10)));
    }
    polyUnlockScreen();
}

// --- Lines --------------------------------------------------------------------------------------

namespace {

// Cuts a line to the view and draws what remains between its two points on the screen.
template <class Draw>
float drawViewLine(LineEnd a, LineEnd b, const Camera& camera, Draw draw) {
    if (!cutToView(a, b, camera)) return 0;
    const float farther = std::max(a.at.z, b.at.z);
    const ViewPixels view(camera);
    a.at = view.project(a.at);
    b.at = view.project(b.at);
    draw(a, b);
    return farther;
}

}  // namespace

float polyDrawLineViewFlat(const Vector& viewA, const Vector& viewB, int colour) {
    const Camera* camera = cameraGetCurrent();
    if (!camera || !camera->object) return 0;
    return drawViewLine(
        {viewA, {}}, {viewB, {}}, *camera,
        [colour](const LineEnd& a, const LineEnd& b) { polyRasterLine(a, b, colour, false); });
}

float polyDrawLine3D(const Vector& worldA, const Vector& worldB, int colour) {
    Vector a, b;
    worldToView(worldA, a);
    worldToView(worldB, b);
    return polyDrawLineViewFlat(a, b, colour);
}

float polyDrawLineView(const Vector& viewA, const Vector& viewB, int colourA, int colourB) {
    const Camera* camera = cameraGetCurrent();
    if (!camera) return 0;
    return drawViewLine({viewA, rgb15Of(colourA)}, {viewB, rgb15Of(colourB)}, *camera,
                        rasterGradient);
}

void polyDrawObjectLine(const Vector& relative, const Vector& world) {
    const Camera* camera = cameraGetCurrent();
    const Object3D* object = cameraGetObject(camera);
    if (!object) return;
    Vector start, end;
    matrixTransposeTransformVector(relative, object->orientation, start);
    matrixTransposeTransformVector(world - object->position, object->orientation, end);
    polyDrawLineViewFlat(start, end, colorRgb15ToIndex(0x7FFF));
}

void polyDrawEdge(const PolyVertex& a, const PolyVertex& b, int colour, bool flat) {
    polyRasterLine({{a.screenX, a.screenY, a.depth}, {}}, {{b.screenX, b.screenY, b.depth}, {}},
                   colour, flat);
}

// --- Beams --------------------------------------------------------------------------------------

bool polyDrawBeam3D(const Vector& worldA, const Vector& worldB, const Vector& colourA,
                    const Vector& colourB, float width, int flags) {
    constexpr float nearest = 128.0f;  // where the depth value begins
    const Camera* camera = cameraGetCurrent();
    if (!camera) return false;
    LineEnd a{{}, colourA}, b{{}, colourB};
    worldToView(worldA, a.at);
    worldToView(worldB, b.at);
    if (flags & beamClip) {
        if (std::max(a.at.z, b.at.z) <= nearest + 0.01f) return false;
        const bool seen = cutLine(a, b, [](const Vector& v) { return v.z - nearest; }) &&
                          cutLine(a, b, [](const Vector& v) { return v.z + v.x; }) &&
                          cutLine(a, b, [](const Vector& v) { return v.z - v.x; }) &&
                          cutLine(a, b, [](const Vector& v) { return v.z + v.y; }) &&
                          cutLine(a, b, [](const Vector& v) { return v.z - v.y; });
        if (!seen) return false;
    }
    if (a.at.z <= 0 || b.at.z <= 0) return false;
    // A beam along the view axis, as the streaks of a warp are, has only rounding across that.
    const Vector along = a.at - b.at;
    const bool endOn = std::hypot(along.x, along.y) < 0.1f * std::abs(along.z);
    Vector across = vectorCross(along, endOn ? a.at : Vector{0, 0, 1});
    if (vectorNormalize(across) == 0) return false;
    across *= width / 2;

    const ViewPixels view(*camera);
    const TargetViewOffsets offset = polyGetTargetViewOffsets();
    const auto corner = [&](const LineEnd& end, const Vector& side) {
        const Vector& c = end.colour;
        const auto byte = [](float value) {
            return static_cast<uint32_t>(std::lround(std::clamp(value, 0.0f, 1.0f) * 255));
        };
        D3DTLVERTEX v = lineVertex({view.project(end.at + side), {}}, view);
        v.sx += offset.x;
        v.sy += offset.y;
        v.color = 0xFF000000u | byte(c.x) << 16 | byte(c.y) << 8 | byte(c.z);
        v.specular = 0xFF000000u;
        return v;
    };
    const std::array vertices = {corner(a, -across), corner(a, across), corner(b, across),
                                 corner(b, -across)};
    return d3d_DrawPolygonGouraud(vertices) != 0;
}
