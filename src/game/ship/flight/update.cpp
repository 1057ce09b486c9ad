#include "game/ship/flight/update.h"

#include "engine3d/scene.h"
#include "engine3d/sprite.h"
#include "game/ai/agent/hooks.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/events.h"
#include "game/core/frametime.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/resource/medical.h"
#include "game/resource/people.h"
#include "game/ship/flight/attachedmodel.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/flight/gunneryaim.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/probes.h"
#include "game/ship/flight/targetchoice.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/life/death.h"
#include "game/ship/life/player.h"
#include "game/ship/life/playersounds.h"
#include "game/ship/life/states.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damagecontrol.h"
#include "game/ship/systems/lifesupport.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/power.h"
#include "game/ship/systems/repair.h"
#include "game/ship/systems/sensors.h"
#include "game/weapon/effects/cage.h"
#include "game/weapon/effects/warpflash.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/terrain.h"
#include "game/world/nebula.h"

#include <algorithm>
#include <utility>

namespace {

constexpr float sabotageInterference = 0.6f;
constexpr float probeSpeed = 300;
constexpr double webSeconds = 18;

bool hasNobodyToFlyIt(const Ship* ship) {
    return !ship->flags2.has(ShipState2::hulk) &&
           shipGetPeople(ship, ShipPeople::crew, PeopleKind::healthy) == 0 &&
           shipGetPeople(ship, ShipPeople::crew, PeopleKind::all) > 0;
}

// --- What acts on the ship from outside ---------------------------------------------------------

void applySabotage(Ship* ship) {
    for (const auto& party : ship->boardingParties) {
        if (party->targets.empty()) continue;
        Resource* const system = shipFindResource(ship, party->targets.front());
        if (!system || system->has(ResourceFlag2::sabotaged)) continue;
        system->flags2.set(ResourceFlag2::sabotaged);
        resourceAddInterference(system, sabotageInterference);
    }
}

void updateWeb(Ship* ship) {
    if (!ship->flags2.has(ShipState2::caged)) return;
    const double factor = spaceGetTerrainEffect(ship, "web", TerrainKind::WeaponBonus);
    ship->webTime += static_cast<float>(mainGetFrameTime());
    if (ship->webTime > webSeconds * (factor > 0 ? factor : 1)) cageOpen(ship);
}

void applySurroundings(Ship* ship, float seconds) {
    for (const auto& system : ship->resources) resourceResetFrame(system.get());
    applySabotage(ship);
    spaceUpdateShipTerrain(ship);
    nebulaAffectShipAll(ship, seconds);
    if (ship->emergencyTurnTime > 0)
        ship->emergencyTurnTime = std::max(ship->emergencyTurnTime - seconds, 0.0f);
    updateWeb(ship);
}

// --- Life support -------------------------------------------------------------------------------

void shutDownWithoutCrew(Ship* ship) {
    const ShipLoadingScope silence;
    ship->repairSpeedFactor = ship->repairSpeedFactor2 = 0;
    for (const auto& system : ship->resources) {
        if (system.get() == ship->hull) continue;
        for (const auto& child : system->children) resourceKnockOut(child.get());
        resourceKnockOut(system.get());
    }
    shipDisable(ship);
    ship->flags.clear(ShipState::crewLost);
    ship->flags2 = {};
}

void loseCrew(Ship* ship) {
    const bool wasPlayers = ship == shipGetPlayer();
    shutDownWithoutCrew(ship);
    shipCallDiedCallbacks(ship);
    debugPrint("Ship's dead, life support ran out.\n");
    if (!wasPlayers) return;
    // The callbacks have taken it from him, but he stays aboard.
    if (shipIsInPlay(ship)) shipSwitchPlayer(ship);
    shipsSetPlayerDeathState(DeathState::crewDied);
}

void watchLifeSupport(Ship* ship) {
    const bool failing = ship->lifeSupport && !resourceIsOnline(ship->lifeSupport);
    if (ship->lifeSupportEvent && !failing) {
        eventDelete(std::exchange(ship->lifeSupportEvent, {}));
        debugPrint("updateShip: Life support event deleted\n");
    } else if (!ship->lifeSupportEvent && failing) {
        shipUpdateLifeSupport(ship);
    }
}

// --- What only the ship's own machine does ------------------------------------------------------

void sendWantedState(Ship* ship) {
    if (!netGameActive() || !ship->flags2.has(ShipState2::resyncWanted)) return;
    for (Resource* system : {ship->shields, ship->cloak})
        if (system) peers().netSyncResource(system);
    ship->flags2.clear(ShipState2::resyncWanted);
}

void repair(Ship* ship, float seconds) {
    if (!ship->damageControl) return;
    const double weights = resourceSumRepairPriority(ship->resources);
    if (weights <= 0) return damageRestoreRepairSections(ship);
    const double rate = double{resourceGetOutput(ship->damageControl)} *
                        double{ship->repairSpeedFactor} * damageBaseRepairFactor(ship);
    resourceRepairList(ship->resources, rate, seconds, 1 / weights);
}

void runSystems(Ship* ship, float seconds) {
    ship->alertState = 0;
    shipAllocatePower(ship);
    if (!shipIsInPlay(ship)) return;
    sendWantedState(ship);
    shipSetAlertLevel(ship, ship->alertState, true);
    repair(ship, seconds);
    shipRollCoreBreach(ship, seconds);
    if (ship->medical) MedicalUpdate(ship->medical);
    breakdownRoll(ship, seconds);
    if (shipIsInPlay(ship)) shipUpdateTarget(ship);
}

// --- What is seen of it -------------------------------------------------------------------------

void advanceSequence(Ship* ship) {
    const auto index = static_cast<size_t>(ship->scene->currentAnimation);
    if (index >= ship->sequences.size()) return;
    const AnimationSequence& sequence = ship->sequences[index];
    if (sceneAdvance(ship->scene, sequence.mode) && sequence.next >= 0)
        sceneSetAnimation(ship->scene, sequence.next, sequence.mode);
}

void animate(Ship* ship) {
    if (ship->scene) {
        advanceSequence(ship);
        if (ship == shipGetPlayer()) sceneApplyFrame(ship->scene);
        // Weapons are mounted on the main scene, and shots hit it, whichever one is shown.
        if (Scene* const main = shipGetMainScene(ship); main && main != ship->scene) {
            sceneCopyMoment(ship->scene, main);
            sceneApplyFrame(main);
        }
    }
    if (ship->sprite) spriteAnimate(*ship->sprite);
}

void matchAnimationToSpeed(Ship* ship) {
    if (ship->AnimSpeed == -1 || !ship->scene) return;
    const float share = ship->MaxVelocity != 0 ? ship->speed / ship->MaxVelocity : 0;
    sceneSetFrameRate(ship->scene, std::min(share * ship->AnimSpeed, ship->maxAnimationRate));
}

void destroyPendingSystems(Ship* ship) {
    if (!ship->flags.has(ShipState::systemDestructionPending)) return;
    ship->flags.clear(ShipState::systemDestructionPending);
    const auto destroy = [](Resource& system) {
        if (!system.has(ResourceFlag::destructionPending)) return;
        system.flags.clear(ResourceFlag::destructionPending);
        resourceDestroy(&system, true);
    };
    for (const auto& system : ship->resources) {
        destroy(*system);
        for (const auto& child : system->children) destroy(*child);
    }
}

void fadeSensorBoost(Ship* ship, float seconds) {
    if (ship->sensorBoost == 0) return;
    const double loss = seconds * shipDefaults().SensorBoostForSeeingDamagedShipsDecayRate;
    ship->sensorBoost = std::max(ship->sensorBoost - static_cast<float>(loss), 0.0f);
}

void recordHistory(Ship* ship) {
    const auto append = [](auto& history, const auto& now) {
        history = {history[1], history[2], now};
    };
    append(ship->positionHistory, shipPosition(ship));
    append(ship->orientationHistory, ship->object->orientation);
    ship->previousFrameMs = std::exchange(ship->lastFrameMs, mainGetFrameTimeMs());
}

// --- The three stages. Each tells whether the update goes on: most steps may run scripts. -------

bool staysAlive(Ship* ship, float seconds) {
    if (hasNobodyToFlyIt(ship)) {
        shipDie(ship, 0);
        return false;
    }
    applySurroundings(ship, seconds);
    if (!shipIsInPlay(ship)) return false;
    if (ship->flags.has(ShipState::dead)) {
        shipDie(ship, 0);
        return false;
    }
    if (ship->flags.has(ShipState::crewLost)) {
        loseCrew(ship);
        return false;
    }
    watchLifeSupport(ship);
    return shipIsInPlay(ship);
}

bool act(Ship* ship, float seconds) {
    const bool local = !netGameActive() || !netIsRemoteObject(ship);
    shipAITick(ship);
    if (local && shipIsInPlay(ship)) runSystems(ship, seconds);
    if (!shipIsInPlay(ship)) return false;
    shipUpdateGunneryAim(ship, seconds);
    if (ship->flags.has(ShipState::probeLaunchRequested)) shipLaunchProbe(ship, probeSpeed);
    shipMove(ship);
    if (local) shipCrossSystemEdge(ship);
    return shipIsInPlay(ship);
}

bool show(Ship* ship, float seconds) {
    shieldUpdateHits(ship->shield.get());
    if (!ship->flags.has(ShipState::exploding))
        shipUpdateCloakFade(ship);
    else if (!shipUpdateExplosion(ship))
        return false;
    shipUpdateCloakTimers(ship);
    fadeSensorBoost(ship, seconds);
    animate(ship);
    if (ship == shipGetPlayer()) shipUpdateEngineSounds(ship);
    destroyPendingSystems(ship);
    matchAnimationToSpeed(ship);
    shipUpdateSensorDropout(ship);
    return shipIsValid(ship);
}

}  // namespace

void updateShip(Ship* ship) {
    const double now = clockGetMissionTime();
    const auto seconds = static_cast<float>(now - ship->lastUpdateTime);
    if (ship->flags2.has(ShipState2::aiTickOnly)) {
        shipWarpAITick(ship);
        return;
    }
    if (!shipIsInPlay(ship) || !ship->object || ship->flags2.has(ShipState2::inStatisticalBattle))
        return;
    if (!staysAlive(ship, seconds) || !act(ship, seconds) || !show(ship, seconds)) return;
    recordHistory(ship);
    ship->lastUpdateTime = now;
}
