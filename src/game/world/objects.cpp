#include "game/world/objects.h"

#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/camera.h"
#include "engine3d/objecthit.h"
#include "engine3d/objectreader.h"
#include "engine3d/poly.h"
#include "engine3d/scene.h"
#include "engine3d/viewspace.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/core/frametime.h"
#include "game/picture/icons.h"
#include "game/picture/images.h"
#include "game/ship/handles.h"
#include "game/ship/show/effects.h"
#include "game/weapon/effects/pointmgr.h"
#include "game/world/galaxy/loading.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/sysfile.h"
#include "game/world/viewcamera.h"

#include <algorithm>
#include <utility>

namespace {

constexpr size_t longestName = 31;
constexpr int coronaStepMs = 125;
constexpr int explosionOdds = 1023;  // in 32768
constexpr float farthestPick = 1.0e8f;

struct Manager {
    bool setUp = false;
    std::vector<std::unique_ptr<WorldObject>> list;
    std::array<ObjectCallback, 32> deleteCallbacks{};
};
ProgramState<Manager> manager;

// --- The list -----------------------------------------------------------------------------------

auto placeOf(const WorldObject* object) {
    return std::ranges::find(manager->list, object, &std::unique_ptr<WorldObject>::get);
}

WorldObject* addObject() {
    if (!manager->setUp) {
        debugPrint("Attempting to insert an object during an invalid state.\n");
        return nullptr;
    }
    if (manager->list.size() >= maxWorldObjects) return nullptr;
    manager->list.insert(manager->list.begin(), std::make_unique<WorldObject>());
    WorldObject* const object = manager->list.front().get();
    interpretAddHandle(object);
    return object;
}

void moveToEnd(const WorldObject* object) {
    const auto place = placeOf(object);
    if (place != manager->list.end()) std::rotate(place, place + 1, manager->list.end());
}

// The visitor may create and delete objects.
template <class Visit>
void forEachObject(Visit visit) {
    std::array<Ref<WorldObject>, maxWorldObjects> present;
    std::ranges::transform(manager->list, present.begin(), &std::unique_ptr<WorldObject>::get);
    for (const Ref<WorldObject>& object : present)
        if (object) visit(*object);
}

// --- Creation -----------------------------------------------------------------------------------

Scene* loadScene(const ObjectData& data, std::string_view detailFolder) {
    Scene* scene = nullptr;
    for (const ObjectAnimation& animation : data.animations) {
        const std::string file =
            objmgrAnimationFileName(data.animations, detailFolder, animation.file);
        scene = sceneLoadEx(scene, file, data.textureFolder);
        if (!scene) objectFileFatal(file, "Couldn't find animation");
    }
    return scene;
}

void loadLevels(WorldObject& object, const ObjectData& data, bool privateScenes) {
    for (const ObjectData::Range& range : data.ranges) {
        const std::string key = object.definitionName + "-" + range.folder;
        Scene* scene = nullptr;
        if (privateScenes || !sceneFindCached(key, scene)) {
            scene = loadScene(data, range.folder);
            if (!privateScenes) sceneAddCached(key, scene);
        }
        object.levels.push_back({range.threshold, scene});
    }
    object.scene = object.levels.front().scene;
    object.parts = object.scene->objects;
}

void loadPictures(WorldObject& object) {
    const bool isAsteroid = object.type == ObjectType::asteroid;
    const std::string base = isAsteroid ? "ast" : object.definitionName;
    const bool hasOwn = fileExists(mainResolvePath(base + "0000.icn"));
    object.icon = iconLoad(spriteLoop, hasOwn ? base + "%04d.icn" : "def%04d.gfx", {}, 1);
    if (!isAsteroid) return;
    if (const Image radar = imageLoad("rdr01ast.gfx"))
        object.radarImage = imageEncodeRle(radar.pixels.data(), radar.width, radar.height);
}

// --- Each tick ----------------------------------------------------------------------------------

void animate(WorldObject& object) {
    if (!sceneAdvance(object.scene, object.direction)) return;
    const int followOn =
        object.animations[static_cast<size_t>(object.scene->currentAnimation)].followOn;
    if (followOn >= 0) sceneSetAnimation(object.scene, followOn, object.direction);
}

void crossSystemEdge(WorldObject& object) {
    const Vector heading = object.object->orientation * object.object->localVelocity;
    Vector& position = object.object->position;
    Location::Triple offset{};
    for (int axis = 0; axis < 3; ++axis) {
        int& step = offset[static_cast<size_t>(axis)];
        if (heading[axis] > 0 && position[axis] >= systemHalfWidth - heading[axis]) step = 1;
        if (heading[axis] < 0 && position[axis] <= -systemHalfWidth - heading[axis]) step = -1;
        position[axis] -= static_cast<float>(step) * 2 * systemHalfWidth;
    }
    spaceLoadSystemRelative(offset, object.location);
}

// --- Drawing ------------------------------------------------------------------------------------

// Whether a sun's corona follows it in this frame.
bool coronaStepIsDue(BodyRecord& sun) {
    sun.coronaTime += mainGetFrameTimeMs();
    if (sun.coronaTime <= coronaStepMs) return false;
    while (sun.coronaTime > coronaStepMs) sun.coronaTime -= coronaStepMs;
    for (int i = 0; i < sun.coronaDraws; ++i) randNext();
    return true;
}

void bringCompanionAlong(const WorldObject& body) {
    BodyRecord* const record = body.userData.get();
    const Object3D* const viewer = cameraGetRootObject();
    if (!record || !record->companion || !viewer) return;
    const bool follows = body.type == ObjectType::planet ||
                         (body.type == ObjectType::sun && coronaStepIsDue(*record));
    if (!follows) return;
    Object3D* const companion = record->companion->object;
    objectSetPositionVector(companion, body.object->position);
    objectPointAt(companion, viewer, 2, 1, 0, -1);
}

void chooseLevel(WorldObject& object, float depth) {
    Scene* chosen = object.scene;
    for (const WorldObject::Level& level : object.levels)
        if (level.threshold <= depth) chosen = level.scene;
    if (chosen == object.scene) return;
    sceneSetAnimation(chosen, object.scene->currentAnimation, object.direction);
    SceneAnimation& animation = *chosen->current();
    animation.currentFrame =
        std::min(object.scene->current()->currentFrame, std::max(animation.frameCount - 1, 0));
    object.scene = chosen;
}

void expire(WorldObject& object) {
    if (object.flags.has(WorldObjectFlag::explodes) || randNext() < explosionOdds)
        effectAttachToObject({.position = object.object->position,
                              .location = object.location,
                              .kind = ExplosionClass::fire1});
    objmgrDelete(&object);
}

}  // namespace

