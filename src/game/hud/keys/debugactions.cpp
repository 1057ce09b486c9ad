#include "game/hud/keys/debugactions.h"

#include "base/state.h"
#include "base/text.h"
#include "engine3d/camera.h"
#include "engine3d/objectplace.h"
#include "game/core/gamestate.h"
#include "game/core/netstate.h"
#include "game/hud/keys/keys.h"
#include "game/hud/keys/scriptmenu.h"
#include "game/shell/console/console.h"
#include "game/shell/design/designtools.h"
#include "game/shell/design/painttool.h"
#include "game/shell/mainview.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/life/death.h"
#include "game/ship/life/player.h"
#include "game/ship/life/services.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/classes.h"
#include "game/ship/load/model.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/lookup.h"
#include "game/sound/uisounds.h"
#include "game/station/station.h"
#include "Wbx/dialogs.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"
#include "Wbx/scheme.h"

#include <numbers>

namespace {

constexpr float pi = std::numbers::pi_v<float>;
constexpr float widestView = 3 * pi / 4, narrowestView = pi / 8;
constexpr int lastTeam = 16;

struct View {
    float fov = 0.8772f;
};
ProgramState<View> view;

// Nothing when the dialog is cancelled, or the ship has gone meanwhile.
std::optional<std::string> ask(Ship* ship, const std::string& question) {
    const Ref<Ship> kept(ship);
    std::string answer;
    if (winsysStringDialog(answer, aiConsoleLineLength, question, 0, 0) != 0 || !kept) return {};
    return answer;
}

void loadShip(const ShipClass& kind) {
    constexpr float ahead = 4500, apart = 5000;
    const int id = netGameActive() ? shipNewId() : 0;
    const int slot = netGameActive() ? netGetOwnSlot() : 0;
    Ship* const ship = loadShipSystems(kind.fileName, false, static_cast<float>(slot) * apart,
                                       static_cast<float>(id & 0xFFFFFF) * apart, ahead);
    if (!ship) return;
    shipSetTeam(ship, 1);
    mainSetEditShip(ship);
    shipIntroduce(ship, id);
}

}  // namespace

void debugAskCommand(Ship* ship) {
    if (const auto line = ask(ship, "AI Command for " + ship->name)) AICommandConsole(ship, *line);
}

void debugAskAnimation(Ship* ship) {
    if (const auto name = ask(ship, "Animation for " + ship->name)) shipSetAnimation(ship, *name);
}

void debugAskTeam(Ship* ship) {
    const auto answer = ask(ship, "Jam team for " + ship->name);
    const auto team = answer ? textToNumber<int>(textTrim(*answer)) : std::nullopt;
    if (team && *team >= 0 && *team <= lastTeam) shipSetTeam(ship, *team);
}

void debugAskSystemToKill(Ship* ship) {
    const auto name = ask(ship, "Nuke which resource on " + ship->name + '?');
    Resource* const system = name ? shipFindResource(ship, *name) : nullptr;
    if (system && system->damageModifier > 0)
        resourceDamage(system, DamageKind::internal, 1.4f / system->damageModifier + 0.01f);
}

const ShipClass* debugAskShipClass(int x, int y) {
    std::vector<std::string> names;
    for (const ShipClass& kind : shipClasses()) names.push_back(kind.name);
    const int chosen = winsysListDialog("Ships Available", names, {}, x, y, colorMessage);
    return chosen >= 0 ? &shipClasses()[static_cast<size_t>(chosen)] : nullptr;
}

void debugAskShipToLoad() {
    const bool wasHidden = mouseIsHidden();
    mouseShowCursor();
    int x, y;
    mouseGetPosition(x, y);
    const ShipClass* const chosen = debugAskShipClass(x, y);
    if (chosen && mainIsMissionLoaded()) loadShip(*chosen);
    inputFlushEvents();
    if (wasHidden) mouseHideCursor();
}

void debugToggleCamera() {
    mainCameraFollowsPlayer() ? mainCameraFollowPlayerOff() : mainCameraFollowPlayerOn();
}

void debugTakeNextShip() {
    Ship* const player = shipGetPlayer();
    Ship* next = player ? shipGetNext(player) : nullptr;
    if (!next) next = shipGetNext(nullptr);
    if (next) shipAssignPlayer(player, next);
}

void debugZoomOut() {
    if (Camera* const camera = cameraGetCurrent(); camera && camera->fov < widestView)
        cameraSetFov(camera, std::min(camera->fov * 4 / 3, widestView));
}

void debugZoomIn() {
    if (Camera* const camera = cameraGetCurrent(); camera && camera->fov > narrowestView)
        cameraSetFov(camera, std::max(camera->fov * 3 / 4, narrowestView));
}

void debugWidenView(float radians) {
    view->fov = std::clamp(view->fov + radians, 0.01f, pi - 0.01f);
    if (Camera* const camera = mainViewCamera()) cameraSetFov(camera, view->fov);
}

void debugGoToHelm(Ship* ship) {
    keyMenuClose();
    uiPlayBeepMenu();
    stationSwitch(ship, Station::helm);
}

void debugToggleCloak(Ship* ship) {
    if (!ship->cloak) return;
    if (ship->flags.has(ShipState::cloaked) || ship->flags.has(ShipState::cloaking))
        shipCloakOff(ship);
    else if (ship->flags.has(ShipState::decloaked) || ship->flags.has(ShipState::decloaking))
        resourceEngage(ship->cloak);
}

void debugToggleGunnery(Ship* ship) {
    ship->flags2.set(ShipState2::gunnery, !ship->flags2.has(ShipState2::gunnery));
}

void debugSteady(Ship* ship) {
    objectSetAngles(ship->object, 0, 0, 0);
    objectStopSpin(ship->object);
    ship->object->velocity = ship->object->localVelocity = ship->velocity = {};
}

void debugBlowUpOthers() {
    for (Ship& ship : ships())
        if (&ship != shipGetPlayer() && !ship.flags.has(ShipState::retired))
            shipStartExplosion(&ship);
    mainSetEditShip(shipGetPlayer());
}

void debugTogglePaintMode() {
    mainToggleShipEdit();
    keySetFlightControlsEnabled(!mainShipEditIsOn());
}

void debugSavePaint() {
    if (Ship* const ship = mainGetEditShip(); ship && mainShipEditIsOn()) editSaveAreas(ship);
}
