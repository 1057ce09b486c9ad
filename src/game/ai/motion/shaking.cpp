#include "game/ai/motion/shaking.h"

#include "base/notyet.h"

void shipTurbulenceShake(Ship*, double) { NOT_YET(); }

void shipTractorBeamShake(Ship*, double) { NOT_YET(); }
