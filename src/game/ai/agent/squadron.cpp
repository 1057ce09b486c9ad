#include "game/ai/agent/squadron.h"

#include "base/state.h"
#include "base/text.h"
#include "game/ai/order/contract.h"
#include "game/ai/order/motionorders.h"
#include "game/ship/ship.h"

#include <algorithm>

namespace {

struct Squadrons {
    std::vector<std::shared_ptr<RSquadronAI>> list;
};
MissionState<Squadrons> squadrons;

// The order goes out once: a member may be given another one afterwards.
class StopSquadronPlan final : public RPlan {
public:
    StopSquadronPlan() : RPlan("StopSquadronPlan") {}

    ProcessPtr BuildProcessTree() override {
        return makeProcess("StopSquadron", {}, {}, [](RProcess& process) {
            if (!process.isFirstStep()) return Status::running;
            const auto& squadron = static_cast<const RSquadronAI&>(*process.GetIA());
            for (const Ref<Ship>& member : std::vector(squadron.members()))
                orderStop(agentForOrder(member.get()));
            return Status::running;
        });
    }
};

}  // namespace

void RSquadronAI::AddMember(Ship* ship) {
    if (!shipIsValid(ship) || FindSquadronOfShip(ship) == this) return;
    RemoveShipFromSquadrons(ship);
    members_.push_back(ship);
}

void RSquadronAI::RemoveMember(const Ship* ship) {
    std::erase_if(members_, [ship](const Ref<Ship>& member) { return !member || member == ship; });
}

bool RSquadronAI::HandleCommand(std::string_view word, const CommandArgument&) {
    if (!textEqualNoCase(word, "stopsquadron")) return false;
    SetPlan(std::make_shared<StopSquadronPlan>());
    return true;
}

RSquadronAI* squadronCreate(Ship* leader) {
    RSquadronAI* squadron = squadrons->list.emplace_back(std::make_shared<RSquadronAI>()).get();
    squadron->AddMember(leader);
    return squadron;
}

RSquadronAI* FindSquadronOfShip(const Ship* ship) {
    const auto isIt = [ship](const Ref<Ship>& member) { return ship && member == ship; };
    for (const auto& squadron : squadrons->list)
        if (std::ranges::any_of(squadron->members(), isIt)) return squadron.get();
    return nullptr;
}

void RemoveShipFromSquadrons(const Ship* ship) {
    for (const auto& squadron : squadrons->list) squadron->RemoveMember(ship);
}

void UpdateSquadronAIs() {
    RemoveShipFromSquadrons(nullptr);  // those that were deleted
    std::erase_if(squadrons->list, [](const auto& squadron) { return !squadron->leader(); });
    // An order runs scripts, which may found squadrons.
    for (const auto& squadron : std::vector(squadrons->list)) squadron->Tick();
}
