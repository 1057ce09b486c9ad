#include "game/shell/viewrect.h"

#include "engine3d/camera.h"
#include "game/shell/mainview.h"

Rect viewRectOf(const Camera* camera) {
    if (!camera) return {};
    return rectOf(camera->screenX, camera->screenY, camera->width, camera->height);
}

bool rectInView(const Rect& rect) {
    const Rect view = viewRectOf(mainViewCamera());
    return !rect.empty() && !view.empty() && rect.meets(view);
}

bool rectClipToView(Rect& rect) {
    if (!rectInView(rect)) return false;
    return rectIntersect(rect, viewRectOf(mainViewCamera()), rect) == 0;
}
