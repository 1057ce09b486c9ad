#include "game/screen/listdevice.h"

#include "base/notyet.h"

ListDevice* listDevNew() {
    NOT_YET();
    return nullptr;
}

void listDevFree(ListDevice*) { NOT_YET(); }

void listDevSetRect(ListDevice*, int, int, int, int) { NOT_YET(); }

void listDevSetFlags(ListDevice*, int) { NOT_YET(); }

void listDevSetCallbacks(ListDevice*, std::function<void(int)>, DeviceRectCallback,
                         DeviceRectCallback) {
    NOT_YET();
}

void listDevSetScrollCb(ListDevice*, std::function<void(int)>) { NOT_YET(); }

void listDevSetCursorCb(ListDevice*, std::function<void(int)>) { NOT_YET(); }

void listDevSetItems(ListDevice*, std::span<const std::string>, int, int, int, int) { NOT_YET(); }

int listDevSelect(ListDevice*, int) {
    NOT_YET();
    return 0;
}

int listDevSetTop(ListDevice*, int) {
    NOT_YET();
    return 0;
}

int listDevMaxTop(const ListDevice*) {
    NOT_YET();
    return 0;
}
