#include "game/ship/show/shimmer.h"

#include "base/log.h"
#include "base/state.h"
#include "engine3d/bufferaccess.h"
#include "engine3d/camera.h"
#include "engine3d/executelist.h"
#include "engine3d/object.h"
#include "engine3d/poly.h"
#include "engine3d/polyrender.h"
#include "engine3d/renderer.h"
#include "engine3d/sharedarray.h"
#include "engine3d/texture.h"
#include "engine3d/texturecache.h"
#include "engine3d/textureref.h"
#include "engine3d/viewspace.h"
#include "engine3d/viewstate.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/ship/show/starfield.h"
#include "math/fastmath.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace {

constexpr const char* meshName = "objects\\cloakobj.lwo";
constexpr size_t mostEffects = 32;
constexpr float rippleDepth = 200;

struct CloakEffect {
    int left, top, right, bottom;  // in the view
    int depth;
    float strength;

    int width() const { return right - left; }
    int height() const { return bottom - top; }
};

struct Shimmer {
    ObjectTree mesh;
    std::vector<Vector> flat;  // its points as loaded: x and y from -0.5 to 0.5
    // Polygons are drawn after all of a frame's are queued, so each effect has its own texture.
    std::vector<TextureRef> textures;
    std::vector<CloakEffect> effects;
};
ProgramState<Shimmer> shimmer;

float square(float x) { return x * x; }

// The square fades out toward its corners.
void prepare(Object3D& mesh) {
    objectUnsharePolygons(&mesh);
    mesh.points.unshare();
    objectSetRenderValue(&mesh, 2);
    objectSetVisibility(&mesh, 1);
    shimmer->flat.assign(mesh.points.begin(), mesh.points.end());
    mesh.pointWeights.clear();
    for (const Vector& point : shimmer->flat)
        mesh.pointWeights.push_back(
            2 * (square(0.5f - std::abs(point.x)) + square(0.5f - std::abs(point.y))));
    mesh.texCoords = SharedArray(std::vector<TexCoord>(mesh.vertexPoints.size()));
    for (Polygon& polygon : mesh.polygons) {
        polygon.set(PolygonFlag::transparent);
        polygon.kind = kindTranslucent;
        polygon.weight = 1;
    }
}

int textureFor(size_t effect) {
    auto& textures = shimmer->textures;
    while (textures.size() <= effect) {
        const int copy = copyTexture(textureAddRef(textures.front()));
        textures.emplace_back(copy);
        textureRelease(copy);
    }
    return textures[effect];
}

// Coarser than the screen, which blurs what is seen through the ship.
size_t chooseLevel(const TextureEntry& texture, const CloakEffect& effect) {
    constexpr size_t coarsest = 9;
    size_t level = 0;
    for (; level < coarsest && texture.levels[level + 1]; ++level) {
        const TextureLevel& picture = texture.levels[level];
        if (picture.width == 1 || picture.height == 1 || 2 * picture.width < effect.width() ||
            2 * picture.height < effect.height())
            break;
    }
    return level;
}

bool grab(TextureLevel& picture, const CloakEffect& effect, const ViewPixels& view) {
    const std::span<const uint16_t> toTexel = effectsScreenToTexture();
    const BufferAccess buffer(lockColour);
    const int left = view.left + effect.left, top = view.top + effect.top;
    if (!buffer || toTexel.empty() || !buffer.contains(left, top) ||
        !buffer.contains(left + effect.width() - 1, top + effect.height() - 1))
        return false;
    // The outer texels lie on the borders.
    const auto pixelOf = [](int texel, int texels, int pixels) {
        return std::min(texel * pixels / std::max(texels - 1, 1), pixels - 1);
    };
    auto texel = picture.texels.begin();
    for (int y = 0; y < picture.height; ++y) {
        const uint16_t* const row = buffer.row(top + pixelOf(y, picture.height, effect.height()));
        for (int x = 0; x < picture.width; ++x)
            *texel++ = toTexel[row[left + pixelOf(x, picture.width, effect.width())]];
    }
    return true;
}

// The square ends in the middle of the outer texels, or the filter would show the opposite border.
void layTexture(const TextureEntry& texture, const TextureLevel& picture) {
    const auto along = [](float share, int whole, int texels) {
        const auto count = static_cast<float>(texels);
        return (0.5f + share * (count - 1)) / count * static_cast<float>(whole);
    };
    Object3D& mesh = *shimmer->mesh;
    int vertex = 0;
    for (const uint16_t index : mesh.vertexPoints) {
        const Vector& point = shimmer->flat[index];
        mesh.texCoords[vertex++] = {along(0.5f + point.x, texture.width, picture.width),
                                    along(0.5f - point.y, texture.height, picture.height)};
    }
}

