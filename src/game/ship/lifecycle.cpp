#include "game/ship/lifecycle.h"

#include "base/state.h"
#include "engine3d/scene.h"
#include "game/core/bridge.h"
#include "game/core/peers.h"
#include "game/ship/handles.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"

#include <algorithm>
#include <numbers>

namespace {

struct Lifecycle {
    int loading = 0;
    std::vector<const Ship*> beingDeleted;
};
ProgramState<Lifecycle> state;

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
    for (WeaponGroup& group : ship.weaponGroups) group.ship = &ship;
}

}  // namespace

void shipsInit() {}

void shipsFreeAll() {
    for (Ship& ship : ships()) shipDelete(&ship);
    interpretHandlesFree();
    shipListFreeDeleted();
}

Ship* shipCreate() {
    Ship* const ship = shipListAppend();
    setDefaults(*ship);
    bridge().shipCreated(ship);
    peers().netOnShipCountChanged();
    interpretAddHandle(ship);
    return ship;
}

void shipSetName(Ship* ship, std::string_view name) { ship->name = name.substr(0, 31); }

void shipRetire(Ship* ship) { ship->flags.set(ShipState::retired); }

void shipDelete(Ship* ship) {
    if (!shipIsValid(ship) || shipIsBeingDeleted(ship)) return;
    state->beingDeleted.push_back(ship);
    shipCallDeleteCallbacks(ship);
    interpretRemoveHandle(ship);
    shipUnlink(ship);
    sceneFree(ship->scene);
    objectFreeTree(ship->object);
    shipListBury(ship);
    std::erase(state->beingDeleted, ship);
}

bool shipIsBeingDeleted(const Ship* ship) {
    return std::ranges::count(state->beingDeleted, ship) > 0;
}

ShipLoadingScope::ShipLoadingScope() { ++state->loading; }
ShipLoadingScope::~ShipLoadingScope() { --state->loading; }
bool shipIsLoading() { return state->loading > 0; }
