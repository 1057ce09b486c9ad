// Key binding files (".kbf"), and the bindings that hold without one.
//
// A line is three numbers: the list (1 ASCII, 2 SHIFT, 3 DIRECT), the key, and the function's row.
#pragma once

#include "game/core/paths.h"
#include "game/hud/keys/keys.h"

// False for a file that can't be opened or has no line at all. Wrong lines are left out.
[[nodiscard]] bool keyReadBindingsFile(const GamePath& file, KeyLists& lists);
[[nodiscard]] bool keySaveBindings(const GamePath& file, const KeyLists& lists);
void keyInstallDefaults(KeyLists& lists);
