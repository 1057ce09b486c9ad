#include "game/world/viewcamera.h"

#include "base/state.h"
#include "engine3d/camera.h"
#include "game/ship/ship.h"

#include <numbers>

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float chaseRadiiBehind = 5;

struct View {
    Ref<Object3D> mount;  // ours to free, unless its ship has taken it along
    CameraMode mode = CameraMode::eye;
    ViewDirection direction = ViewDirection::fore;
};
ProgramState<View> view;

Matrix aboutX(float angle) {
    Matrix turn;
    matrixRotationX(turn, angle);
    return turn;
}

Matrix aboutY(float angle) {
    Matrix turn;
    matrixRotationY(turn, angle);
    return turn;
}

Matrix lookingToward(ViewDirection direction) {
    switch (direction) {
        case ViewDirection::aft:
            return aboutY(pi);
        case ViewDirection::port:
            return aboutY(3 * pi / 2);
        case ViewDirection::starboard:
            return aboutY(pi / 2);
        case ViewDirection::dorsal:
            return aboutX(-pi / 2);
        case ViewDirection::ventral:
            return aboutX(pi / 2);
        default:
            return {};
    }
}

void placeOutside(Object3D& mount, const Ship& ship) {
    const float a = ship.cameraAzimuth, b = ship.cameraElevation;
    const Vector out{std::cos(b) * std::cos(a), std::sin(b), std::cos(b) * std::sin(a)};
    mount.position = out * ship.cameraDistance;
    const Vector forward = -out;
    const Vector right = vectorNormalized(vectorCross({0, 1, 0}, forward));
    const Vector up = vectorCross(forward, right);
    for (int row = 0; row < 3; ++row) {
        mount.orientation[row][0] = right[row];
        mount.orientation[row][1] = up[row];
        mount.orientation[row][2] = forward[row];
    }
}

void placeAtEye(Object3D& mount, const Ship& ship) {
    if (ship.flags2.has(ShipState2::gunnery)) {
        matrixMultiply(aboutX(ship.gunneryPitch.angle), aboutY(ship.gunneryYaw.angle),
                       mount.orientation);
        return;
    }
    mount.position = ship.eyePoint;
    mount.orientation = lookingToward(view->direction);
}

void freeMount() {
    Object3D* const mount = view->mount.get();
    if (!mount) return;
    objectDetach(mount);
    objectFree(mount);
}

}  // namespace

void viewAttachCamera(Camera* camera, Ship* ship) {
    cameraDetach(camera);
    freeMount();
    if (!ship || !ship->object) return;

    Object3D* const mount = objectCreate();
    view->mount = mount;
    switch (view->mode) {
        case CameraMode::chase:
            mount->position = {0, ship->radius, -chaseRadiiBehind * ship->radius};
            break;
        case CameraMode::external:
            placeOutside(*mount, *ship);
            break;
        case CameraMode::eye:
            placeAtEye(*mount, *ship);
            break;
    }
    cameraAttach(camera, mount);
    objectAttach(ship->object, mount);
}

void viewFreeCamera() {
    freeMount();
    viewSetCameraMode(CameraMode::eye);
}

void viewSetCameraMode(CameraMode mode) {
    view->mode = mode;
    if (mode == CameraMode::eye) view->direction = ViewDirection::fore;
}

CameraMode viewGetCameraMode() { return view->mode; }
void viewSetDirection(ViewDirection direction) { view->direction = direction; }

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