void objmgrLoadDefinitions() { objectDefinitionsLoad(); }

void objmgrFreeDefinitions() {
    objectDefinitionsFree();
    objmgrClear();
}

void objmgrInit() { manager->setUp = true; }

bool objmgrClear() {
    if (!std::exchange(manager->setUp, false)) return false;
    while (!manager->list.empty()) objmgrDelete(manager->list.front().get());
    return true;
}

WorldObject* objmgrCreateFull(std::string_view definition, std::string_view textureFolder, float x,
                              float y, float z, bool privateScenes) {
    WorldObject* const object = addObject();
    if (!object) return nullptr;
    object->location = spaceGetLocation();
    object->definitionName = definition;
    if (const ObjectDefinition* const listed = objmgrFindDefinitionByName(definition))
        object->displayName = listed->displayName.substr(0, longestName);

    ObjectData data = loadObjectData(definition);
    if (data.animations.empty()) objectFileFatal(objectDefinitionPath(definition), "Couldn't load");
    if (!textureFolder.empty()) data.textureFolder = textureFolder;
    object->name = data.name.empty() ? object->displayName : data.name;
    object->scale = data.scale;
    object->type = data.type;
    object->animations = data.animations;
    loadLevels(*object, data, privateScenes);

    object->object = objectCreate();
    objmgrSelectAnimation(object, "default");
    object->object->radius = objectComputeBounds(object->scene->root);
    object->object->radiusSquared = object->scene->root->radiusSquared;
    objectSetPosition(object->object, x, y, z);
    loadPictures(*object);
    if (object->type == ObjectType::corona) moveToEnd(object);  // drawn after its sun
    return object;
}

WorldObject* objmgrWrap3DObject(const Object3D* model, ObjectType type) {
    WorldObject* const object = model ? addObject() : nullptr;
    if (!object) return nullptr;
    object->object = objectCopyTree(model);
    object->type = type;
    return object;
}

void objmgrDelete(WorldObject* object) {
    const auto place = placeOf(object);
    if (place == manager->list.end()) return;  // a callback deletes it once more
    const std::unique_ptr<WorldObject> owned = std::move(*place);
    manager->list.erase(place);
    interpretRemoveHandle(object);
    for (const ObjectCallback& callback : manager->deleteCallbacks)
        if (callback) callback(object);
    if (object->deleteHook) object->deleteHook(object);

    iconFree(object->icon);
    for (const WorldObject::Level& level : object->levels) sceneFree(level.scene);
    pointmgrDetachObject(object->object);
    objectFreeTree(object->object);
}

void objmgrAddDeleteCallback(ObjectCallback callback) {
    auto& slots = manager->deleteCallbacks;
    if (std::ranges::count(slots, callback) > 0) return;
    const auto free = std::ranges::find(slots, nullptr);
    if (free == slots.end())
        return objectFileFatal("objects", "Couldn't add objmgrDeleteCallback function");
    *free = callback;
}

void objmgrRemoveDeleteCallback(ObjectCallback callback) {
    std::ranges::replace(manager->deleteCallbacks, callback, nullptr);
}

