#include "game/world/objects.h"

#include "base/notyet.h"

void objmgrLoadDefinitions() { NOT_YET(); }

void objmgrFreeDefinitions() { NOT_YET(); }

void objmgrInit() { NOT_YET(); }

bool objmgrClear() {
    NOT_YET();
    return {};
}

WorldObject* objmgrCreateFull(std::string_view, std::string_view, float, float, float, bool) {
    NOT_YET();
    return {};
}

WorldObject* objmgrWrap3DObject(const Object3D*, ObjectType) {
    NOT_YET();
    return {};
}

void objmgrDelete(WorldObject*) { NOT_YET(); }

void objmgrAddDeleteCallback(ObjectCallback) { NOT_YET(); }

void objmgrRemoveDeleteCallback(ObjectCallback) { NOT_YET(); }

void objmgrSetDeleteHook(WorldObject*, std::function<void(WorldObject*)>) { NOT_YET(); }

WorldObject* objmgrNext(const WorldObject*) {
    NOT_YET();
    return {};
}

WorldObject* objmgrPrev(const WorldObject*) {
    NOT_YET();
    return {};
}

WorldObject* objmgrFindNextOfType(const WorldObject*, ObjectType) {
    NOT_YET();
    return {};
}

WorldObject* objmgrFindPrevOfType(const WorldObject*, ObjectType) {
    NOT_YET();
    return {};
}

void objmgrSetType(WorldObject*, ObjectType) { NOT_YET(); }

void objmgrSetName(WorldObject*, std::string_view) { NOT_YET(); }

void objmgrSetLocation(WorldObject*, const Location&) { NOT_YET(); }

void objmgrSetObjectValue(WorldObject*, int) { NOT_YET(); }

int objmgrFindAnimation(const WorldObject*, std::string_view) {
    NOT_YET();
    return {};
}

bool objmgrSelectAnimation(WorldObject*, std::string_view) {
    NOT_YET();
    return {};
}

void objmgrAddTargetPoint(WorldObject*, std::string_view, int, int) { NOT_YET(); }

void objmgrRemoveTargetPoint(WorldObject*, int) { NOT_YET(); }

void objmgrUpdateAll() { NOT_YET(); }

void objmgrDrawAll() { NOT_YET(); }

void objmgrUpdateDetail(WorldObject*) { NOT_YET(); }

WorldObject* objmgrPickAt(Camera*, int, int, Object3D*&, int&) {
    NOT_YET();
    return {};
}
