#include "engine3d/objectsurfaces.h"

#include "base/log.h"
#include "base/random.h"
#include "base/text.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr int smallObjectPoints = 10;

struct Association {
    std::string_view word;
    uint8_t code;
};
constexpr Association associations[] = {
    {"Warp", 2},    {"Impulse", 3},   {"HvyDisr", 6},   {"SuperPhas", 4}, {"Phot", 5},
    {"HvyPhot", 6}, {"HvyPlas", 6},   {"MedPlas", 5},   {"LtPlas", 5},    {"Gplas", 5},
    {"Sensors", 7}, {"Power", 1},     {"QCB", 4},       {"AHvyDisr", 10}, {"ASuperPhas", 8},
    {"APhot", 9},   {"AHvyPhot", 10}, {"AHvyPlas", 10}, {"AMedPlas", 9},  {"ALtPlas", 9},
    {"AGPlas", 9},  {"AQcb", 8},
};
// By the first number in the name of a texture that shows such a resource.
constexpr uint8_t associationOfTexture[] = {0, 2, 3,  6, 4, 5,  6,  6, 5, 5, 5, 7,
                                            1, 4, 10, 8, 9, 10, 10, 9, 9, 9, 8};

// The parts of a text between any of the separators, without empty ones.
std::vector<std::string_view> pieces(std::string_view text, std::string_view separators) {
    std::vector<std::string_view> out;
    while (!text.empty()) {
        const size_t end = std::min(text.find_first_of(separators), text.size());
        if (end) out.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return out;
}

}  // namespace

void objectParseResourceAssociation(int& code, std::string_view name) {
    code = 0;
    const auto words = pieces(name, "[]");
    if (words.size() < 2) return;
    for (const Association& each : associations)
        if (textEqualNoCase(each.word, words[1])) code = each.code;
}

void objectAssociationFromIndex(int& code, int index) {
    const bool known = index >= 0 && index < static_cast<int>(std::size(associationOfTexture));
    code = known ? associationOfTexture[index] : 0;
}

