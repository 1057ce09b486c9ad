#include "game/ship/flight/targetchoice.h"

#include "base/notyet.h"

void shipAutoTarget(Ship*) { NOT_YET(); }

void shipTargetNext(Ship*) { NOT_YET(); }

void shipTargetPrev(Ship*) { NOT_YET(); }

void shipTargetNextObject(Ship*) { NOT_YET(); }

void shipUpdateTarget(Ship*) { NOT_YET(); }
