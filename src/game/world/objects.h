// World objects: whatever is in space and is no ship, such as debris, rocks and scenery.
//
// The manager owns them, at most 64, in one list: newest first, but coronas at the end. They exist
// between objmgrInit and objmgrClear. An object whose lifetime has run out goes in the next
// drawing.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "engine3d/rleimage.h"
#include "game/names.h"
#include "game/world/objectfile.h"
#include "math/location.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct BodyRecord;
struct Scene;

enum class WorldObjectFlag : uint32_t {
    explodes = 0x1,     // always, when its lifetime ends
    alwaysDrawn = 0x2,  // at every location, and whatever the next one says
    notDrawn = 0x4,     // nor offered as a target
    noTarget = 0x8,
};

struct TargetPoint {
    std::string name;
    int part = 0, polygon = 0;  // the part is an index into WorldObject::parts
};

struct WorldObject : Referable {
    std::string name;
    std::string displayName, definitionName;  // of its definition
    Flags<WorldObjectFlag> flags;
    uint32_t drawFlags = 0;
    ObjectType type = ObjectType::debris;
    float scale = 0;
    Location location;
    int lifetime = -1;  // ms; -1: until it is deleted
    struct {
        int left = 0, right = 0, top = 0, bottom = 0;
    } screenBox;  // where it was last drawn

    Object3D* object = nullptr;      // owned; its place and motion are the world object's
    SpriteInstance* icon = nullptr;  // owned; debris has none
    RleImage radarImage;             // of asteroids

    std::vector<ObjectAnimation> animations;
    bool animating = false;
    int direction = 1;  // in which the current animation plays
    struct Level {
        float threshold = 0;     // the view depth from which it is shown
        Scene* scene = nullptr;  // owned
    };
    std::vector<Level> levels;     // nearest first
    Scene* scene = nullptr;        // of the level that is shown
    std::vector<Object3D*> parts;  // of the first level

    std::vector<TargetPoint> targetPoints;

    std::function<void(WorldObject*)> deleteHook;
    std::shared_ptr<BodyRecord> userData;  // of suns, planets and moons
};

constexpr int maxWorldObjects = 64;

void objmgrLoadDefinitions();  // once at start-up
void objmgrFreeDefinitions();
void objmgrInit();   // for a mission's world
bool objmgrClear();  // false when there was no world

// Null without a world, or when it is full. A definition that can't be loaded ends the game.
WorldObject* objmgrCreateFull(std::string_view definition, std::string_view textureFolder, float x,
                              float y, float z, bool privateScenes);
inline WorldObject* objmgrCreate(std::string_view definition, float x, float y, float z) {
    return objmgrCreateFull(definition, {}, x, y, z, false);
}
inline WorldObject* objmgrCreateWithTexture(std::string_view definition, std::string_view folder,
                                            float x, float y, float z) {
    return objmgrCreateFull(definition, folder, x, y, z, false);
}
inline WorldObject* objmgrCreateWithTexturePrivate(std::string_view definition,
                                                   std::string_view folder, float x, float y,
                                                   float z) {
    return objmgrCreateFull(definition, folder, x, y, z, true);
}
// Around a copy of the model. The caller sets location and lifetime.
WorldObject* objmgrWrap3DObject(const Object3D* model, ObjectType type);
void objmgrDelete(WorldObject* object);

// There are 32 slots; one more ends the game.
using ObjectCallback = void (*)(WorldObject* object);
void objmgrAddDeleteCallback(ObjectCallback callback);
void objmgrRemoveDeleteCallback(ObjectCallback callback);
void objmgrSetDeleteHook(WorldObject* object, std::function<void(WorldObject*)> hook);

WorldObject* objmgrNext(const WorldObject* object);  // the first for null
WorldObject* objmgrPrev(const WorldObject* object);  // the last for null
WorldObject* objmgrFindNextOfType(const WorldObject* object, ObjectType type);
WorldObject* objmgrFindPrevOfType(const WorldObject* object, ObjectType type);

void objmgrSetType(WorldObject* object, ObjectType type);  // an asteroid moves to the list's end
void objmgrSetName(WorldObject* object, std::string_view name);
void objmgrSetLocation(WorldObject* object, const Location& location);
void objmgrSetObjectValue(WorldObject* object, int renderValue);
inline ObjectType objmgrGetType(const WorldObject* object) { return object->type; }
inline const std::string& objmgrGetName(const WorldObject* object) { return object->name; }
inline Object3D* objmgrGet3DObject(const WorldObject* object) { return object->object; }
inline BodyRecord* objmgrGetUserData(const WorldObject* object) { return object->userData.get(); }

int objmgrFindAnimation(const WorldObject* object, std::string_view name);  // -1: none
bool objmgrSelectAnimation(WorldObject* object, std::string_view name);     // an unknown one stops

void objmgrAddTargetPoint(WorldObject* object, std::string_view name, int part, int polygon);
void objmgrRemoveTargetPoint(WorldObject* object, int index);

void objmgrUpdateAll();  // once a tick
void objmgrDrawAll();
void objmgrUpdateDetail(WorldObject* object);  // draws it, and chooses its level for the next time
WorldObject* objmgrPickAt(Camera* camera, int x, int y, Object3D*& part, int& polygon);
