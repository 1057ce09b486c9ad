#include "game/hud/keys/debugmenus.h"

#include "base/notyet.h"

void keyDebugMenuReset() { NOT_YET(); }

void keyDebugMenuRun(int) { NOT_YET(); }

bool keyDebugMenuBack() {
    NOT_YET();
    return {};
}

void keyDrawSubMenu() { NOT_YET(); }
