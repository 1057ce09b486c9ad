#include "game/ship/load/model.h"

#include "base/log.h"
#include "base/text.h"
#include "engine3d/objectlights.h"
#include "engine3d/scene.h"
#include "game/core/debug.h"
#include "game/ship/load/classes.h"
#include "game/ship/load/ginsu.h"
#include "game/ship/load/modelmarks.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/ship.h"
#include "game/sound/soundlib.h"
#include "game/weapon/effects/pointmgr.h"
#include "math/dvector.h"

#include <algorithm>

namespace {

float wantedScale(const Ship& ship) { return ship.Scale == 0 ? 1 : ship.Scale; }

// Ships share a scene only when they would have loaded the same one.
std::string cacheName(const Ship& ship, std::string_view model, const DetailLevel& level) {
    std::string name = textLower(model) + "-" + level.prefix + textFormat("*%a", wantedScale(ship));
    for (const AnimationSequence& sequence : ship.sequences) name += " " + sequence.file;
    return name;
}

bool loadScene(const Ship& ship, DetailLevel& level) {
    for (const AnimationSequence& sequence : ship.sequences) {
        const std::string file = shipResolveSequenceFile(&ship, level.prefix, sequence.file);
        soundServiceAll();
        Scene* const scene = sceneLoadEx(level.scene, file, ship.texturePath);
        soundServiceAll();
        if (!scene) {
            logMissing("animation", file);
            return false;
        }
        level.scene = scene;
    }
    sceneApplyFrame(level.scene);
    return true;
}

void copySize(const Object3D& from, Object3D& to) {
    to.radius = from.radius;
    to.radiusSquared = from.radiusSquared;
}

void scaleScene(Scene& scene, float factor) {
    sceneScale(&scene, factor);
    sceneApplyFrame(&scene);
    objectComputeBounds(scene.root);
}

// All that scaling changes becomes the scene's own. Its objects stay: mounts and systems know them.
void unshareScene(Scene& scene) {
    scene.cacheSlot = -1;
    for (SceneAnimation& animation : scene.animations)
        animation.tracks = std::make_shared<std::vector<SceneTrack>>(*animation.tracks);
    for (size_t i = 0; i < scene.objects.size(); ++i) {
        Object3D& object = *scene.objects[i];
        if (const int first = (*scene.info)[i].cloneOf; first >= 0) {
            const Object3D* const original = scene.objects[static_cast<size_t>(first)];
            objectShareGeometry(&object, original);
            object.attachedLights = original->attachedLights;
            continue;
        }
        object.points.unshare();
        objectUnsharePolygons(&object);
        if (object.attachedLights)
            object.attachedLights =
                std::make_shared<std::vector<AttachedLight>>(*object.attachedLights);
    }
}

// The points that were read from the model follow it.
void scaleMarks(Ship& ship, float factor) {
    ship.eyePoint *= factor;
    ship.tractorStart *= factor;
    for (WeaponGroup& group : ship.weaponGroups)
        for (WeaponMount& mount : group.mounts) mount.position *= factor;
    for (FighterBay& bay : ship.fighterBays) {
        bay.start *= factor;
        bay.direction *= factor;
    }
    for (const DetailLevel& level : ship.scenes) pointmgrDetachObject(level.scene->root);
    shipSetupAllEmitters(&ship);
}

void scaleModel(Ship& ship, float factor) {
    if (!ship.scene) return objectScale(ship.object, factor, factor, factor);
    for (const DetailLevel& level : ship.scenes) {
        unshareScene(*level.scene);
        scaleScene(*level.scene, factor);
    }
    copySize(*ship.scene->root, *ship.object);
    ship.object->boxMin *= factor;
    ship.object->boxMax *= factor;
    scaleMarks(ship, factor);
}

void measure(PaintRecord& record) {
    const Object3D& object = *record.object;
    DVector centre, normal;
    int vertices = 0;
    for (const int index : record.polygons) {
        const Polygon& polygon = object.polygons[index];
        if (polygon.has(PolygonFlag::excluded)) continue;
        for (int k = 0; k < polygon.vertexCount; ++k) centre += DVector(object.point(polygon, k));
        vertices += polygon.vertexCount;
        normal += DVector(polygon.normal);
    }
    record.centre = vertices ? vec3dToFloats(centre * (1.0 / vertices)) : Vector();
    const bool hasSide = dvectorNormalize(normal) > 0.0001;
    record.normal = hasSide ? vec3dToFloats(normal) : Vector{0, 0, 1};
    record.cone = hasSide ? 1 : -1;
    for (const int index : record.polygons)
        record.cone =
            std::clamp(vectorDot(record.normal, object.polygons[index].normal), -1.0, record.cone);
}

}  // namespace

