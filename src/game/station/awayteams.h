// A ship's four away teams: marines that the player has sent to another ship with an objective.
//
// The teams are only bookkeeping. Transport and fighting belong to the boarding parties
// (resource/marines.h), and securityUpdateTeams makes the teams' states follow those.
#pragma once

#include "base/ref.h"
#include "game/names.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>

enum class TeamState { free, assembled, aboard, beamingOver, beamingBack };

constexpr int securitySystemCount = 10;  // that can be sabotaged: the objectives 0 to 9
constexpr int securityCapture = -1;      // the objective of taking the bridge

struct SecurityTeam {
    TeamState state{};
    int marines = 0;
    int objective = 0;
    Ref<Ship> ship;  // where it was sent; none while it is free or assembled
};
using SecurityTeams = std::array<SecurityTeam, 4>;

SecurityTeams& securityTeams(Ship* ship);  // they keep their address until the mission ends
void securityUpdateTeams(Ship* ship);

SecurityTeam* securityGetActiveTeam(Ship* ship);  // the first assembled one, else the first free
SecurityTeam* securityFindTeam(Ship* ship, const Ship* sentTo);
std::optional<SecurityTeam> securityFindTeam(const Ship* ship, TeamState state);  // the first

bool securityIsBoarding(const Ship* ship);  // marines are being beamed over
bool securityTeamAboard(const Ship* ship);  // a team is being beamed back

// Both act on the ship's target. The caller has tested IsTransportable.
void securitySendTeam(Ship* ship, SecurityTeam& team, int marines, int objective);
SecurityTeam* securityRetrieveTeam(Ship* ship);  // null when no team was sent there
void securityCancelTransport(Ship* ship);
void securityCancelRetrieval(Ship* ship);
void securitySetSabotageTarget(Ship* ship, std::string_view system);  // of the next to beam over
// Of a team that is aboard. Its party hears of it a second later, unless another change follows.
void securityChangeObjective(Ship* ship, SecurityTeam& team, int objective);

int securityCountDefenders(const Ship* ship);      // its marines, and what its militia is worth
int securitySystemIndex(std::string_view system);  // securityCapture when it is none of the ten
std::string securitySystemName(int objective);
std::string securityGetLabel(int objective);
std::string securityPowerText(const Ship* ship);  // "Minimal" to "Extreme"
