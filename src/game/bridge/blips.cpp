#include "game/bridge/blips.h"

#include "base/ref.h"
#include "base/state.h"
#include "engine3d/poly.h"
#include "engine3d/polyrender.h"
#include "engine3d/scene.h"
#include "engine3d/targetview.h"
#include "game/ai/combat/evaluation.h"
#include "game/bridge/screenshow.h"
#include "game/core/bridge.h"
#include "game/core/teams.h"
#include "game/hud/hudoptions.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/show/draw.h"
#include "game/ship/systems/shading.h"
#include "game/weapon/effects/tractor.h"

#include <algorithm>
#include <utility>

namespace {

constexpr size_t mostBlips = 256;
constexpr double faintLevel = 0.1;

struct Blips {
    std::vector<RadarBlip> all;
};
MissionState<Blips> blips;

struct BlipColors {
    int celestial, faint;
    std::array<int, 3> byRelation;  // friend, neutral, enemy
};
constexpr BlipColors targetColors{79, 81, {62, 54, 77}}, otherColors{78, 80, {60, 51, 76}};

int blipColor(Ship* player, Ship& ship, int relation) {
    const bool isTarget = shipTargetShip(player) == &ship;
    if (isTarget && ship.hudNameColor2) return ship.hudNameColor2;
    if (ship.hudNameColor) return ship.hudNameColor;
    const BlipColors& colors = isTarget ? targetColors : otherColors;
    if (ship.flags2.has(ShipState2::celestialBody)) return colors.celestial;
    if (shipDetectionLevel(player, &ship, true) < faintLevel) return colors.faint;
    return colors.byRelation[static_cast<size_t>(std::clamp(relation, 0, 2))];
}

void addBlip(Ship* player, Ship& ship) {
    if (!player || &ship == player || ship.flags.has(ShipState::unscannable)) return;
    if (!shipGetRadarControl() || blips->all.size() == mostBlips) return;
    if (!player->sensors || !player->sensors->has(ResourceFlag::online)) return;
    const int relation = teamGetRelationship(player->team, ship.team);
    if (relation != teamFriend && !shipCanTarget(player, &ship)) return;

    // Seen from the ship, wherever the camera is.
    const int color = blipColor(player, ship, relation);
    blips->all.push_back({shipGetRelativePosition(player, &ship),
                          ship.flags.has(ShipState::cloaked) ? hudBlinkValue(color) : color,
                          ship.radius});
}

constexpr float scanRanges[] = {20000, 100000, 500000, 5e7f, 5e7f};  // by scanMode
constexpr int shortRange = 1, mediumRange = 2;

struct FittedRange {
    Ref<Ship> ship;
    int mode = shortRange;  // also of the player's next ship
    bool isHisOwn = false;
};
MissionState<FittedRange> fitted;

void fitScanRange(Ship& player) {
    if (fitted->ship.get() != &player) {
        fitted->ship = &player;
        player.scanMode = fitted->mode;
    }
    if (std::exchange(fitted->mode, player.scanMode) != player.scanMode) fitted->isHisOwn = true;
    const Ship* const target = shipTargetShip(&player);
    if (fitted->isHisOwn || !target) return;

    const float distance = vectorLength(shipGetRelativePosition(&player, target));
    // The radar's plane ends at two thirds of the range. It comes in later than it goes out.
    const auto shows = [&](int mode) {
        return distance < scanRanges[mode] * (mode < player.scanMode ? 0.6f : 0.65f);
    };
    int mode = 0;
    while (mode < mediumRange && !shows(mode)) ++mode;
    player.scanMode = fitted->mode = mode;
}

void showInTargetView(const Ship& ship) {
    const auto [x, y, width, height] = bridge().hudGetTargetViewRect();
    polySetTargetView(ship.object, x, y, x + width, y + height, ship.radius);
    if (const Scene* const scene = ship.scenes.front().scene) polySetTargetViewObject(scene->root);
}

}  // namespace

void shipsDraw() {
    blips->all.clear();
    Ship* const player = shipGetPlayer();
    for (Ship& ship : ships()) {
        if (ship.tractorHolder && ship.tractorHolder->flags.has(ShipState::hidden)) continue;
        shipSetShadingLevels(&ship);
        const bool isTarget = player && shipTargetShip(player) == &ship && !ship.scenes.empty();
        if (isTarget) showInTargetView(ship);
        if (&ship != shipGetCameraShip() && shipDraw(&ship)) addBlip(player, ship);
        if (isTarget) polyClearTargetView();
    }
    tractorDrawBeams();
    if (player) fitScanRange(*player);
}

std::span<const RadarBlip> shipsGetRadarBlips() { return blips->all; }

float shipGetScanRange(const Ship* ship) {
    const bool known = ship && ship->scanMode >= 0 && ship->scanMode < std::ssize(scanRanges);
    return scanRanges[known ? ship->scanMode : mediumRange];
}

void shipKeepScanRange() { fitted->isHisOwn = true; }

void shipCycleSensorRange(Ship* ship) {
    ship->scanMode = ship->scanMode >= 0 && ship->scanMode <= 3 ? (ship->scanMode + 1) % 4 : 2;
}
