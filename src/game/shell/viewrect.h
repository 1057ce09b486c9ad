// Rectangles, with both corners in them, against the 3D view.
#pragma once

#include "Wbx/rects.h"

struct Camera;

Rect viewRectOf(const Camera* camera);  // empty without a camera
bool rectInView(const Rect& rect);
bool rectClipToView(Rect& rect);  // false, and unchanged, when nothing of it is in the view
