#include "game/frontend/pointer.h"

#include "base/notyet.h"
#include "base/state.h"
#include "game/picture/images.h"
#include "Wbx/mouse.h"

void mouseShow() { mouseShowCursor(); }

void mouseHide() { mouseHideCursor(); }

bool mouseLoadShape(std::string_view picture, int hotX, int hotY) {
    static ProgramState<Image> shown;  // the pointer keeps looking at it
    Image image = imageLoadRemapped(picture);
    if (!image) return false;
    mouseSetShape(nullptr, 0, 0, 0, 0, 0, 0);
    *shown = std::move(image);
    return mouseSetShape(shown->pixels.data(), shown->width, shown->height, shown->width, hotX,
                         hotY, 0) == 0;
}

void mouseAnimate() { NOT_YET(); }

void mouseResetSpeed() { mouseSetSensitivity(1); }

void mouseSetPathHook(std::function<std::string(std::string_view)>) { NOT_YET(); }

void mouseShutdown() { NOT_YET(); }

void mouseSetFrame(std::string_view, int) { NOT_YET(); }

void mouseRefresh() { NOT_YET(); }
