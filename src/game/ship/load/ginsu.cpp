#include "game/ship/load/ginsu.h"

#include "engine3d/objectlights.h"
#include "engine3d/scene.h"
#include "game/core/debug.h"

#include <algorithm>
#include <bit>
#include <optional>

namespace {

// A polygon that is to be added, and the one whose corners it takes.
struct Wound {
    Polygon polygon;
    int source = 0;
};

bool contains(std::string_view name, std::string_view word) { return name.find(word) != name.npos; }

std::optional<std::string_view> tagOf(std::string_view name) {
    const size_t mark = name.find('!');
    return mark == name.npos ? std::nullopt : std::optional(name.substr(mark + 1));
}

const Surface* findSurface(const Scene& scene, std::string_view name) {
    for (const Object3D* const object : scene.objects)
        for (const Surface& surface : object->surfaces)
            if (surface.name == name) return &surface;
    return nullptr;
}

// The number that a part of one object has in another, or -1.
int samePart(const Object3D& from, int part, const Object3D& to) {
    if (part < 0 || part >= std::min<ptrdiff_t>(objectMaxParts, std::ssize(from.partNames)))
        return -1;
    const auto found = std::ranges::find(to.partNames, from.partNames[static_cast<size_t>(part)]);
    const auto index = found - to.partNames.begin();
    return found != to.partNames.end() && index < objectMaxParts ? static_cast<int>(index) : -1;
}

// The broken surface depends on the same parts as the whole one, and appears with one of them.
bool fits(const Object3D& coarse, const Polygon& whole, const Object3D& fine,
          const Polygon& broken) {
    if (!broken.brokenPart ||
        std::popcount(whole.fixedParts) != std::popcount(broken.fixedParts) + 1)
        return false;
    bool appears = false;
    for (int part = 0; part < objectMaxParts; ++part) {
        if (!(whole.fixedParts >> part & 1)) continue;
        const int there = samePart(coarse, part, fine);
        if (there == broken.brokenPart - 1)
            appears = true;
        else if (there < 0 || !(broken.fixedParts >> there & 1))
            return false;
    }
    return appears;
}

// Shape and shading stay the coarse polygon's own.
Polygon dressed(Polygon polygon, const Object3D& coarse, const Object3D& fine,
                const Polygon& look) {
    const bool doubleSided = polygon.has(PolygonFlag::doubleSided);
    polygon.brokenPart = samePart(fine, look.brokenPart - 1, coarse) + 1;
    polygon.fixedParts = 0;
    for (int part = 0; part < objectMaxParts; ++part)
        if (const int here = samePart(fine, part, coarse); look.fixedParts >> part & 1 && here >= 0)
            polygon.fixedParts |= 1u << here;
    polygon.flags = look.flags;
    polygon.set(PolygonFlag::doubleSided, doubleSided);
    polygon.textureId = look.textureId;
    polygon.texWidthMinus1 = look.texWidthMinus1;
    polygon.texHeightMinus1 = look.texHeightMinus1;
    polygon.kind = look.kind;
    polygon.colour = look.colour;
    polygon.random = look.random;
    polygon.appearAfter = look.appearAfter;
    polygon.disappearAfter = look.disappearAfter;
    return polygon;
}

void collectWounds(const Scene& finest, const Object3D& coarse, const Surface& surface,
                   std::vector<Wound>& wounds) {
    const Surface* const duplicate = findSurface(finest, surface.name);
    const auto tag = tagOf(surface.name);
    if (!duplicate) debugPrint("No duplicate for surface %s found.\n", surface.name.c_str());
    if (duplicate && !tag) debugPrint("Bad surface name %s.\n", surface.name.c_str());
    if (!duplicate || !tag) return;

    const Polygon& whole = coarse.polygons[surface.polygonList[0]];
    for (const Object3D* const fine : finest.objects) {
        for (const Surface& other : fine->surfaces) {
            if (&other == duplicate || other.polygonList.empty() || tagOf(other.name) != tag)
                continue;
            const Polygon& look = fine->polygons[other.polygonList[0]];
            if (!fits(coarse, whole, *fine, look)) continue;
            for (const int index : surface.polygonList)
                wounds.push_back({dressed(coarse.polygons[index], coarse, *fine, look), index});
        }
    }
}

// The array by vertex slot, with the slots of each wound's source appended.
template <class T>
std::vector<T> extended(std::span<const T> slots, const Object3D& object,
                        const std::vector<Wound>& wounds) {
    std::vector<T> result(slots.begin(), slots.end());
    result.resize(static_cast<size_t>(object.vertexSlotCount()));
    for (const Wound& wound : wounds) {
        const Polygon& source = object.polygons[wound.source];
        for (int k = 0; k < source.vertexCount; ++k)
            result.push_back(result[static_cast<size_t>(source.firstSlot + k)]);
    }
    return result;
}

void append(Object3D& object, const std::vector<Wound>& wounds) {
    auto flags = extended<uint8_t>(object.vertexFlags, object, wounds);
    object.texCoords = SharedArray(extended<TexCoord>(object.texCoords, object, wounds));
    object.vertexNormals = SharedArray(extended<Vector>(object.vertexNormals, object, wounds));
    object.vertexPoints = SharedArray(extended<uint16_t>(object.vertexPoints, object, wounds));

    std::vector<Polygon> polygons(object.polygons.begin(), object.polygons.end());
    for (const Wound& wound : wounds) polygons.push_back(wound.polygon);
    object.polygons = SharedArray(std::move(polygons));
    objectPrepareVertexArrays(&object);
    object.vertexFlags = std::move(flags);
    objectPrelight(&object);
}

}  // namespace

void ginsuTieSurfaces(const Scene& finest, Scene& coarse) {
    for (size_t i = 0; i < coarse.objects.size(); ++i) {
        Object3D& object = *coarse.objects[i];
        if (const int first = (*coarse.info)[i].cloneOf; first >= 0) {
            const Object3D& original = *coarse.objects[static_cast<size_t>(first)];
            objectShareGeometry(&object, &original);
            object.vertexColours = original.vertexColours;
            object.vertexFlags = original.vertexFlags;
            continue;
        }
        std::vector<Wound> wounds;
        for (const Surface& surface : object.surfaces)
            if (!surface.polygonList.empty() && contains(surface.name, "FIXED") &&
                !contains(surface.name, "BROKEN"))
                collectWounds(finest, object, surface, wounds);
        if (!wounds.empty()) append(object, wounds);
    }
}
