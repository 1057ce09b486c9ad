#include "game/bridge/hudpass.h"

#include "base/notyet.h"

void shipDrawHud() { NOT_YET(); }
void shipDrawOverlayStub() {}
