// The menus of keys for those who make the game: sixteen slots each.
//
// The key functions 0 to 15 run the slots of the present menu. No key is bound to them but by a
// binding file: see docs/controls.md. The menu is drawn from its first key until Esc leaves it.
#pragma once

#include <string>

void keyDebugMenuReset();  // to the first one
void keyDebugMenuRun(int slot);
bool keyDebugMenuBack();  // false when none was open
void keyDrawSubMenu();

std::string keyDebugMenuTitle();
std::string keyDebugMenuText(int slot);
