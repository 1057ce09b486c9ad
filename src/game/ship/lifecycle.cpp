#include "game/ship/lifecycle.h"

#include "base/state.h"
#include "engine3d/scene.h"
#include "game/ai/agent/hooks.h"
#include "game/ai/order/statbattle.h"
#include "game/core/bridge.h"
#include "game/core/clock.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/picture/icons.h"
#include "game/resource/marines.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/shipupdate.h"
#include "game/ship/flight/target.h"
#include "game/ship/flight/targetchoice.h"
#include "game/ship/handles.h"
#include "game/ship/life/commlist.h"
#include "game/ship/life/death.h"
#include "game/ship/life/player.h"
#include "game/ship/load/modelmarks.h"
#include "game/ship/load/soundset.h"
#include "game/ship/load/weapongroups.h"
#include "game/ship/messagequeue.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/show/effects.h"
#include "game/ship/systems/messages.h"
#include "game/sound/sfx.h"
#include "game/weapon/effects/pointmgr.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/effects/tractorsounds.h"
#include "game/weapon/specialweapons.h"
#include "game/world/galaxy/loading.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/wingmen.h"
#include "game/world/objects.h"

#include <algorithm>
#include <numbers>

namespace {

constexpr size_t longestName = 31;

struct Lifecycle {
    bool initialised = false;
    int loading = 0;
    std::vector<const Ship*> beingDeleted;
};
ProgramState<Lifecycle> lifecycle;

void setDefaults(Ship& ship) {
    ship.flags = ShipState::decloaked;
    ship.ArmorRating = 1;
    ship.repairSpeedFactorBase = ship.repairSpeedFactor = ship.repairSpeedFactor2 = 1;
    ship.MaxAngularAcceleration = {0.012f, 0.012f, 0.012f};
    ship.MaxAcceleration = {60, 60, 60};
    ship.MaxVelocity = 120;
    ship.Scale = 1;
    ship.AnimSpeed = -1;
    ship.Personality = {0.9f, 0.25f, 0.1f};
    ship.MinTimeInSecToRecloak = 10;
    ship.MaxAITimeInSecCloaked = 30;
    ship.CloakTime = 4;
    ship.DecloakTime = 2;
    ship.TractorBeamSoundSet = 100;
    ship.MarineGroupSize = ship.MaxEnemies = 10;
    ship.BonusToBoardingPartyDefense = 1.2f;
    ship.Mass = ship.Diameter = 1000;
    ship.aimDirection = {0, 0, 1};
    ship.HitPoints = 560;
    ship.scanMode = 2;
    ship.maneuverMode = ManeuverMode::maintain;
    ship.MaxGunneryAngle = std::numbers::pi_v<float> / 4;
    ship.minGunneryAngle = -ship.MaxGunneryAngle;
    ship.CollisionDamageScale = ship.HullClass = ship.BoardingPartyOffenseMultiplier = 1;
    ship.HullHitsHurtsCrewFactor = 1;
    shipSetWeaponDefaults(&ship);
}

// --- What the other ships make of a loss

void removeFromCommLists(const auto* gone) {
    for (Ship& ship : ships())
        if (ship.comm) shipRemoveCommEntry(&ship, gone);
}

void shipOnDeleteClearPlayer(Ship* ship) {
    interpretRemoveHandle(ship);
    shipCancelPlayerRequest(ship);
}

// It has died, or is being deleted.
void shipOnShipGone(Ship* gone) {
    removeFromCommLists(gone);
    if (gone == shipGetCameraShip()) shipSetCameraShip(nullptr);
    if (gone == shipsGetCameraFollow()) shipsClearCameraFollow();
    if (gone == shipGetPlayer()) {
        bridge().engineeringResetRepairAllocation();
        shipStorePlayer(nullptr);
    }
    for (Ship& ship : ships()) {
        if (ship.lockedTarget == gone) ship.lockedTarget.reset();
        if (&ship == shipGetPlayer() && shipTargetShip(&ship) == gone) shipAutoTarget(&ship);
        if (ship.tractoredShip == gone) tractorRelease(&ship);
    }
    if (gone->tractoredShip) tractorRelease(gone);
}

void shipOnObjectDeleted(WorldObject* object) {
    removeFromCommLists(object);
    Ship* const player = shipGetPlayer();
    if (player && shipTargetWorldObject(player) == object) shipAutoTarget(player);
}

// --- The steps of a deletion

void retireAll(std::vector<Ref<Ship>>& craft) {
    for (const Ref<Ship>& one : std::exchange(craft, {}))
        if (one) shipRetire(one.get());
}

// What the delete callbacks no longer find.
void releaseFirst(Ship* ship) {
    retireAll(ship->fighters);
    specialWeaponsFreeShip(ship);
    if (ship->flags2.has(ShipState2::celestialBody)) spaceForgetShip(ship);
    ship->militia.reset();
    if (ship->security) ship->security->marines.reset();
    objectFreeTree(std::exchange(ship->TractorBeamObject, nullptr));
    ship->debrisSet.reset();
    removeFromCommLists(ship);
    ship->objectives.reset();
    ship->navObjectives.reset();
}

// What burns or glows on the model stays behind.
void freeModel(Ship* ship) {
    if (ship->object) {
        effectsDetachObject(ship->object);
        pointmgrDetachObject(ship->object);
    }
    ship->scene = nullptr;
    for (const DetailLevel& level : std::exchange(ship->scenes, {})) {
        if (level.scene) pointmgrDetachObject(level.scene->root);
        sceneFree(level.scene);
    }
    if (ship->object) objectDetach(ship->object);
    objectFreeTree(std::exchange(ship->object, nullptr));
    iconFree(std::exchange(ship->sprite, nullptr));
    ship->shield.reset();
}

void freeSystems(Ship* ship) {
    if (ship->probe)
        for (Ship* probe : ship->probe->probes)
            if (shipIsValid(probe)) shipRetireEverywhere(probe);
    BoardingPartyFreeList(ship);
    for (WeaponGroup& group : ship->weaponGroups)
        objectFreeTree(std::exchange(group.tractorBeam, nullptr));
    for (const TimedEvent event :
         {ship->lifeSupportEvent, ship->brownOutEvent, ship->coreBreachEvent})
        eventDelete(event);
    for (const TimedEvent event : ship->hulkEvents) eventDelete(event);
    static_cast<ShipSlots&>(*ship) = {};
    ship->resources.clear();
}

void dropTarget(Ship* ship) {
    ship->target.reset();
    ship->subtarget.reset();
    shipSendTarget(ship);
}

}  // namespace

