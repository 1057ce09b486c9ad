// The read-outs of the security station. Each draws its panel whole, and refreshes it.
#pragma once

#include "game/station/awayteams.h"
#include "game/station/frame/screen.h"

struct TeamPictures {
    Image free, used;
};

void securityDrawTeam(const StationScreen& screen, stationLayout::Box box, const SecurityTeam& team,
                      const TeamPictures& pictures);
void securityDrawTeamSize(const StationScreen& screen, int marines);
void securityDrawObjectives(const StationScreen& screen);  // the state of the target's systems
void securityDrawTarget(const StationScreen& screen);
void securityDrawLock(const StationScreen& screen);
void securityDrawInternal(const StationScreen& screen);

int securityMarinesAtHome(const Ship* ship);  // the healthy ones
int securityMarinesAboard(const Ship* home, const SecurityTeam& team);