namespace {

// What the name of a surface says about the parts of its polygons.
struct PartRules {
    uint32_t fixedParts = 0, paintParts = 0;
    int brokenPart = 0;
    float appearAfter = 0, disappearAfter = 1.0e37f;
};

bool namesParts(std::string_view name) {
    const auto digit = [](char c) { return c >= '0' && c <= '9'; };
    return name.size() >= 4 && digit(name[0]) && digit(name[1]) && digit(name[2]) && name[3] == '_';
}

PartRules partRules(Object3D* object, std::string_view name) {
    constexpr size_t maxTokens = 66;
    PartRules rules;
    if (!namesParts(name)) return rules;
    auto tokens = pieces(name.substr(4, name.find('!') - 4), "_");
    if (tokens.size() > maxTokens) tokens.resize(maxTokens);

    uint32_t current = 0;
    int last = 0;
    for (size_t i = 0; i < tokens.size(); ++i) {
        if (tokens[i] == "FIXED") {
            rules.fixedParts = current;
            if (!rules.paintParts) rules.paintParts = current;
            current = 0;
            last = 0;
        } else if (tokens[i] == "BROKEN") {
            rules.brokenPart = last + 1;
            if (i + 2 >= tokens.size()) continue;
            const auto middle = static_cast<float>(textLeadingDouble(tokens[i + 1]));
            const auto spread = static_cast<float>(textLeadingDouble(tokens[i + 2]));
            i += 2;
            // Two draws, one after the other: all machines in a game have to agree on them.
            rules.appearAfter = 0.1f * middle - 0.1f * spread + randFloat(0.2f * spread);
            rules.disappearAfter = middle - spread + rules.appearAfter;
            rules.disappearAfter += randFloat(2 * spread);
        } else if (tokens[i] == "PAINT") {
            rules.paintParts = current;
            current = 0;
            last = 0;
        } else {
            last = objectAddPart(object, tokens[i]);
            if (last < objectMaxParts) current |= uint32_t{1} << last;
        }
    }
    if (!rules.brokenPart && !rules.paintParts) rules.paintParts = current;
    return rules;
}

struct LoadedTexture {
    int id = 0, width = 0, height = 0;
    bool hasAlpha = false;
};

// A texture that shows a resource of the ship is named "nnkk.pcx", nn being the resource.
void associateByTexture(Surface& surface, std::string_view path) {
    constexpr size_t nameLength = 8;
    if (path.size() < nameLength) return;
    const auto number = textToNumber<int>(path.substr(path.size() - nameLength, 2));
    if (number) objectAssociationFromIndex(surface.association, *number);
}

// The caller releases the texture.
LoadedTexture loadTexture(Surface& surface) {
    LoadedTexture texture;
    std::string alpha;
    if (surface.flags.has(SurfaceFlag::alphaTexture) && !surface.alphaImage.empty())
        alpha = objectGetTexturePath() + surface.alphaImage;
    surface.flags.clear(SurfaceFlag::alphaTexture);
    std::string colour;
    if (!surface.colourImage.empty()) colour = objectGetTexturePath() + surface.colourImage;

    texture.id = textureLoad(colour, alpha, texture.width, texture.height);
    const TextureEntry* entry = textureGetEntry(texture.id);
    surface.flags.set(SurfaceFlag::colourTexture, entry != nullptr);
    if (!entry) {
        logLine("Unable to read texture for surface %s.", surface.name.c_str());
        return {};
    }
    surface.textureId = TextureRef(texture.id);
    texture.hasAlpha = entry->formatIndex != 0;
    if (entry->flags & textureColourModulated && !surface.association)
        associateByTexture(surface, colour);
    return texture;
}

void setUpPolygon(Polygon& polygon, const Surface& surface, const PartRules& rules,
                  const LoadedTexture& texture) {
    polygon.colour =
        0x80000000u | uint32_t{surface.red} << 16 | uint32_t{surface.green} << 8 | surface.blue;
    polygon.fixedParts = rules.fixedParts;
    polygon.brokenPart = rules.brokenPart;
    polygon.appearAfter = rules.appearAfter;
    polygon.disappearAfter = rules.disappearAfter;
    polygon.paintParts = rules.paintParts;
    polygon.specular = surface.specular;
    polygon.diffuse = surface.diffuse;
    polygon.luminosity = surface.luminosity;

    const bool described = surface.flags.has(SurfaceFlag::described);
    const bool transparent = surface.flags.has(SurfaceFlag::transparent);
    polygon.kind = described ? kindSmooth : kindFlat;
    if (texture.id) polygon.kind = kindTextured;
    if (transparent || texture.hasAlpha) polygon.kind = kindTranslucent;
    polygon.set(PolygonFlag::smooth, described);
    polygon.set(PolygonFlag::transparent, transparent);
    polygon.set(PolygonFlag::alphaTexture, texture.hasAlpha);
    polygon.set(PolygonFlag::doubleSided, surface.flags.has(SurfaceFlag::doubleSided));
    polygon.set(PolygonFlag::luminous, surface.flags.has(SurfaceFlag::luminous));

    const std::string& name = surface.name;
    const auto contains = [&](const char* word) { return name.find(word) != std::string::npos; };
    polygon.set(PolygonFlag::dilating, contains("DILATING"));
    polygon.set(PolygonFlag::steady, contains("###"));
    polygon.set(PolygonFlag::empty, name.starts_with("Empty"));
    if (name.starts_with("camera")) {
        polygon.set(PolygonFlag::camera);
        polygon.set(PolygonFlag::excluded);
    }
}

// --- Texture coordinates -----------------------------------------------------------------------

constexpr float turn = 2 * pi;

// An image lies on a surface in one of three ways, along an axis.
class TextureMap {
public:
    TextureMap(const Surface& surface, const LoadedTexture& texture)
        : surface_(surface),
          width_(static_cast<float>(texture.width)),
          height_(static_cast<float>(texture.height)) {
        const int axis = surface.mapFlags & 7;
        axis_ = axis == mapAxisX ? 0 : axis == mapAxisY ? 1 : 2;
        planar_ = surface.mapFlags & mapPlanar;
        cylindrical_ = !planar_ && surface.mapFlags & mapCylindrical;
    }

    void apply(const Object3D* object, Polygon& polygon) const;

private:
    struct Corner {
        float u = 0, v = 0;
        bool onAxis = false;  // where every u is as good as any other
        bool negativeU = false, negativeV = false;
    };
    Corner place(const Vector& point) const;
    static float quotient(float a, float b) { return b == 0 ? 0 : a / b; }
    static void closeSeam(std::span<Corner> corners, float Corner::*value, float wrap);
    static void scale(std::span<Corner> corners, float Corner::*value, bool Corner::*negative,
                      float size);

