// Keys that scripts bind to their procedures.
#pragma once

#include "game/script/procref.h"

void scriptKeysSetEnabled(int enabled);
int scriptKeyFilter(int code);  // -1 when a script took the key, else the code
