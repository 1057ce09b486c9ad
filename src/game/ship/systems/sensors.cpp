#include "game/ship/systems/sensors.h"

#include "base/random.h"
#include "base/state.h"
#include "game/core/bridge.h"
#include "game/core/clock.h"
#include "game/ship/flight/targetchoice.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/scan.h"
#include "game/world/galaxy/locations.h"
#include "game/world/objects.h"

#include <algorithm>
#include <utility>

namespace {

struct Dropout {
    Ref<Ship> ship;     // whose target is put aside
    int64_t until = 0;  // game time, ms
};
MissionState<Dropout> dropout;

void putTargetAside(Ship& ship) {
    ship.savedTarget = std::exchange(ship.target, {});
    ship.savedSubtarget = std::exchange(ship.subtarget, {});
    shipSendTarget(&ship);
}

void endDropout(Ship& ship) {
    dropout->ship.reset();
    const auto target = std::exchange(ship.savedTarget, {});
    const auto subtarget = std::exchange(ship.savedSubtarget, {});
    if (!target || ship.target) return;
    ship.target = target;
    ship.subtarget = subtarget;
    shipSendTarget(&ship);
}

void updateDropout(Ship& ship) {
    constexpr float holdingThreshold = 0.05f;
    constexpr int shortestMs = 500, randomMost = 32767;
    const bool disturbed = shipsGetShieldSuppressor() && &ship == shipGetPlayer() && ship.sensors;
    if (dropout->ship == &ship) {
        if (disturbed && ship.target)
            putTargetAside(ship);
        else if (!disturbed || clockGetGameTimeLong() > dropout->until)
            endDropout(ship);
        return;
    }
    if (!disturbed) return;
    if (dropout->ship) endDropout(*dropout->ship);  // the player has changed ships
    const float luck = static_cast<float>(randNext()) / randomMost;
    if (resourceGetEffectiveEfficiency(ship.sensors) * luck >= holdingThreshold || !ship.target)
        return;
    putTargetAside(ship);
    dropout->ship = &ship;
    dropout->until = clockGetGameTimeLong() + shortestMs + randNext() * shortestMs / randomMost;
}

bool isOutOfReach(const TargetRecord& record) {
    if (!record.ship) return !spaceIsCurrentLocation(record.object->location);
    return !spaceIsCurrentLocation(record.ship->location) ||
           record.ship->flags.hasAny(
               {ShipState::hidden, ShipState::retired, ShipState::unscannable});
}

void targetRecordRefresh(Ship& ship, std::optional<TargetRecord>& record,
                         std::optional<Subtarget>& subtarget) {
    if (!record) return;
    if (!record->ship && !record->object) {
        record.reset();
        subtarget.reset();
        return;
    }
    if (isOutOfReach(*record)) shipAutoTarget(&ship);
    if (!record) return;

    // A good crew lifts the efficiency above 1, which must take nothing off the bands' bits.
    const float impairment =
        ship.sensors ? std::max(1 - resourceGetEffectiveEfficiency(ship.sensors), 0.f) : 0;
    record->distanceSq = record->ship ? scanSurfaceDistanceSq(&ship, record->ship.get())
                                      : scanSurfaceDistanceSq(&ship, record->object.get());
    const auto bands = static_cast<float>(scanRangeFlags(&ship, record->distanceSq).word());
    const int before = std::exchange(record->rangeFlags, static_cast<int>(bands + 3 * impairment));
    const bool crossed = (before ^ record->rangeFlags) & static_cast<int>(ScanRange::under25000);
    if (crossed && &ship == shipGetPlayer()) bridge().targetRangeChanged(&ship);
}

void useAtOnce(Resource* resource) { resourceUse(resource); }

constexpr int defaultScanMode = 2;

}  // namespace

void shipUpdateSensorDropout(Ship* ship) {
    updateDropout(*ship);
    targetRecordRefresh(*ship, ship->target, ship->subtarget);
    targetRecordRefresh(*ship, ship->savedTarget, ship->savedSubtarget);
}

void scannerInstallHooks(Ship* ship) {
    if (!ship->scanners) return;
    ResourceHooks& hooks = *ship->scanners;
    hooks = {};
    hooks.onActivationResult = [](Resource* scanners, bool newly, ResourceProblems problems) {
        const bool started = newly && !problems;
        if (!started) resourceDeactivate(scanners);
        return started;
    };
    hooks.onEngagedTick = useAtOnce;
}

void commInstallHooks(Ship* ship) {
    if (ship->comm) ship->comm->onEngagedTick = useAtOnce;
}

int shipScanModeUp(Ship* ship) {
    if (!ship) return 0;
    const int mode = ship->scanMode;
    ship->scanMode = mode >= 0 && mode <= 3 ? std::min(mode + 1, 3) : defaultScanMode;
    return mode;
}

int shipScanModeDown(Ship* ship) {
    if (!ship) return 0;
    const int mode = ship->scanMode;
    ship->scanMode = mode >= 0 && mode <= 3 ? std::max(mode - 1, 0) : defaultScanMode;
    return mode;
}

int scanCaption(int index) {
    // clang-format off
    static constexpr uint8_t captions[] = {
        0,
        111, 112, 113, 114, 115, 116, 117,
        118, 118, 119, 120, 121, 122, 123, 124,
        125, 125, 126, 126, 128, 126, 126, 126, 126,
        127, 128, 126, 126, 128, 126, 126, 126, 126,
        129, 130, 130, 130, 131, 130, 130, 130, 130,
        132, 130, 130, 130, 133, 130, 130, 130, 130,
        135, 134, 137, 134, 134, 135, 136, 135, 138,
        134, 134, 135, 134, 134, 135, 135, 134, 135,
        139, 142, 140, 144, 142, 141, 142, 141, 144, 141,
        141, 141, 144, 142, 139, 141, 144, 141, 144,
        145, 146, 147, 148, 144, 149, 150, 151, 152, 144,
        153, 154, 155, 156, 157, 158, 159, 160,
    };
    // clang-format on
    static_assert(std::size(captions) == 107);
    return index >= 0 && index < std::ssize(captions) ? captions[index] : 0;
}
