#include "game/station/awayteams.h"

#include "base/notyet.h"

void securityUpdateTeams(Ship*) { NOT_YET(); }

std::optional<SecurityTeam> securityFindTeam(const Ship*, TeamState) {
    NOT_YET();
    return {};
}

std::string securitySystemName(int) {
    NOT_YET();
    return {};
}

std::string securityGetLabel(int) {
    NOT_YET();
    return {};
}

std::string securityPowerText(const Ship*) {
    NOT_YET();
    return {};
}