// Rings run outward once a second, and die away at the border.
float ripple(const Vector& point, int phase) {
    const int lag = static_cast<int>(8 * fastTurn * (square(point.x) + square(point.y)));
    return fastCos(phase + lag) * (1 - 2 * std::max(std::abs(point.x), std::abs(point.y)));
}

void shape(const CloakEffect& effect, const ViewPixels& view, float distance) {
    Object3D& mesh = *shimmer->mesh;
    const float perPixelX = distance / view.scaleX, perPixelY = distance / view.scaleY;
    const float width = static_cast<float>(effect.width()) * perPixelX;
    const float height = static_cast<float>(effect.height()) * perPixelY;
    const int phase = static_cast<int>(std::fmod(clockGetRealTime(), 1) * fastTurn);
    int index = 0;
    for (const Vector& point : shimmer->flat)
        mesh.points[index++] = {point.x * width, point.y * height,
                                ripple(point, phase) * effect.strength * rippleDepth};
    mesh.radius = std::max(width, height);
    mesh.radiusSquared = square(mesh.radius);
    const float middleX = static_cast<float>(effect.left + effect.right) / 2;
    const float middleY = static_cast<float>(effect.top + effect.bottom) / 2;
    viewToWorld(
        {(middleX - view.centreX) * perPixelX, (view.centreY - middleY) * perPixelY, distance},
        mesh.position);
    matrixTranspose(polyGetViewMatrix(), mesh.orientation);
}

void draw(CloakEffect effect, int textureId, const ViewPixels& view) {
    constexpr float depthScale = 4194176;
    const float depth = static_cast<float>(effect.depth) / 65536;
    const float distance = 1 / (0.0078125f - depth / depthScale) - rippleDepth;
    effect.left = std::max(effect.left, 0);
    effect.top = std::max(effect.top, 0);
    effect.right = std::min(effect.right, view.width);
    effect.bottom = std::min(effect.bottom, view.height);
    TextureEntry* const texture = textureGetEntry(textureId);
    if (!texture || effect.width() <= 0 || effect.height() <= 0 || distance <= 0 ||
        !std::isfinite(distance))
        return;

    d3d_Flush();
    const size_t level = chooseLevel(*texture, effect);
    if (!grab(texture->levels[level], effect, view)) return;
    d3d_RemoveTexture(textureGetIndexOffset(textureId, static_cast<int>(level)));
    layTexture(*texture, texture->levels[level]);
    shape(effect, view, distance);
    for (Polygon& polygon : shimmer->mesh->polygons) polygon.textureId = TextureRef(textureId);
    const PolyMipControls usual = std::exchange(
        polyMipControls(), {.byDistance = false, .detailReduction = static_cast<int>(level)});
    polyDrawObject(shimmer->mesh.get(), 0);
    polyMipControls() = usual;
}

}  // namespace

void cloakLoadMesh() {
    if (shimmer->mesh) return;
    ObjectTree mesh(objectLoad(meshName, 0, 0, 0));
    if (!mesh) return logMissing("model", meshName);
    const int id = mesh->polygons.empty() ? 0 : int{mesh->polygons[0].textureId};
    if (!textureGetEntry(id)) return logDataFault(meshName, 0, "", "it has no texture");
    prepare(*mesh);
    shimmer->textures.emplace_back(id);
    shimmer->mesh = std::move(mesh);
}

void cloakFreeMesh() { *shimmer = {}; }

void cloakAddEffect(int left, int top, int right, int bottom, int depth, float visibility) {
    if (shimmer->effects.size() < mostEffects)
        shimmer->effects.push_back({left, top, right, bottom, depth, (1 - visibility) * 0.9f});
    else
        debugPrint("Couldn't cloak ships, too many cloak effects already.\n");
}

void cloakDrawEffect() {
    const Camera* const camera = cameraGetCurrent();
    if (shimmer->mesh && camera && d3d_IsActive())
        for (size_t i = 0; i < shimmer->effects.size(); ++i)
            draw(shimmer->effects[i], textureFor(i), ViewPixels(*camera));
    shimmer->effects.clear();
}
