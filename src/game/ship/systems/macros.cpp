#include "game/ship/systems/macros.h"

#include "base/notyet.h"

void loadPowerMacro(Ship*, int, bool, bool) { NOT_YET(); }

void applyPowerMacro(Ship*, int) { NOT_YET(); }

std::string loadPowerMacroName(const Ship*, int) {
    NOT_YET();
    return {};
}

bool loadDamageMacro(Ship*, int) {
    NOT_YET();
    return {};
}

std::string loadDamageMacroName(const Ship*, int) {
    NOT_YET();
    return {};
}