bool shipLoadAnimations(Ship* ship, std::string_view model) {
    if (ship->sequences.empty()) return false;
    if (ship->scenes.empty()) ship->scenes.emplace_back();
    std::ranges::stable_sort(ship->scenes, {}, &DetailLevel::distance);

    std::vector<DetailLevel*> fromFiles;
    for (DetailLevel& level : ship->scenes) {
        if (sceneFindCached(cacheName(*ship, model, level), level.scene)) continue;
        if (!loadScene(*ship, level)) return false;
        fromFiles.push_back(&level);
    }
    ship->modelScale = wantedScale(*ship);
    for (const DetailLevel* const level : fromFiles) {
        if (level != &ship->scenes[0]) ginsuTieSurfaces(*ship->scenes[0].scene, *level->scene);
        scaleScene(*level->scene, ship->modelScale);
        sceneAddCached(cacheName(*ship, model, *level), level->scene);
    }

    for (AnimationSequence& sequence : ship->sequences) {
        sequence.mode = sequence.file.starts_with('-') ? -1 : 1;
        if (sequence.mode < 0) sequence.file.erase(0, 1);
    }
    ship->scene = ship->scenes[0].scene;
    return true;
}

std::string shipResolveSequenceFile(const Ship* ship, std::string_view prefix,
                                    std::string_view text) {
    // Sequences may name each other in a ring.
    for (size_t step = 0; step <= ship->sequences.size(); ++step) {
        if (text.starts_with('-') || text.starts_with('+')) text.remove_prefix(1);
        const int named = shipFindSequence(ship, text);
        if (named < 0 || step == ship->sequences.size()) break;
        text = ship->sequences[static_cast<size_t>(named)].file;
    }
    return std::string(prefix).append(text);
}

void shipCreateModelObject(Ship* ship) {
    Object3D* const object = ship->object = objectCreate();
    for (const Object3D* const part : ship->scenes[0].scene->objects) {
        if (part->lights.empty()) continue;
        if (!object->lights.empty()) debugPrint("Light memory leak!!!");
        for (Light* const light : std::exchange(object->lights, {})) lightFree(light);
        for (const Light* const light : part->lights) object->lights.push_back(lightCopy(light));
    }
    objectSetUserData(object, -1);
    shipSetAnimation(ship, "default");
    const Object3D& root = *ship->scene->root;
    copySize(root, *object);
    object->boxMin = root.boxMin;
    object->boxMax = root.boxMax;
}

int shipFindSequence(const Ship* ship, std::string_view name) {
    for (size_t i = 0; i < ship->sequences.size(); ++i)
        if (textEqualNoCase(ship->sequences[i].name, name)) return static_cast<int>(i);
    return -1;
}

void shipSetAnimation(Ship* ship, std::string_view name) {
    Scene* const scene = ship->scene;
    if (!scene) return;
    if (const int index = shipFindSequence(ship, name); index >= 0) {
        const AnimationSequence& shown =
            ship->sequences[static_cast<size_t>(scene->currentAnimation)];
        const AnimationSequence& wanted = ship->sequences[static_cast<size_t>(index)];
        if (!textEqualNoCase(shown.name, name)) {
            const SceneAnimation before = *scene->current();
            sceneSetAnimation(scene, index, wanted.mode);
            // The same motion under another name goes on where it is.
            if (textEqualNoCase(shown.file, wanted.file) && shown.mode == wanted.mode) {
                scene->current()->currentFrame = before.currentFrame;
                scene->current()->elapsedMs = before.elapsedMs;
            }
        }
    }
    sceneApplyFrame(scene);
}

float shipGetModelRadius(const Ship* ship) { return ship->scene ? ship->scene->root->radius : 0; }

void shipSetScale(Ship* ship, float scale) {
    ship->Scale = scale;
    shipApplyScale(ship);
    if (ship->object) ship->radius = ship->object->radius;
}

void shipApplyScale(Ship* ship) {
    if (ship->Scale == 0 || !ship->object) return;
    if (!shipClassFindByFile(ship->fileName)) {
        debugPrint("CAN'T FIND PATH INDEX TO SCALE SHIP!\n");
        return;
    }
    if (const float before = std::exchange(ship->modelScale, ship->Scale); before != ship->Scale) {
        scaleModel(*ship, ship->Scale / before);
        for (const auto& system : ship->resources) resourceScaleDamageAreas(system.get());
    }
    if (ShieldMesh* const mesh = ship->shield.get(); mesh && mesh->scale != ship->Scale) {
        const float factor = ship->Scale / std::exchange(mesh->scale, ship->Scale);
        objectScale(mesh->object.get(), factor, factor, factor);
    }
}

void resourceScaleDamageAreas(Resource* resource) {
    for (PaintRecord& record : resource->paintObjects)
        if (record.object) measure(record);
    for (const auto& child : resource->children) resourceScaleDamageAreas(child.get());
}
