#include "game/ai/process/behavior.h"

#include "game/ai/agent/shipprocess.h"
#include "game/core/debug.h"
#include "game/ship/record.h"

namespace {

ProcessPtr setFamily(const char* name, AgentMode family) {
    return shipProcess(name, {}, {}, [family](const ShipStep& step) {
        step.agent.mode.clear(agentPlanFamilies);
        step.agent.mode.set(family);
        return Status::succeeded;
    });
}

}  // namespace

ProcessPtr SetAttackingFlagProcess() {
    return setFamily("SetAttackingFlagProcess", AgentMode::attacking);
}
ProcessPtr SetFleeingFlagProcess() {
    return setFamily("SetFleeingFlagProcess", AgentMode::fleeing);
}
ProcessPtr SetFakingFlagProcess() { return setFamily("SetFakingFlagProcess", AgentMode::faking); }
ProcessPtr SetLoiteringFlagProcess() {
    return setFamily("SetLoiteringFlagProcess", AgentMode::loitering);
}
ProcessPtr SetFightingTractoringFlagProcess() {
    return setFamily("SetFightingTractoringFlagProcess", AgentMode::fightingTractoring);
}
ProcessPtr SetFacingAndShootingFlagProcess() {
    return setFamily("SetFacingAndShootingFlagProcess", AgentMode::facingAndShooting);
}
ProcessPtr SetEscortingFlagProcess() {
    return setFamily("SetEscortingFlagProcess", AgentMode::escorting);
}
ProcessPtr SetLeavingTerrainToWarpFlagProcess() {
    return setFamily("SetLeavingTerrainToWarpFlagProcess", AgentMode::leavingTerrainToWarp);
}
ProcessPtr SetRetrievingFightersFlagProcess() {
    return setFamily("SetRetrievingFightersFlagProcess", AgentMode::retrievingFighters);
}
ProcessPtr SetSearchingForCloakedShipFlagProcess() {
    return setFamily("SetSearchingForCloakedShipFlagProcess", AgentMode::searchingForCloaked);
}

ProcessPtr RTurnAIOn() {
    return shipProcess("RTurnAIOn", {}, {}, [](const ShipStep& step) {
        step.ship->aiFlags.set({AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP});
        return Status::succeeded;
    });
}

ProcessPtr PrintProcess(std::string_view text) {
    constexpr size_t longest = 255;
    const auto print = [line = std::string(text.substr(0, longest))](const ShipStep& step) {
        debugPrint("PrintProcess for %s: %s\n", step.agent.GetName(), line.c_str());
        return Status::running;
    };
    return shipProcess("PrintProcess", {}, {}, print);
}
