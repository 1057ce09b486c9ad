#include "game/hud/keys/keys.h"

#include "base/notyet.h"

void keyRegisterFunctions() { NOT_YET(); }

void keyStackReset() { NOT_YET(); }

void keyLoadBindings() { NOT_YET(); }

void keyFreeAll() { NOT_YET(); }

void keyProcessFrame(int) { NOT_YET(); }

void keyDrawSubMenu() { NOT_YET(); }

void keyfuncLoadAll() { NOT_YET(); }

void keyfuncLoadAssignments(std::string_view) { NOT_YET(); }

void keyScriptMenuStart(std::string_view) { NOT_YET(); }

bool keyAddScriptMenuItem(const ScriptMenuItem&) {
    NOT_YET();
    return false;
}

void keyMenuClose() { NOT_YET(); }

void keyExitProgram() { NOT_YET(); }

int keyGetSubMenuState() {
    NOT_YET();
    return 0;
}