void objmgrSetDeleteHook(WorldObject* object, std::function<void(WorldObject*)> hook) {
    object->deleteHook = std::move(hook);
}

WorldObject* objmgrNext(const WorldObject* object) {
    auto place = object ? placeOf(object) : manager->list.begin();
    if (object && place != manager->list.end()) ++place;
    return place == manager->list.end() ? nullptr : place->get();
}

WorldObject* objmgrPrev(const WorldObject* object) {
    const auto place = placeOf(object);
    return place == manager->list.begin() ? nullptr : (place - 1)->get();
}

WorldObject* objmgrFindNextOfType(const WorldObject* object, ObjectType type) {
    WorldObject* found = objmgrNext(object);
    while (found && found->type != type) found = objmgrNext(found);
    return found;
}

WorldObject* objmgrFindPrevOfType(const WorldObject* object, ObjectType type) {
    WorldObject* found = objmgrPrev(object);
    while (found && found->type != type) found = objmgrPrev(found);
    return found;
}

void objmgrSetType(WorldObject* object, ObjectType type) {
    object->type = type;
    if (type == ObjectType::asteroid) moveToEnd(object);
}

void objmgrSetName(WorldObject* object, std::string_view name) {
    object->name = name.substr(0, longestName);
}

void objmgrSetLocation(WorldObject* object, const Location& location) {
    object->location = locationMasked(location);
}

void objmgrSetObjectValue(WorldObject* object, int renderValue) {
    objectSetRenderValue(object->object, renderValue);
}

int objmgrFindAnimation(const WorldObject* object, std::string_view name) {
    return objectAnimationIndex(object->animations, name);
}

bool objmgrSelectAnimation(WorldObject* object, std::string_view name) {
    const int index = objmgrFindAnimation(object, name);
    object->animating = index >= 0;
    if (!object->animating) return false;
    object->direction = object->animations[static_cast<size_t>(index)].direction;
    sceneSetAnimation(object->scene, index, object->direction);
    return true;
}

void objmgrAddTargetPoint(WorldObject* object, std::string_view name, int part, int polygon) {
    object->targetPoints.push_back({std::string(name.substr(0, longestName)), part, polygon});
}

void objmgrRemoveTargetPoint(WorldObject* object, int index) {
    if (index >= 0 && index < std::ssize(object->targetPoints))
        object->targetPoints.erase(object->targetPoints.begin() + index);
}

void objmgrUpdateAll() {
    forEachObject([](WorldObject& object) {
        if (object.lifetime > 0)
            object.lifetime = std::max(object.lifetime - mainGetFrameTimeMs(), 0);
        if (object.animating) animate(object);
        crossSystemEdge(object);
        objectMove(object.object);
        if (object.icon) spriteAnimate(*object.icon);
    });
}

void objmgrDrawAll() {
    forEachObject([](WorldObject& object) {
        if (object.lifetime == 0)
            expire(object);
        else
            objmgrUpdateDetail(&object);
    });
}

void objmgrUpdateDetail(WorldObject* object) {
    if (!object->flags.has(WorldObjectFlag::alwaysDrawn) &&
        (object->flags.has(WorldObjectFlag::notDrawn) || !spaceIsCurrentLocation(object->location)))
        return;
    bringCompanionAlong(*object);
    const float depth =
        sceneDrawObject(object->object, object->scene, static_cast<int>(object->drawFlags));
    if (depth != -1) chooseLevel(*object, depth);
    auto& box = object->screenBox;
    polyGetLastScreenRect(box.left, box.top, box.right, box.bottom);
}

WorldObject* objmgrPickAt(Camera* camera, int x, int y, Object3D*& part, int& polygon) {
    if (!camera || !cameraGetBuffer() || !camera->object) return nullptr;
    x -= camera->screenX;
    y -= camera->screenY;
    if (x < 0 || y < 0 || x >= camera->width || y >= camera->height) return nullptr;
    Vector origin, direction;
    objectToWorld(origin, camera->object.get(), {});
    screenToViewRay(x << 16, y << 16, direction);
    vectorNormalize(direction);

    WorldObject* picked = nullptr;
    float nearest = farthestPick;
    for (const auto& object : manager->list) {
        if (object->type == ObjectType::background || object->type == ObjectType::belt ||
            !object->scene || !spaceIsCurrentLocation(object->location))
            continue;
        Object3D* const root = object->levels.front().scene->root;
        Object3D* hitPart = nullptr;
        int hitPolygon = -1;
        objectAttach(object->object, root);
        const float distance =
            objectRayHit(origin, direction, object->object, hitPolygon, hitPart, 0);
        objectDetach(root);
        if (distance < 0 || distance >= nearest) continue;
        nearest = distance;
        picked = object.get();
        part = hitPart;
        polygon = hitPolygon;
    }
    return picked;
}
