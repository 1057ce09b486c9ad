#include "game/bridge/hudpass.h"

#include "base/notyet.h"
#include "game/hud/verbal/engine.h"

void shipDrawHud() {
    verbalMenuTimeout();
    NOT_YET();
}
void shipDrawOverlayStub() {}
