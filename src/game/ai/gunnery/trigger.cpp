#include "game/ai/gunnery/trigger.h"

#include "base/notyet.h"

void shipFireWeaponsAtTarget(Ship*, ShootFlags) { NOT_YET(); }
