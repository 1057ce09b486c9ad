#include "engine3d/targetview.h"

#include "base/state.h"
#include "engine3d/camera.h"
#include "engine3d/object.h"
#include "engine3d/poly.h"
#include "engine3d/targetpass.h"
#include "engine3d/viewstate.h"
#include "math/rotation.h"

#include <algorithm>
#include <utility>

namespace {

struct TargetView {
    Ref<Object3D> target;
    Ref<Object3D> childInstead;
    int x = 0, y = 0, width = 0, height = 0;
    float size = 0;
    TargetViewOffsets offsets;
    TargetPass pass;
};
ProgramState<TargetView> view;

// Seen from where the target stands, or, when it is the target itself, from the eye; at the
// distance that fits its size into the rectangle.
void aimAt(const Object3D& object, const Camera& camera) {
    FrameView& frame = polyFrameView();
    Vector along = object.position - view->target->position;
    if (vectorNormalize(along) == 0) along = object.position - frame.position;
    if (vectorNormalize(along) == 0) along = frame.rotation.row(2);
    Matrix orientation;
    matrixTranspose(frame.rotation, orientation);
    matrixTurnAxis2Toward(orientation, along, orientation);
    matrixTranspose(orientation, frame.rotation);

    const float distance =
        2 * view->size *
        std::max(camera.scaleXScaled / static_cast<float>(std::max(view->width, 1)),
                 camera.scaleYScaled / static_cast<float>(std::max(view->height, 1)));
    frame.position = object.position - along * distance;
    view->pass.depthBias = depthValue(std::max(distance - view->size, camera.nearDist));
    view->offsets = {static_cast<float>(view->width / 2 + view->x - camera.halfWidthScaled),
                     static_cast<float>(view->height / 2 + view->y - camera.halfHeightScaled),
                     view->pass.depthBias / 32767.5f};
}

}  // namespace

const TargetPass& polyTargetPass() { return view->pass; }

void polySetTargetView(Object3D* object, int x0, int y0, int x1, int y1, float size) {
    view->target = object;
    view->x = x0;
    view->y = y0;
    view->width = x1 - x0;
    view->height = y1 - y0;
    view->size = size;
}
void polyClearTargetView() {
    view->target.reset();
    view->childInstead.reset();  // it belongs to this target, not to the next one
}
void polySetTargetViewObject(Object3D* object) { view->childInstead = object; }

TargetViewOffsets polyGetTargetViewOffsets() { return view->offsets; }
void polySetTargetViewOffsets(const TargetViewOffsets& offsets) { view->offsets = offsets; }

void polyDrawTargetView(Object3D* object, uint32_t flags) {
    const Camera* camera = cameraGetCurrent();
    if (!view->target || !camera) return;
    const FrameView frame = polyFrameView();
    aimAt(*object, *camera);
    const Ref<Object3D> target = std::exchange(view->target, nullptr);
    view->pass.active = true;

    Object3D* const child = object->firstChild;
    Object3D* const instead = view->childInstead.get();
    Object3D* const home = instead ? instead->parent : nullptr;
    const bool swaps = child && instead && home != object;
    if (swaps) {
        objectDetach(child);
        objectAttach(object, instead);
    }
    polyDrawObject(object,
                   (flags & ~uint32_t{polyDrawTargetOnly}) | polyDrawNoFog | polyDrawInsideView);
    if (swaps) {
        objectDetach(instead);
        if (home) objectAttach(home, instead);
        objectAttach(object, child);
    }

    view->offsets = {};
    view->pass = {};
    view->target = target;
    polyFrameView() = frame;
}
