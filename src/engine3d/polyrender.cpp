#include "engine3d/polyrender.h"

#include "base/random.h"
#include "base/state.h"
#include "engine3d/camera.h"
#include "engine3d/executelist.h"
#include "engine3d/library.h"
#include "engine3d/object.h"
#include "engine3d/prepared.h"
#include "engine3d/renderer.h"
#include "engine3d/texture.h"
#include "engine3d/texturecache.h"
#include "engine3d/viewstate.h"
#include "Wbx/color.h"
#include "Wbx/video.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <utility>
#include <vector>

namespace {

constexpr int noOverride = -1;
constexpr float standardScale = 682;  // pixels of a unit at distance 1, in the main view

struct Renderers {
    int level = 6;
    int colourOverride = noOverride;
    bool ownWireColours = false;
    PolyMipControls mip, savedMip;
    float mipDistanceScale = 1;
    bool ripples = false;
    int rippleShift = 0, rippleIndex = 0;
    DecorRandom random;
    std::vector<D3DTLVERTEX> vertices;
};
ProgramState<Renderers> renderers;

// --- Vertices -----------------------------------------------------------------------------------

struct BaseColour {
    float red = 255, green = 255, blue = 255;
};

BaseColour baseColour(uint32_t word) {
    int red = static_cast<int>(word >> 16 & 0xFF), green = static_cast<int>(word >> 8 & 0xFF);
    int blue = static_cast<int>(word & 0xFF);
    if (!(word & 0x80000000u))
        d3d_UnpackColour(screenColor16[word & 0xFF], screenFormat, red, green, blue);
    return {static_cast<float>(red), static_cast<float>(green), static_cast<float>(blue)};
}

int paletteIndex(uint32_t word) {
    if (!(word & 0x80000000u)) return static_cast<int>(word & 0xFF);
    return colorRgb15ToIndex(
        static_cast<int>((word >> 19 & 31) << 10 | (word >> 11 & 31) << 5 | (word >> 3 & 31)));
}

// Scripts can send things so far away that their light is no number any more: it counts as none.
uint32_t channel(float base, float light) {
    return light > 0 ? static_cast<uint32_t>(base * std::min(light, 1.0f)) : 0;
}

uint32_t alphaByte(float alpha) {
    return alpha >= 1 ? 255 : static_cast<uint32_t>(std::max(alpha, 0.0f) * 255.999f);
}

// As the device takes them; valid until the next call.
std::vector<D3DTLVERTEX>& polyBuildHardwareVertices(const PreparedPolygon& polygon, bool textured) {
    const Camera& camera = *cameraGetCurrent();
    const BaseColour base = textured ? BaseColour{} : baseColour(polygon.colour);
    const float left = static_cast<float>(camera.screenXScaled) + polygon.offset.x;
    const float top = static_cast<float>(camera.screenYScaled) + polygon.offset.y;
    // Never 0, which would stand for a vertex without fog of its own.
    const auto fog =
        static_cast<uint32_t>(polygon.overlay ? 255 : std::clamp(2 * polygon.fogAlpha, 1, 255));
    const float perTexelU = 1 / static_cast<float>(polygon.textureWidth);
    const float perTexelV = 1 / static_cast<float>(polygon.textureHeight);

    std::vector<D3DTLVERTEX>& out = renderers->vertices;
    out.resize(polygon.vertices.size());
    D3DTLVERTEX* to = out.data();
    for (const PolyVertex& v : polygon.vertices) {
        to->sx = left + v.screenX;
        to->sy = top + v.screenY;
        to->sz = v.depth * (1 / 32767.5f);
        // The perspective weight comes from the distance itself: the depth may have been moved.
        to->rhw = v.view.z > 0 ? 128 / v.view.z : 1 - to->sz;
        to->color = alphaByte(v.alpha) << 24 | channel(base.red, v.colour.x) << 16 |
                    channel(base.green, v.colour.y) << 8 | channel(base.blue, v.colour.z);
        to->specular = fog << 24;
        to->tu = v.u * perTexelU;
        to->tv = v.v * perTexelV;
        ++to;
    }
    return out;
}

// --- Textures -----------------------------------------------------------------------------------

// Which of the texture's levels to draw: a smaller copy, or a frame.
int polySelectMipLevel(const PreparedPolygon& polygon, const TextureEntry& texture) {
    const auto& levels = texture.levels;
    const auto nearestBefore = [&](int level) {
        while (level > 0 && !levels[static_cast<size_t>(level)]) --level;
        return level;
    };
    if (texture.flags & textureCycling) {
        const double now = objectLibServices().frameStartTime();
        const int frame = polygon.randomFrames
                              ? renderers->random.next()
                              : static_cast<int>(std::fmod(now, 4096) * 16) + polygon.framePhase;
        return nearestBefore(frame & 15);
    }
    int width = polygon.textureWidth, height = polygon.textureHeight;
    int level = width < 9 || height <= 8 ? 0 : renderers->mip.detailReduction;
    width >>= level;
    height >>= level;
    const auto halve = [&] {
        ++level;
        width /= 2;
        height /= 2;
    };
    if (polygon.mipByDistance && !polygon.vertices.empty()) {
        float z = std::abs(polygon.vertices[0].view.z) * renderers->mipDistanceScale;
        const auto distances = polygon.mipDistances;
        if (!distances.empty()) {
            // The table is for the main view on a small screen: what is seen larger is nearer.
            z *= standardScale / cameraGetCurrent()->scaleXScaled;
            while (static_cast<size_t>(level) < distances.size() &&
                   distances[static_cast<size_t>(level)] < z && width > 1 && height > 1)
                halve();
        } else {
            for (float q = z / 65536 * 1.5f; q > 3 && width > 1 && height > 1; q *= 0.125f) halve();
        }
    }
    return nearestBefore(std::min(level, textureOpaqueLevel - 1));
}

void drawTextured(const PreparedPolygon& polygon, const TextureEntry& texture, int level,
                  bool translucent) {
    const TextureLevel& picture = texture.levels[static_cast<size_t>(level)];
    TextureSource source;
    source.key = texture.keyBase + level;
    source.width = picture.width;
    source.height = picture.height;
    source.stride = picture.width;
    source.formatIndex = texture.formatIndex;
    source.textureId = polygon.textureId;
    source.texels = picture.texels.data();
    const auto& vertices = polyBuildHardwareVertices(polygon, true);
    if (texture.flags & textureColourModulated)
        d3d_DrawPolygonTexturedAlpha(vertices, polygon.lightColour, source);
    else if (texture.formatIndex || translucent)
        d3d_DrawTriangles(vertices, source);
    else
        d3d_DrawPolygonTextured(vertices, source);
}

// --- The six renderers --------------------------------------------------------------------------

void polyRenderNothing(const PreparedPolygon&) {}

// Only depth, for what is drawn into the 8-bit buffer later.
void polyRenderPoints(const PreparedPolygon& polygon) {
    const Camera* camera = cameraGetCurrent();
    for (const PolyVertex& v : polygon.vertices) {
        const int x = static_cast<int>(std::floor(v.screenX + 0.5f));
        const int y = static_cast<int>(std::floor(v.screenY + 0.5f));
        if (x < 0 || x >= camera->width || y < 0 || y >= camera->height) continue;
        if (static_cast<size_t>(y) >= camera->depthRows.size()) continue;
        uint32_t& there = camera->depthRows[static_cast<size_t>(y)][x];
        there = std::min(there, depthFixed(v.depth));
    }
}

void polyRenderWireframe(const PreparedPolygon& polygon) {
    // Without a colour wires don't show: so the player's own hull is drawn while the eye sits in
    // it.
    int colour = renderers->colourOverride;
    if (colour == noOverride && renderers->ownWireColours) colour = paletteIndex(polygon.colour);
    if (colour == noOverride) return;
    const auto& vertices = polygon.vertices;
    for (size_t i = 0; i < vertices.size(); ++i)
        polyDrawEdge(vertices[i], vertices[(i + 1) % vertices.size()], std::abs(colour),
                     colour < 0);
}

void polyRenderFlat(const PreparedPolygon& polygon) {
    if (d3d_IsActive()) d3d_DrawPolygonFlat(polyBuildHardwareVertices(polygon, false));
}

void polyRenderShaded(const PreparedPolygon& polygon) {
    if (d3d_IsActive()) d3d_DrawPolygonGouraud(polyBuildHardwareVertices(polygon, false));
}

void polyRenderTextured(const PreparedPolygon& polygon) {
    if (!d3d_IsActive()) return;
    if (const TextureEntry* texture = textureGetEntry(polygon.textureId))
        drawTextured(polygon, *texture, polySelectMipLevel(polygon, *texture), false);
    else
        polyRenderShaded(polygon);
}

using Renderer = void (*)(const PreparedPolygon&);
constexpr Renderer none = polyRenderNothing, points = polyRenderPoints, wires = polyRenderWireframe,
                   flat = polyRenderFlat, shaded = polyRenderShaded, textured = polyRenderTextured,
                   translucent = polyRenderTranslucent;

// By render level and kind.
constexpr Renderer rendererTable[7][6] = {
    {none, none, none, none, none, none},
    {points, points, points, points, points, points},
    {points, wires, wires, wires, wires, wires},
    {points, wires, flat, flat, flat, flat},
    {points, wires, flat, shaded, shaded, translucent},
    {points, wires, flat, shaded, textured, translucent},
    {points, wires, flat, shaded, textured, translucent},
};

}  // namespace