    const Surface& surface_;
    float width_, height_;
    int axis_;
    bool planar_, cylindrical_;
};

TextureMap::Corner TextureMap::place(const Vector& point) const {
    constexpr float nothing = 0.0001f;
    Vector p = point - surface_.texCentre;
    for (int axis = 0; axis < 3; ++axis)
        if (std::abs(p[axis]) < nothing) p[axis] = 0;
    const Vector& size = surface_.texSize;

    Corner corner;
    if (planar_) {
        const int across = axis_ == 0 ? 2 : 0, down = axis_ == 1 ? 2 : 1;
        corner.u = quotient(p[across], size[across]) + 0.5f;
        corner.v = 0.5f - quotient(p[down], size[down]);
    } else {
        // Seen along the axis: sideways, toward the image's middle, and along it.
        const Vector around = axis_ == 0   ? Vector{p.z, -p.y, p.x}
                              : axis_ == 1 ? Vector{-p.x, p.z, p.y}
                                           : Vector{-p.x, -p.y, p.z};
        const auto [n, d, h] = around;
        corner.onAxis = n == 0 && d == 0;
        if (cylindrical_) {
            float angle = 0;
            if (d > 0) angle = -std::atan(n / d);
            if (d < 0) angle = pi - std::atan(n / d);
            if (d == 0 && n != 0) angle = n < 0 ? pi / 2 : -pi / 2;
            corner.u = (1 - angle / turn) * surface_.wrapU;
            corner.v = 0.5f - quotient(h, size[axis_]);
        } else {
            corner.u = (1 + std::atan2(n, d) / turn) * surface_.wrapU;
            corner.v = (pi / 2 - std::atan2(h, std::hypot(n, d))) / pi * surface_.wrapV;
        }
    }
    corner.negativeU = corner.u < 0;
    corner.negativeV = corner.v < 0;
    return corner;
}

// Where an image meets itself, the corners behind the seam go on counting.
void TextureMap::closeSeam(std::span<Corner> corners, float Corner::*value, float wrap) {
    float low = 1000, high = -1000;
    for (const Corner& corner : corners) {
        if (corner.onAxis) continue;
        low = std::min(low, corner.*value);
        high = std::max(high, corner.*value);
    }
    if (high - low < wrap / 2) return;
    for (Corner& corner : corners)
        if (high - corner.*value >= wrap / 2) corner.*value += wrap;
}

void TextureMap::scale(std::span<Corner> corners, float Corner::*value, bool Corner::*negative,
                       float size) {
    float lowest = 0;
    bool below = false;
    for (Corner& corner : corners) {
        corner.*value *= size;
        if (corner.*value == size) corner.*value -= 1.0f / 65536;
        if (!(corner.*negative)) continue;
        lowest = below ? std::min(lowest, corner.*value) : corner.*value;
        below = true;
    }
    if (!below) return;
    const float shift = std::trunc((size - lowest - 1) / size) * size;
    for (Corner& corner : corners) corner.*value += shift;
}

void TextureMap::apply(const Object3D* object, Polygon& polygon) const {
    Corner storage[maxPolygonVertices];
    const std::span corners(storage, polygon.vertexCount);
    float lowU = 1000;
    for (size_t k = 0; k < corners.size(); ++k) {
        corners[k] = place(object->point(polygon, static_cast<int>(k)));
        if (!corners[k].onAxis) lowU = std::min(lowU, corners[k].u);
    }
    for (Corner& corner : corners)
        if (corner.onAxis) corner.u = std::trunc(lowU) + 0.5f;

    if (!planar_) {
        closeSeam(corners, &Corner::u, std::abs(surface_.wrapU));
        if (!cylindrical_) closeSeam(corners, &Corner::v, std::abs(surface_.wrapV));
    }
    scale(corners, &Corner::u, &Corner::negativeU, width_);
    scale(corners, &Corner::v, &Corner::negativeV, height_);
    for (size_t k = 0; k < corners.size(); ++k)
        object->texCoords[polygon.firstSlot + static_cast<int>(k)] = {corners[k].u, corners[k].v};

    const Vector& velocity = surface_.texVelocity;
    if (planar_) {
        polygon.texVelocityU = velocity[axis_ == 0 ? 2 : 0];
        polygon.texVelocityV = velocity[axis_ == 1 ? 2 : 1];
    } else if (cylindrical_) {
        polygon.texVelocityV = velocity[axis_];
    }
}

void setTexture(const Object3D* object, Polygon& polygon, const Surface& surface,
                const LoadedTexture& texture) {
    polygon.set(PolygonFlag::textured);
    polygon.textureId = TextureRef(texture.id);
    polygon.texWidthMinus1 = static_cast<uint8_t>(texture.width - 1);
    polygon.texHeightMinus1 = static_cast<uint8_t>(texture.height - 1);
    const int axis = surface.mapFlags & 7;
    polygon.set(PolygonFlag::axisX, axis == mapAxisX);
    polygon.set(PolygonFlag::axisY, axis == mapAxisY);
    polygon.set(PolygonFlag::axisZ, axis == mapAxisZ);
    TextureMap(surface, texture).apply(object, polygon);
}

}  // namespace

void objectBuildTextureHeap(Object3D* object) {
    constexpr Flags<SurfaceFlag> textured{SurfaceFlag::alphaTexture, SurfaceFlag::colourTexture};
    if (std::any_of(object->surfaces.begin(), object->surfaces.end(),
                    [&](const Surface& surface) { return surface.flags.hasAny(textured); }))
        object->texCoords = SharedArray<TexCoord>(
            std::vector<TexCoord>(static_cast<size_t>(object->vertexSlotCount())));

    for (Surface& surface : object->surfaces) {
        const int random = randNext();
        const PartRules rules = partRules(object, surface.name);
        if (surface.name.find("DYNAMIC") != std::string::npos)
            object->flags.set(ObjectFlag::dynamic);
        LoadedTexture texture;
        if (surface.flags.hasAny(textured)) {
            if (object->points.size() <= smallObjectPoints)
                object->flags.set(ObjectFlag::smallTextured);
            texture = loadTexture(surface);
        }
        for (int index : surface.polygonList) {
            Polygon& polygon = object->polygons[index];
            polygon.random = random;
            setUpPolygon(polygon, surface, rules, texture);
            if (texture.id) setTexture(object, polygon, surface, texture);
        }
        textureRelease(texture.id);
    }
}
