#include "game/ship/load/debris.h"

#include "base/log.h"
#include "base/random.h"
#include "base/state.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/core/options.h"
#include "game/ship/load/modelmarks.h"
#include "game/ship/ship.h"
#include "game/world/objects.h"
#include "math/fastmath.h"

#include <algorithm>
#include <numbers>

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr size_t mostBoxes = 16, mostTextures = 16;
constexpr std::string_view classFolders[debrisClassCount] = {
    "PANEL\\LARGE", "PANEL\\MEDIUM", "PANEL\\SMALL", "ROCK\\LARGE", "ROCK\\MEDIUM",
    "ROCK\\SMALL",  "SHIP\\LARGE",   "SHIP\\MEDIUM", "SHIP\\SMALL"};

struct Box {
    std::string folder;
    std::shared_ptr<DebrisSet> set;
};

// Where the next pieces start, in the world.
struct Source {
    Vector point, thrust, axis, across;  // the last two of length 1
    std::vector<TextureRef> textures;
};

struct Debris {
    std::vector<Box> boxes;
    Source source;
};
ProgramState<Debris> debris;

std::shared_ptr<DebrisSet> loadBox(std::string_view folder) {
    auto set = std::make_shared<DebrisSet>();
    for (size_t i = 0; i < debrisClassCount; ++i) {
        const std::string path =
            std::string("JUNKBOX\\").append(folder).append("\\").append(classFolders[i]) + "\\";
        for (const std::string& file : fileListSorted(path + "*.lwo")) {
            if (Object3D* const model = objectLoad(path + file, 0, 0, 0))
                set->models[i].emplace_back(model);
            else
                logMissing("model", path + file);
        }
    }
    if (std::ranges::all_of(set->models, [](const auto& models) { return models.empty(); }))
        logMissing("debris folder", folder);
    return set;
}

void pickTextures(const Resource& resource, std::vector<TextureRef>& textures) {
    constexpr int fewestPolygons = 7;
    constexpr Flags<PolygonFlag> seeThrough{PolygonFlag::transparent, PolygonFlag::alphaTexture};
    if (resource.paintObjects.empty()) return;
    const PaintRecord& area = resource.paintObjects[0];
    if (!area.object || area.polygons.empty() || area.object->polygons.size() < fewestPolygons)
        return;
    for (const int index : area.polygons) {
        const Polygon& polygon = area.object->polygons[index];
        const bool solid = polygon.has(PolygonFlag::luminous) || !polygon.flags.hasAny(seeThrough);
        if (solid && textureGetEntry(polygon.textureId)) textures.push_back(polygon.textureId);
        if (textures.size() == mostTextures) return;
    }
    if (textures.empty())
        debugPrint("No eligible textures on resource %s.\n", resource.name.c_str());
}

template <class T>
const T& pickOne(const std::vector<T>& all) {
    const auto index = static_cast<size_t>(randFloat(static_cast<float>(all.size())));
    return all[std::min(index, all.size() - 1)];
}

// The surfaces that the model leaves "Empty" get a piece of the hull.
void dress(Object3D& piece, const std::vector<TextureRef>& textures) {
    for (Polygon& polygon : piece.polygons) {
        if (!polygon.has(PolygonFlag::empty) || !polygon.has(PolygonFlag::textured)) continue;
        polygon.textureId = pickOne(textures);
        if (const TextureEntry* const entry = textureGetEntry(polygon.textureId)) {
            polygon.texWidthMinus1 = static_cast<uint8_t>(entry->width - 1);
            polygon.texHeightMinus1 = static_cast<uint8_t>(entry->height - 1);
        }
    }
}

Vector startPoint(const Source& source, float spread) {
    Vector offset = source.across * randFloat(spread);
    vectorRotateAxis(offset, source.axis, randFloat(2 * pi));
    return source.point + offset;
}

// Large pieces may be as slow as a third of the small ones.
Vector startVelocity(const Source& source, int debrisClass, float speedAngle) {
    const float slowedBy = randFloat(static_cast<float>(2 - debrisClass % 3) / 3);
    Vector velocity = source.thrust * (10 * (1 - slowedBy));
    vectorRotateAxis(velocity, source.across, randFloat(speedAngle));
    vectorRotateAxis(velocity, source.axis, randFloat(2 * pi));
    return velocity;
}

Location masked(Location location) {
    for (int& sector : location.sector) sector &= 3;
    for (int& system : location.system) system &= 31;
    return location;
}

}  // namespace

std::shared_ptr<DebrisSet> debrisFindOrLoadBox(std::string_view folder) {
    auto& boxes = debris->boxes;
    if (const auto box = std::ranges::find(boxes, folder, &Box::folder); box != boxes.end())
        return box->set;
    if (boxes.size() < mostBoxes)
        return boxes.emplace_back(Box{std::string(folder), loadBox(folder)}).set;
    logDataFault(folder, 0, "DebrisFolder", "Too much junk already loaded.");
    return boxes[0].set;
}

void debrisFreeAll() { *debris = {}; }

void debrisPickPolygons(const Vector& point, const Vector& direction, const Resource* resource,
                        const Object3D* object) {
    Source& source = debris->source = {};
    if (resource) pickTextures(*resource, source.textures);
    objectToWorld(source.point, object, point);
    objectDirectionToWorld(source.thrust, object, direction);
    source.axis = source.thrust == Vector() ? Vector{0, 0, 1} : vectorNormalized(source.thrust);
    vectorAnyPerpendicular(source.axis, source.across);
}

void debrisSpawn(int debrisClass, float amount, float spread, float speedAngle, float lifetime,
                 Ship* ship) {
    if (!ship->debrisSet) {
        debugPrint("Error:  %s has a debris emitter but no debris.\n", ship->name.c_str());
        return;
    }
    if (debrisClass < 0 || debrisClass >= debrisClassCount) {
        debugPrint("Box overflow:  unrecognized junkbox.\n");
        return;
    }
    const auto& models = ship->debrisSet->models[static_cast<size_t>(debrisClass)];
    const Source& source = debris->source;
    amount *= std::clamp(optionValues().debrisQuantityScale, 0.0f, 2.0f);
    for (long left = models.empty() ? 0 : std::lround(amount); left > 0; --left) {
        const Object3D* const model = pickOne(models).get();
        const Vector position = startPoint(source, spread * ship->Scale);
        WorldObject* const piece = objmgrWrap3DObject(model, ObjectType::debris);
        if (!piece) return;

        Object3D& object = *piece->object;
        shipSetupEmitters(nullptr, &object, ship);
        object.pivot = {};
        object.orientation = {};
        object.position = position;
        objectSetUserData(&object, -1);
        for (int axis = 0; axis < 3; ++axis) object.spin[axis] = randFloat(pi / 16);
        object.velocity =
            startVelocity(source, debrisClass, speedAngle) + vec3dToFloats(shipWorldVelocity(ship));
        piece->lifetime = static_cast<int>((randFloat(0.9f) + 0.2f) * lifetime * 1000);
        piece->location = masked(ship->location);
        if (!source.textures.empty()) dress(object, source.textures);
    }
}
