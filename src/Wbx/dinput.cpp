#include "Wbx/dinput.h"

int dinputInit() { return DirectInput::get().open(); }
void dinputRelease() { DirectInput::get().close(); }
int dinputAcquireMouse() { return DirectInput::get().acquireMouse(); }
int dinputAcquireKeyboard() { return DirectInput::get().acquireKeyboard(); }
int dinputUnacquireMouse() { return DirectInput::get().unacquireMouse(); }
int dinputUnacquireKeyboard() { return DirectInput::get().unacquireKeyboard(); }

int dinputReadMouse(int& dx, int& dy, int& left, int& right) {
    dx = dy = left = right = 0;
    if (!dinputAcquireMouse()) return 0;
    const auto reading = DirectInput::get().readMouse();
    if (!reading) return 0;
    dx = reading->dx;
    dy = reading->dy;
    left = reading->left;
    right = reading->right;
    return 1;
}

int dinputReadKey(KeyChange& key) {
    return dinputAcquireKeyboard() && DirectInput::get().readKeys({&key, 1}) == 1;
}

void dinputFlushKeyboard() {
    dinputAcquireKeyboard();
    DirectInput::get().flushKeys();
}