void polyRender(const PreparedPolygon& polygon) {
    rendererTable[renderers->level][std::clamp(polygon.kind, 0, 5)](polygon);
}

void polyRenderTranslucent(const PreparedPolygon& polygon) {
    if (!cameraGetCurrent()) return;
    const TextureEntry* texture = textureGetEntry(polygon.textureId);
    int level = 0;
    if (texture) {
        const bool opaque =
            std::ranges::all_of(polygon.vertices, [](const PolyVertex& v) { return v.alpha >= 1; });
        if (((texture->flags & textureColourModulated) && opaque) || texture->formatIndex == 1) {
            polyRenderTextured(polygon);
            return;
        }
        level = polySelectMipLevel(polygon, *texture);
    }
    if (cameraGetBuffer()) polyQueuePolygon(polygon, level);
}

void polyDrawDeferredPolygon(const PreparedPolygon& polygon, int mipLevel) {
    if (!d3d_IsActive()) return;
    if (polygon.textureId && renderers->level > 4) {
        // A texture that went in the meantime leaves nothing to draw.
        if (const TextureEntry* texture = textureGetEntry(polygon.textureId))
            drawTextured(polygon, *texture, mipLevel, true);
    } else {
        d3d_DrawPolygonTranslucent(polyBuildHardwareVertices(polygon, false));
    }
}

