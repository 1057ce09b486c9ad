// Bodies that let the game run until the ships are there: a list of ships with their models, which
// are drawn but neither move nor hit anything.
#include "base/state.h"
#include "base/text.h"
#include "engine3d/scene.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/shipdraw.h"
#include "game/ship/shipload.h"

#include <algorithm>
#include <memory>
#include <vector>


void shipsDrawRadarBlips() {
    for (const Ship& ship : ships())
        if (ship.scene && &ship != shipGetPlayer()) sceneDrawObject(ship.object, ship.scene, 0);
}
void shipDrawHud() {}
void shipDrawOverlayStub() {}
bool shipDrawSensorStatic(Ship*, uint8_t*, int, int, int, int, float, int) { return false; }
Ship* shipPickPolygon(Camera*, int, int, Object3D*&, int&) { return nullptr; }
