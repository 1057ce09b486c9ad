// Bodies that let the game run in empty space until the world is there.
#include "engine3d/camera.h"
#include "engine3d/light.h"
#include "game/world/galaxy.h"
#include "game/world/objects.h"
#include "game/world/spaceview.h"
#include "game/world/viewcamera.h"

void objmgrLoadDefinitions() {}
void objmgrFreeDefinitions() {}
void objmgrInit() {}
void objmgrClear() {}
void objmgrUpdateAll() {}
void objmgrDrawAll() {}
WorldObject* objmgrNext(const WorldObject*) { return nullptr; }
int objmgrGetType(const WorldObject* object) { return object->type; }
WorldObject* objmgrPickAt(Camera*, int, int, Object3D*&, int&) { return nullptr; }
void objmgrAddTargetPoint(WorldObject*, std::string_view, int, int) {}
void objmgrRemoveTargetPoint(WorldObject*, int) {}

void galaxyInstall() {}
void galaxyFree() {}
void spaceResetLocation() {}
void spaceClearLocation() {}
void spaceUnloadSystem() {}
bool spaceIsCurrentLocation(const Location&) { return false; }
void spaceSetSystemAllowance(std::string_view, int) {}
void mapSetRotation(int, int) {}
void systemApplyEnvironment() { lightUpdateActive(); }
void systemFreeEnvironment() {}

int spaceGetBackdropMode() { return 0; }
void spaceSetBackdropMode(int) {}
void systemUpdateFrame(Ship*) {}
const Object3D* spaceGetSunObject() { return nullptr; }
void puffsDraw() {}
void puffsFree() {}
void atmosphereDraw() {}
void atmosphereUpdate() {}
void atmosphereTickNoop(Ship*) {}
void atmosphereFree() {}
void atmosphereFreeObject() {}
void atmosphereFogAt(const Vector&) {}
int atmosphereGetFogAlpha() { return 255; }
void beltUpdateAll() {}
void beltDrawParticles() {}
void nebulaDrawAll() {}
void nebulaUpdateAll(float) {}

void viewAttachCamera(Camera* camera, Ship* ship) {
    cameraAttach(camera, ship ? ship->object : nullptr);
}
void viewFreeCamera() {}
Object3D* cameraGetRootObject() {
    Object3D* object = cameraGetObject(cameraGetCurrent());
    while (object && object->parent) object = object->parent;
    return object;
}
bool cameraIsAttachedTo(const Object3D* object) {
    const Object3D* one = cameraGetObject(cameraGetCurrent());
    while (one && one != object) one = one->parent;
    return one != nullptr;
}
int viewerSetActive(int) { return 0; }
bool viewerIsActive() { return false; }

int spaceGetFirstSunInfo() { return 0; }
