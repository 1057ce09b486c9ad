#include "game/ai/process/behavior.h"

#include "game/ai/agent/shipprocess.h"
#include "game/ship/record.h"

namespace {

// One bit each, of agentPlanFamilies.
enum class Family : uint64_t {
    attacking = uint64_t(AgentMode::attacking),
    fleeing = uint64_t(AgentMode::fleeing),
    faking = 0x20,
    loitering = 0x40,
    fightingTractoring = 0x80,
    facingAndShooting = 0x100,
    escorting = 0x200,
    leavingTerrainToWarp = 0x800,
    retrievingFighters = 0x1000,
    searchingForCloaked = uint64_t(AgentMode::searchingForCloaked),
};

ProcessPtr setFamily(const char* name, Family family) {
    return shipProcess(name, {}, {}, [family](const ShipStep& step) {
        step.agent.mode.clear(agentPlanFamilies);
        step.agent.mode.set(AgentMode(family));
        return Status::succeeded;
    });
}

}  // namespace

ProcessPtr SetAttackingFlagProcess() {
    return setFamily("SetAttackingFlagProcess", Family::attacking);
}
ProcessPtr SetFleeingFlagProcess() { return setFamily("SetFleeingFlagProcess", Family::fleeing); }
ProcessPtr SetFakingFlagProcess() { return setFamily("SetFakingFlagProcess", Family::faking); }
ProcessPtr SetLoiteringFlagProcess() {
    return setFamily("SetLoiteringFlagProcess", Family::loitering);
}
ProcessPtr SetFightingTractoringFlagProcess() {
    return setFamily("SetFightingTractoringFlagProcess", Family::fightingTractoring);
}
ProcessPtr SetFacingAndShootingFlagProcess() {
    return setFamily("SetFacingAndShootingFlagProcess", Family::facingAndShooting);
}
ProcessPtr SetEscortingFlagProcess() {
    return setFamily("SetEscortingFlagProcess", Family::escorting);
}
ProcessPtr SetLeavingTerrainToWarpFlagProcess() {
    return setFamily("SetLeavingTerrainToWarpFlagProcess", Family::leavingTerrainToWarp);
}
ProcessPtr SetRetrievingFightersFlagProcess() {
    return setFamily("SetRetrievingFightersFlagProcess", Family::retrievingFighters);
}
ProcessPtr SetSearchingForCloakedShipFlagProcess() {
    return setFamily("SetSearchingForCloakedShipFlagProcess", Family::searchingForCloaked);
}

ProcessPtr RTurnAIOn() {
    return shipProcess("RTurnAIOn", {}, {}, [](const ShipStep& step) {
        step.ship->aiFlags.set({AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP});
        return Status::succeeded;
    });
}