void shipsInit() {
    if (std::exchange(lifecycle->initialised, true)) return;
    tractorReadSounds();
    shipAddDeleteCallback(shipOnDeleteClearPlayer);
    shipAddDeleteCallback(shipOnShipGone);
    shipAddDiedCallback(shipOnShipGone);
    objmgrAddDeleteCallback(shipOnObjectDeleted);
    shipsSetPlayerDeathState(DeathState::none);
    bridge().engineeringResetRepairAllocation();
}

void shipsFreeAll() {
    if (!std::exchange(lifecycle->initialised, false) && !shipGetNext(nullptr) &&
        shipsDeleted().empty())
        return;
    shipsForgetWarpedShips();
    shipSwitchPlayer(nullptr);
    for (Ship& ship : ships()) shipDelete(&ship);
    statBatDeleteAll();
    interpretHandlesFree();
    tractorFreeAll();
    shipListFreeDeleted();
    bridge().viewerFreeModels();
    sceneFreeCache();

    shipRemoveDeleteCallback(shipOnDeleteClearPlayer);
    shipRemoveDeleteCallback(shipOnShipGone);
    shipRemoveDiedCallback(shipOnShipGone);
    objmgrRemoveDeleteCallback(shipOnObjectDeleted);
    shipFreeDefaultMessages();
    shipClearMessageQueue();
}

Ship* shipCreate() {
    Ship* const ship = shipListAppend();
    setDefaults(*ship);
    ship->lastUpdateTime = clockGetMissionTime();
    ship->location = spaceGetLocation();
    bridge().shipCreated(ship);
    peers().netOnShipCountChanged();
    interpretAddHandle(ship);
    return ship;
}

void shipSetName(Ship* ship, std::string_view name) {
    ship->name = std::string(name.substr(0, longestName));
    shipApplyNameDecals(ship);
    Ship* const player = shipGetPlayer();
    if (player && shipTargetShip(player) == ship) bridge().targetChanged(player);
}

void shipIntroduce(Ship* ship, int id) {
    if (!netGameActive()) return;
    shipSetId(ship, id != 0 ? id : shipNewId());
    peers().netResetMotionSync(ship);
    peers().netInitChildShips(ship);
    peers().netSendShipState(ship);
}

void shipRetire(Ship* ship) {
    ship->flags.set(ShipState::retired);
    shipDeleteAI(ship);
}

void shipRetireEverywhere(Ship* ship) {
    shipSetFlags(ship, true, ShipState::retired);
    shipRetire(ship);
}

void shipDelete(Ship* ship) {
    if (!shipIsValid(ship) || shipIsBeingDeleted(ship)) return;
    lifecycle->beingDeleted.push_back(ship);
    releaseFirst(ship);
    shipCallDeleteCallbacks(ship);
    shipUnlink(ship);

    if (ship->attachNode) shipDetachFromLeader(ship, false);
    shipDeleteAI(ship);
    sfxStopObjectSounds(ship);
    shipFreeSounds(ship);
    bridge().shipReleaseMenuPictures(ship);
    ship->screens.reset();
    freeSystems(ship);
    freeModel(ship);
    dropTarget(ship);
    if (Ship* const player = shipGetPlayer(); player && shipTargetShip(player) == ship)
        dropTarget(player);
    shipListBury(ship);
    std::erase(lifecycle->beingDeleted, ship);
}

bool shipIsBeingDeleted(const Ship* ship) {
    return std::ranges::count(lifecycle->beingDeleted, ship) > 0;
}

ShipLoadingScope::ShipLoadingScope() { ++lifecycle->loading; }
ShipLoadingScope::~ShipLoadingScope() { --lifecycle->loading; }
bool shipIsLoading() { return lifecycle->loading > 0; }
