#include "game/ship/flight/shipupdate.h"

#include "base/state.h"
#include "game/ai/agent/hooks.h"
#include "game/core/clock.h"
#include "game/core/options.h"
#include "game/resource/marines.h"
#include "game/ship/flight/target.h"
#include "game/ship/flight/update.h"
#include "game/ship/jamming.h"
#include "game/ship/lifecycle.h"
#include "game/ship/messagequeue.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/sound/sfx.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/effects/warpflash.h"

#include <algorithm>
#include <optional>

namespace {

MissionState<std::optional<double>> scriptSpeed;

struct CameraFollow {
    Ref<Ship> ship;
    Vector offset;  // in its frame
};
MissionState<CameraFollow> follow;

MissionState<double> pausedAt;  // real seconds

void deleteIfRetired(Ship* ship) {
    if (!ship->flags.has(ShipState::retired)) return;
    if (!ship->flags.has(ShipState::destroyed)) BoardingPartiesDisperse(ship);
    shipDelete(ship);
}

// A ship in a tractor beam moves right after its holder, not in its own place in the list.
void updateWithItsCatch(Ship* ship) {
    if (!ship->tractorHolder) updateShip(ship);
    deleteIfRetired(ship);
    if (Ship* const held = ship->tractoredShip.get()) {
        updateShip(held);
        deleteIfRetired(held);
    }
}

void moveFollowingCamera() {
    Ship* const camera = shipGetCameraShip();
    if (!follow->ship || !camera) return;
    const Object3D* const followed = follow->ship->object;
    objectSetPositionVector(camera->object,
                            followed->position + followed->orientation * follow->offset);
    objectPointAt(camera->object, followed, 2, 1, 0, 1);
}

// While paused, a system under repair keeps the time of its last step relative to the pause.
void pauseSystems(Ship& ship, bool pause) {
    const double now = clockGetGameTimeMs();
    const auto shift = [&](Resource& system) {
        if (system.has(ResourceFlag::underRepair)) system.lastRepair += pause ? -now : now;
    };
    for (const auto& system : ship.resources) {
        system->flags.set(ResourceFlag::noRecharge, pause);
        shift(*system);
        for (const auto& child : system->children) shift(*child);
    }
}

void pauseSounds(Ship& ship, bool pause) {
    const auto pauseAt = [pause](const SfxTarget& target, int id) {
        if (id != sfxNone) sfxPauseAt(target, id, pause);
    };
    const SfxTarget atShip = shipSoundTarget(&ship, true);
    for (const int id : ship.tractorSounds) pauseAt(atShip, id);
    if (WeaponMount* const mount = ship.tractorBeam ? ship.tractorBeam->tractorMount : nullptr)
        for (const int id : ship.tractorWeaponSounds) pauseAt(mountSoundTarget(mount, true), id);
    pauseAt(atShip, ship.raceSound);
}

// A target, or none, stands for some seconds of real time. A pause takes nothing from them.
void pauseChoice(bool pause) {
    const double now = clockGetRealTime();
    if (pause) {
        *pausedAt = now;
        return;
    }
    Ship* const player = shipGetPlayer();
    if (!player) return;
    const auto shift = [now](double& time) { time = std::min(time + now - *pausedAt, now); };
    shift(player->targetClearTime);
    if (TargetRecord* const record = shipGetTargetRecord(player)) shift(record->setTime);
}

}  // namespace

void shipsUpdateAll() {
    aiPeriodicMemorySave();
    for (const Ship& ship : ships()) teamAddShipJamming(ship.jamming);
    for (Ship& ship : ships())
        if (&ship != shipGetCameraShip()) updateWithItsCatch(&ship);
    if (Ship* const camera = shipGetCameraShip()) {
        updateShip(camera);
        deleteIfRetired(camera);
    }
    warpFlashUpdateAll();
    tractorUpdateAll();
    shipMessageQueueUpdate();
    moveFollowingCamera();
}

void shipsSetPaused(int pause) {
    for (Ship& ship : ships()) {
        pauseSystems(ship, pause != 0);
        pauseSounds(ship, pause != 0);
    }
    pauseChoice(pause != 0);
}

double shipsGetGameSpeed() { return scriptSpeed->value_or(optionsGameSpeed()); }
void shipsSetGameSpeed(double speed) { *scriptSpeed = speed; }

void shipsSetCameraFollow(Ship* ship, const Vector& offset) { *follow = {ship, offset}; }
void shipsClearCameraFollow() { follow->ship.reset(); }
Ship* shipsGetCameraFollow() { return follow->ship.get(); }
