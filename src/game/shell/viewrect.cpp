#include "game/shell/viewrect.h"

#include "engine3d/camera.h"
#include "game/shell/mainview.h"

namespace {

Rect viewRect() {
    const Camera* const camera = mainViewCamera();
    if (!camera) return {};
    return {camera->screenX, camera->screenY, camera->screenX + camera->width - 1,
            camera->screenY + camera->height - 1};
}

}  // namespace

bool rectInView(const Rect& rect) {
    const Rect view = viewRect();
    return !rect.empty() && !view.empty() && rect.meets(view);
}

bool rectClipToView(Rect& rect) {
    if (!rectInView(rect)) return false;
    return rectIntersect(rect, viewRect(), rect) == 0;
}
