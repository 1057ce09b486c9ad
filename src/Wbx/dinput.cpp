#include "Wbx/dinput.h"

int dinputInit() { return DirectInput::get().open(); }
void dinputRelease() { DirectInput::get().close(); }
int dinputAcquireMouse() { return DirectInput::get().acquireMouse(); }
int dinputAcquireKeyboard() { return DirectInput::get().acquireKeyboard(); }
int dinputUnacquireMouse() { return DirectInput::get().unacquireMouse(); }
int dinputUnacquireKeyboard() { return DirectInput::get().unacquireKeyboard(); }

std::optional<MouseReading> dinputReadMouse() {
    return dinputAcquireMouse() ? DirectInput::get().readMouse() : std::nullopt;
}

int dinputReadKey(KeyChange& key) {
    return dinputAcquireKeyboard() && DirectInput::get().readKeys({&key, 1}) == 1;
}

void dinputFlushKeyboard() {
    dinputAcquireKeyboard();
    DirectInput::get().flushKeys();
}
