// Squadrons: ships that take an order together. A ship is in one of them at most.
#pragma once

#include "game/ai/core/agent.h"

#include <vector>

class RSquadronAI : public RIA {
public:
    RSquadronAI() : RIA("squadron") {}
    ~RSquadronAI() override { freePlansAndProcesses(); }

    void AddMember(Ship* ship);  // unless it is one
    void RemoveMember(const Ship* ship);
    // Only "stopsquadron".
    bool HandleCommand(std::string_view word, const CommandArgument& argument) override;

    Ship* leader() const { return members_.empty() ? nullptr : members_.front().get(); }
    const std::vector<Ref<Ship>>& members() const { return members_; }

private:
    std::vector<Ref<Ship>> members_;
};

// It lives until the first UpdateSquadronAIs after its last member has left.
RSquadronAI* squadronCreate(Ship* leader);
RSquadronAI* FindSquadronOfShip(const Ship* ship);  // or null
void RemoveShipFromSquadrons(const Ship* ship);     // the lead passes on
void UpdateSquadronAIs();                           // once a frame
