#include "game/hud/gauges.h"

#include "game/ai/combat/evaluation.h"
#include "game/ai/gunnery/bearing.h"
#include "game/hud/anchor.h"
#include "game/hud/colors.h"
#include "game/hud/hudoptions.h"
#include "game/hud/images.h"
#include "game/hud/sensing.h"
#include "game/resource/transporter.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/target.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/display.h"
#include "game/ship/systems/scan.h"
#include "game/weapon/readiness.h"

#include <algorithm>

namespace {

bool isOnline(const Resource* system) { return system && system->has(ResourceFlag::online); }
int sevenths(const Resource* system) {
    return static_cast<int>(7 * std::clamp(resourceGetChargeFraction(system), 0.f, 1.f));
}

// --- Speed --------------------------------------------------------------------------------------

constexpr int standstill = 42;  // the scale's column

// Where a share of full speed lies on the scale, counted from standstill.
int scalePlace(double part, double whole) {
    const double share = whole > 0 && !std::isnan(part) ? part / whole : 0;
    return static_cast<int>(share >= 0 ? std::min(68 * share, 68.0) : std::max(64 * share, -32.0));
}

// Behind standstill the scale bends downward.
int hudReverseBend(int place) { return std::clamp(-place - 2, 0, 6); }

// A small triangle with its base in this row.
void drawPointer(int place, int y, int way, int row) {
    for (const int side : {-1, 0, 1}) {
        hudPutPixel(standstill + place + side, y, row, 255);
        hudPutPixel(standstill + place + side, y + way, row, side == 0 ? 255 : 127);
    }
    hudPutPixel(standstill + place, y + 2 * way, row, 127);
}

// --- Mounts -------------------------------------------------------------------------------------

// Nothing for a mount that takes no place.
std::optional<int> hudMountStatusRow(const Ship& viewer, const Resource& bank,
                                     const Resource& weapon) {
    if (!isOnline(&weapon) || weapon.has(ResourceFlag::damageArea)) return {};
    if (bank.has(ResourceFlag::destroyed) || weapon.has(ResourceFlag::destroyed))
        return hudDestroyed;
    if (resourceGetEfficiency(&bank) < 0.25f) return hudBlinkValue(hudAlarm);
    const Ship* const target = shipTargetShip(&viewer);
    if (sevenths(&weapon) < 7 || !target) return hudCharged + 7 - sevenths(&weapon);

    constexpr int bearing[] = {hudCharged, hudReady,   hudCaution,
                               hudCaution, hudWarning, hudWarning};
    constexpr int averted[] = {hudCharged, hudCharged, 51, 51, 43, 43};
    const bool bears = weapon.mount && weapon.mount->group->ammunition != 0 &&
                       weaponGetReadyTime(&weapon) &&
                       mountCanAimAtFloat(&viewer, target->object->position, weapon.mount);
    const int step = std::clamp(resourcePowerLevelStep(&bank), 0, 5);
    return bears ? bearing[step] : averted[step];
}

std::vector<int> mountRows(const Ship& ship, size_t group, size_t arc) {
    std::vector<int> rows;
    if (const Resource* const bank = ship.weaponGroups[group].arcSystems[arc])
        for (const auto& weapon : bank->children)
            if (const auto row = hudMountStatusRow(ship, *bank, *weapon)) rows.push_back(*row);
    return rows;
}

// The primary weapons stand in two columns. Returns their width.
int drawGrid(const std::vector<int>& rows, int x, int y) {
    for (int slot = 0; const int row : rows) {
        hudDrawPicture(hudMountMarker, x + slot % 2 * 6, y + slot / 2 * 6, row);
        ++slot;
    }
    return 6 * std::min(static_cast<int>(rows.size()), 2);
}

void drawLaunchers(const Ship& ship, size_t arc, int x, int y, int step) {
    for (int kind = 1; kind < std::ssize(hudShownGroups); ++kind)
        for (const int row : mountRows(ship, hudShownGroups[kind], arc)) {
            hudDrawPicture(hudMountMarker + kind, x, y, row);
            x += step;
        }
}

}  // namespace

void hudDrawSpeedGauge(const Ship& ship) {
    const int top = displayHeight() - 138;
    const bool backward = ship.object->localVelocity.z < 0;
    const int actual = scalePlace(backward ? -ship.speed : ship.speed, ship.MaxVelocity);
    for (const int side : {-1, 0, 1})
        for (int y = top; y < top + 4; ++y)
            hudPutPixel(standstill + actual + side, y + hudReverseBend(actual + side), hudSpeed,
                        side == 0 ? 255 : 127);

    const int wanted = scalePlace(ship.velocity.z, ship.MaxVelocity);
    drawPointer(wanted, top - 7 + hudReverseBend(wanted), 1, hudSpeedWanted);
    const int powered = scalePlace(resourceGetReceivedPower(ship.impulse),
                                   shipImpulsePowerForSpeed(&ship, ship.MaxVelocity));
    drawPointer(std::max(powered, 0), top + 7, -1, hudSpeedPower);
}

int hudTransporterRow(Ship& ship) {
    if (!isOnline(ship.transporter)) return hudHidden;
    if (sevenths(ship.transporter) < 7) return hudCharging + 7 - sevenths(ship.transporter);
    Ship* const target = shipTargetShip(&ship);
    const double strength = target ? TransporterStrength(ship.transporter, target) : 0;
    if (strength < 0.75) return hudWarning;
    if (IsTransportable(target, &ship).result == Transportable::targetShieldsUp)
        return strength < 1 ? hudCaution : hudReady;
    return hudCycle(strength < 1 ? hudRunning : hudRunningStrong);
}

int hudTractorRow(Ship& ship) {
    if (!isOnline(ship.tractorBeam)) return hudHidden;
    if (ship.tractorHolder) return hudCycle(hudRunning);
    if (sevenths(ship.tractorBeam) < 7) return hudCharging + sevenths(ship.tractorBeam);
    if (ship.tractoredShip) return hudCycle(hudRunningStrong);
    Ship* const target = shipTargetShip(&ship);
    const double range = shipDefaults().MaxTractorRange;
    const bool inReach = target && scanSurfaceDistanceSq(&ship, target) < range * range &&
                         shipDetectionLevel(&ship, target, false) >= hudKnowsClass;
    return inReach ? hudReady : hudWarning;
}

void hudDrawForeMounts(const Ship& ship, int x, int y) {
    drawGrid(mountRows(ship, 0, 0), x, y);
    drawLaunchers(ship, 0, x + 13, y, 11);
}

void hudDrawWeaponBank(const Ship& ship, int x, int y, size_t bank) {
    drawLaunchers(ship, bank, x + drawGrid(mountRows(ship, 0, bank), x, y), y + 1, 10);
}

int hudBankWidth(const Ship& ship, size_t bank) {
    const auto slots = [&](size_t group) {
        return static_cast<int>(mountRows(ship, group, bank).size());
    };
    return 6 * std::min(slots(0), 2) + 10 * (slots(1) + slots(2)) + 12 * slots(4);
}
