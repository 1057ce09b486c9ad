#include "game/screen/widget.h"

#include "base/notyet.h"

void uikitInit() { NOT_YET(); }

void uikitShutdown() { NOT_YET(); }

int widgetRegisterTick() {
    NOT_YET();
    return 1;
}

int widgetRegisterUpdateAll() {
    NOT_YET();
    return 1;
}

void widgetFreeWindow(int) { NOT_YET(); }

int widgetStatusBarProgress(double, CallPlace) {
    NOT_YET();
    return 0;
}

void widgetStatusBarGetRange(int& current, int& start, int& end) {
    NOT_YET();
    current = start = end = -1;
}

void widgetStatusBarReset(int, int) { NOT_YET(); }

void widgetStatusBarSetRange(int, int, int) { NOT_YET(); }
