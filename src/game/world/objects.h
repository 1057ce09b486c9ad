// World objects: everything in space that is no ship.
#pragma once

#include "base/ref.h"
#include "game/names.h"
#include "game/ship/ship.h"

#include <string>
#include <string_view>
#include <vector>

struct TargetPoint {
    std::string name;
    int part = 0, polygon = 0;
};

struct WorldObject : Referable {
    std::string name;
    int type = 0;
    Object3D* object = nullptr;
    Location location;
    std::vector<Object3D*> parts;  // of its model
    std::vector<TargetPoint> targetPoints;
};

constexpr int objectIsCelestialBody = 19;

void objmgrLoadDefinitions();  // once at start-up
void objmgrFreeDefinitions();
void objmgrInit();  // for a mission's world
void objmgrClear();
void objmgrUpdateAll();
void objmgrDrawAll();
WorldObject* objmgrNext(const WorldObject* object);  // the first for null
int objmgrGetType(const WorldObject* object);
WorldObject* objmgrPickAt(Camera* camera, int x, int y, Object3D*& part, int& polygon);
void objmgrAddTargetPoint(WorldObject* object, std::string_view name, int part, int polygon);
void objmgrRemoveTargetPoint(WorldObject* object, int index);
