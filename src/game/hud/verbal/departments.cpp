#include "game/hud/verbal/departments.h"

#include "base/notyet.h"
