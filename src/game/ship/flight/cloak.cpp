#include "game/ship/flight/cloak.h"

#include "engine3d/scene.h"
#include "game/core/frametime.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/life/playersounds.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/ship/systems/activation.h"
#include "game/sound/sfx.h"

namespace {

constexpr float friendsVisibility = 0.25f;
constexpr float allTheWay = 2;

float visibilityFloor(const Ship* ship) {
    return shipIsFriendlyToPlayer(ship) ? friendsVisibility : 0;
}

void addVisibility(Ship* ship, float change) {
    const float floor = visibilityFloor(ship);
    for (const DetailLevel& level : ship->scenes) {
        if (!level.scene) continue;
        for (Object3D* part : level.scene->objects)
            if (part) objectAddVisibility(part, change, floor);
    }
    if (ship->object) objectAddVisibility(ship->object, change, floor);
}

void setState(Ship* ship, ShipState state) {
    ship->flags.clear(shipCloakStates | ShipState::decloaked);
    ship->flags.set(state);
}

void play(Ship* ship, PlayerSound slot, int sound) {
    if (ship == shipGetPlayer())
        sfxPlayInSlot(shipPlayerSound(slot), sound, soundLoadedWhole, sound16Bit, sfxLoop, 0, 0,
                      false);
    else
        sfxPlayAt(shipSoundTarget(ship, true), sound, true);
}

bool isGoingOrGone(const Ship* ship) {
    return ship->flags.hasAny({ShipState::cloaking, ShipState::cloaked});
}

// The part of a fade that this frame covers.
float shareOf(float fadeSeconds) {
    return fadeSeconds > 0 ? static_cast<float>(mainGetFrameTime()) / fadeSeconds : allTheWay;
}

void tellPeers(Ship* ship, bool on) {
    if (netGameActive() && shipIsLocal(ship)) peers().netSendCloakState(ship, on);
}

// --- The device's hooks -------------------------------------------------------------------------

bool refuse(Resource* cloak, ResourceProblems) {
    resourceDeactivate(cloak);
    return false;
}

bool beginOnPower(Resource* cloak, bool newlyPowered, ResourceProblems problems) {
    Ship* const ship = cloak->ship;
    const bool breaching =
        ship->flags2.has(ShipState2::coreBreach) && !ship->flags2.has(ShipState2::coreEjected);
    if (!newlyPowered || problems || breaching) return refuse(cloak, problems);
    if (isGoingOrGone(ship)) return true;
    tellPeers(ship, true);
    shipBeginCloaking(ship);
    return true;
}

void end(Resource* cloak) {
    if (!isGoingOrGone(cloak->ship)) return;
    tellPeers(cloak->ship, false);
    shipBeginDecloaking(cloak->ship);
}

}  // namespace

void shipCloakOn(Ship* ship) { resourceEngage(ship->cloak); }
void shipCloakOff(Ship* ship) { resourceDeactivate(ship->cloak); }

void cloakInstallHooks(Ship* ship) {
    Resource* const cloak = ship->cloak;
    if (!cloak) return;
    cloak->onActivate = cloak->onEngage = [](Resource*, bool) { return true; };
    cloak->onActivationResult = beginOnPower;
    cloak->onPowered = cloak->onRepowered = refuse;
    cloak->onPowerLost = [](Resource* device) { shipCloakOff(device->ship); };
    cloak->onDeactivate = end;
    cloak->onUse = [](Resource* device, int) { end(device); };
    cloak->onEngagedTick = nullptr;
    cloak->onEngageRequest = cloak->onEngagePowered =
        cloak->onEngagePoweredAlt = [](Resource*, ResourceProblems) { return true; };
}

void shipBeginCloaking(Ship* ship) {
    setState(ship, ShipState::cloaking);
    play(ship, PlayerSound::cloak, SoundId::cloak);
}

void shipBeginDecloaking(Ship* ship) {
    setState(ship, ShipState::decloaking);
    objectShow(ship->object);
    play(ship, PlayerSound::decloak, SoundId::decloak);
}

void shipCloakImmediately(Ship* ship) {
    addVisibility(ship, -allTheWay);
    setState(ship, ShipState::cloaked);
    ship->flags2.set(ShipState2::resyncWanted);
    if (!shipIsFriendlyToPlayer(ship)) objectHide(ship->object);
}

void shipDecloakImmediately(Ship* ship) {
    addVisibility(ship, allTheWay);
    setState(ship, ShipState::decloaked);
    ship->flags2.set(ShipState2::resyncWanted);
    objectShow(ship->object);
}

void shipUpdateCloakFade(Ship* ship) {
    const float visibility = objectGetVisibility(ship->object);
    if (ship->flags.has(ShipState::cloaking)) {
        const float floor = visibilityFloor(ship);
        if (visibility <= floor) return shipCloakImmediately(ship);
        addVisibility(ship, -(1 - floor) * shareOf(ship->CloakTime));
    } else if (ship->flags.has(ShipState::decloaking)) {
        if (visibility >= 1) return shipDecloakImmediately(ship);
        addVisibility(ship, shareOf(ship->DecloakTime));
    }
}

void shipUpdateCloakTimers(Ship* ship) {
    if (!ship->cloak) return;
    const auto seconds = static_cast<float>(mainGetFrameTime());
    const bool cloaked = isGoingOrGone(ship);
    ship->cloakedTime = cloaked ? ship->cloakedTime + seconds : 0;
    ship->uncloakedTime = cloaked ? 0 : ship->uncloakedTime + seconds;
}
