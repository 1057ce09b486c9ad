#include "game/ai/agent/hooks.h"

#include "base/state.h"
#include "game/ai/agent/conditions.h"
#include "game/ai/agent/photon.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/agent/squadron.h"
#include "game/ai/core/memory.h"
#include "game/ai/core/random.h"
#include "game/ai/order/creworders.h"
#include "game/ai/order/statbattle.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/weapon/attackinfo.h"

namespace {

constexpr double secondsBetweenSaves = 300;

struct Saving {
    double lastTime = 0;
};

ProgramState<Saving> saving;

void postGunner(Ship* ship) {
    switch (ship->gunnerMode) {
        case GunnerMode::fireAtWill:
            shipOrderGunnerFireAtAnyEnemy(ship);
            break;
        case GunnerMode::targetOnly:
            shipOrderGunnerFireOnTargetOnly(ship);
            break;
        case GunnerMode::ceaseFire:
            shipOrderGunnerCeaseFire(ship);
            break;
    }
}

void reportLeaks() {
    if (const int left = RProcess::liveCount()) {
        debugPrint("#Processes left %d\n", left);
        PrintAllProcesses();
    }
    if (const int left = RRSVarList::liveCount()) debugPrint("#RRSVarLists left %d\n", left);
    if (const int left = RPlan::liveCount()) {
        debugPrint("#RPlans left %d\n", left);
        PrintAllPlans();
    }
    if (const int left = RRSVarsInUse()) debugPrint("#RRSVars left %d\n", left);
}

}  // namespace

bool shipAITick(Ship* ship) {
    if (!shipIsValid(ship)) return false;
    if (const auto agent = ship->ai; agent && ship->aiFlags.has(AiFlag::AI_ON)) {
        agent->Tick();
        return true;
    }
    // Its AI was switched off in a warp, which would never end.
    if (ship->ai && ship->flags2.has(ShipState2::warpAiTick)) ship->ai->planner.ClearPlans();
    if (ship == shipGetPlayer() && ship != shipGetCameraShip()) postGunner(ship);
    return false;
}

bool shipDeleteAI(Ship* ship) {
    if (!shipIsValid(ship)) return false;
    const auto agent = ship->ai;
    if (!agent) return true;
    if (agent->mode.has(AgentMode::reportNodeUsage) && agent->planner.root())
        PrintNodeUsage(*agent->planner.root());
    agent->dismiss();
    ship->ai.reset();
    ship->aiFlags.clear({AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP});
    shipFreeConditionTrees(ship);
    return true;
}

void aiShipDeleteCallback(Ship* ship) {
    shipDeleteAI(ship);
    shipFreeConditionTrees(ship);
    DeletePhotonAIsOfShip(ship);
    RemoveShipFromSquadrons(ship);
    statBatRemoveShip(ship);
    for (Ship& other : ships())
        if (other.ai) other.ai->RemoveCombatEvaluation(ship);
}

void aiInit() {
    shipRemoveDeleteCallback(aiShipDeleteCallback);
    shipAddDeleteCallback(aiShipDeleteCallback);
    RandomUniform(-(mainGetFrameCount() & 0x40000000));
}

void aiPeriodicMemorySave() {
    const double now = clockGetGameTime();
    if (now - saving->lastTime <= secondsBetweenSaves) return;
    SaveMemoryFiles();
    saving->lastTime = now;
}

void aiShutdown() {
    DrainRRSVarPool();
    attackFilesFreeAll();
    SaveMemoryFiles();
    FreeMemoryDirectories();
    DeleteAllPhotonAIs();
    reportLeaks();
    freeDefaultResourceParameters();
}
