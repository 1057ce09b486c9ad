#include "game/shell/painttool.h"

#include "base/state.h"
#include "game/ship/ship.h"

namespace {
struct PaintTool {
    Ref<Ship> ship;
};
ProgramState<PaintTool> tool;
}  // namespace

void mainSetEditShip(Ship* ship) { tool->ship = ship; }
Ship* mainGetEditShip() { return tool->ship.get(); }
void mainPaintMenu(Ship*) {}
void mainPickPolygonTool() {}
void mainNameTargetTool() {}