void polySetRenderLevel(int level) { renderers->level = std::clamp(level, 0, 6); }
int polyGetRenderLevel() { return renderers->level; }
void polySetColourOverride(int colour) { renderers->colourOverride = colour; }
void polySetOwnWireColours(bool on) { renderers->ownWireColours = on; }

PolyMipControls& polyMipControls() { return renderers->mip; }
float& polyMipDistanceScale() { return renderers->mipDistanceScale; }
void polySaveMipControls() {
    renderers->savedMip = std::exchange(renderers->mip, {.byDistance = false});
}
void polyRestoreMipControls() { renderers->mip = renderers->savedMip; }

void objectComputeMipDistances(Object3D* object) {
    // Texels of a unit, on average over the surface.
    double texels = 0, surface = 0;
    for (const Polygon& polygon : object->polygons) {
        if (!polygon.textureId || polygon.vertexCount < 3 || object->texCoords.empty()) continue;
        const TexCoord& t0 = object->texCoords[polygon.firstSlot];
        const Vector& p0 = object->point(polygon, 0);
        for (int k = 2; k < polygon.vertexCount; ++k) {
            const TexCoord& t1 = object->texCoords[polygon.firstSlot + k - 1];
            const TexCoord& t2 = object->texCoords[polygon.firstSlot + k];
            texels += std::abs((t1.u - t0.u) * (t2.v - t0.v) - (t2.u - t0.u) * (t1.v - t0.v));
            surface += vectorLength(
                vectorCross(object->point(polygon, k - 1) - p0, object->point(polygon, k) - p0));
        }
    }
    object->mipDistances.clear();
    if (texels <= 0 || surface <= 0) return;
    constexpr double bearable = 1.6;  // texels on a pixel, with the device's filter
    double distance = bearable * standardScale / std::sqrt(texels / surface);
    for (int level = 0; level < 8; ++level, distance *= 2)
        object->mipDistances.push_back(static_cast<float>(distance));
}

// --- Ripple -------------------------------------------------------------------------------------

namespace {

// One wave, as parts of the texture's side.
const auto waves = [] {
    std::array<float, 256> table{};
    for (size_t n = 0; n < table.size(); ++n)
        table[n] = static_cast<float>(
            (std::cos(2 * std::numbers::pi * static_cast<double>(n) / 256) + 1) / 64);
    return table;
}();

}  // namespace

void polySetRipple(int shift, int amplitudeIndex) {
    renderers->ripples = true;
    renderers->rippleShift = std::clamp(shift, 0, 31);
    renderers->rippleIndex = std::clamp(amplitudeIndex, 0, 9);
}

void polyClearRipple() { renderers->ripples = false; }

void polyGetRipple(int& shift, int& amplitudeIndex) {
    shift = renderers->ripples ? renderers->rippleShift : -1;
    amplitudeIndex = renderers->ripples ? renderers->rippleIndex : -1;
}

void polyApplyRipple(PreparedPolygon& polygon) {
    if (!renderers->ripples) return;
    const float amplitude = std::ldexp(1.0f, -renderers->rippleIndex);
    for (PolyVertex& v : polygon.vertices) {
        const int a = static_cast<int>(std::lround(v.u)) + d3d_FrameCounter();
        const int b = static_cast<int>(std::lround(v.v));
        const int n = b * 25 + (a * 27 >> renderers->rippleShift);
        v.u += static_cast<float>(polygon.textureWidth) * waves[n & 255] * amplitude;
        v.v += static_cast<float>(polygon.textureHeight) * waves[(n + 64) & 255] * amplitude;
    }
}
