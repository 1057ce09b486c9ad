// The menus of keys for those who make the game: sixteen slots each.
#pragma once

void keyDebugMenuReset();  // to the first one
void keyDebugMenuRun(int slot);
bool keyDebugMenuBack();  // false when none was open
void keyDrawSubMenu();
