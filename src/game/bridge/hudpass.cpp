#include "game/bridge/hudpass.h"

#include "game/hud/verbal/engine.h"
#include "base/notyet.h"

void shipDrawHud() {
    verbalMenuTimeout();
    NOT_YET();
}
void shipDrawOverlayStub() {}
