#include "game/screen/scrolldevice.h"

#include "base/notyet.h"

ScrollDevice* scrollDevNew() {
    NOT_YET();
    return nullptr;
}

void scrollDevFree(ScrollDevice*) { NOT_YET(); }

void scrollDevSetRect(ScrollDevice*, int, int, int, int) { NOT_YET(); }

void scrollDevSetFlags(ScrollDevice*, int) { NOT_YET(); }

void scrollDevSetCallbacks(ScrollDevice*, std::function<void(int)>, DeviceRectCallback,
                           DeviceRectCallback) {
    NOT_YET();
}

void scrollDevSetUpArrow(ScrollDevice*, const uint8_t*, const uint8_t*, int, int, int, int, int) {
    NOT_YET();
}

void scrollDevSetDownArrow(ScrollDevice*, const uint8_t*, const uint8_t*, int, int, int, int, int) {
    NOT_YET();
}

void scrollDevSetThumb(ScrollDevice*, const uint8_t*, int, int, int) { NOT_YET(); }

void scrollDevSetRange(ScrollDevice*, int, int) { NOT_YET(); }

void scrollDevSetPos(ScrollDevice*, int) { NOT_YET(); }
