#include "game/core/teams.h"

#include "base/state.h"

#include <array>

namespace {

struct Teams {
    std::array<std::array<int, teamCount>, teamCount> relation{};  // observer, observed
    std::array<float, teamCount> jamming{};
    int neutral = 0, enemy = 0;
};
ProgramState<Teams> teams;

bool isTeam(int team) { return team >= 0 && team < teamCount; }

}  // namespace

void teamSetRelationship(int team, int toward, int relation) {
    if (isTeam(team) && isTeam(toward)) teams->relation[size_t(team)][size_t(toward)] = relation;
}
int teamGetRelationship(int team, int toward) {
    return isTeam(team) && isTeam(toward) ? teams->relation[size_t(team)][size_t(toward)]
                                          : teamNeutral;
}

void teamSetNeutral(int team) { teams->neutral = team; }
int teamGetNeutral() { return teams->neutral; }
void teamSetEnemy(int team) { teams->enemy = team; }
int teamGetEnemy() { return teams->enemy; }

void teamClearJamming() { teams->jamming = {}; }
void teamAddJamming(int team, float strength) {
    if (isTeam(team)) teams->jamming[size_t(team)] += strength;
}
void teamAddEnvironmentJamming(float strength) { teamAddJamming(teamEnvironment, strength); }
float teamGetJamming(int team) { return isTeam(team) ? teams->jamming[size_t(team)] : 0; }

float teamGetJammingOfOthers(int team) {
    if (!isTeam(team)) return 0;
    float sum = 0;
    for (int other = 0; other < teamCount; ++other)
        if (other != team) sum += teams->jamming[size_t(other)];
    return sum;
}
