// A ship's four away teams: marines that the player has sent to another ship with an objective.
#pragma once

#include "base/ref.h"
#include "game/names.h"

#include <optional>
#include <string>

enum class TeamState { free, assembled, aboard, beamingOver, beamingBack };

struct SecurityTeam {
    TeamState state{};
    int objective = -1;  // one of ten systems to sabotage; -1 captures the ship
    Ref<Ship> ship;
};

void securityUpdateTeams(Ship* ship);  // their states follow the boarding parties
std::optional<SecurityTeam> securityFindTeam(const Ship* ship, TeamState state);  // the first

std::string securitySystemName(int objective);
std::string securityGetLabel(int objective);
std::string securityPowerText(const Ship* ship);
