// How many people a ship has room for, how they are hurt from outside, and its legendary officers.
#pragma once

#include "game/names.h"

// A part of the whole complement; each charged shield facing keeps off a sixth.
void shipDamageCrew(Ship* ship, float factor);
void shipTransferCrew(Ship* ship, int count);  // to the militia; below 0, back

// Those for whom there is no room then go, the dead first; the result is how many are left. A
// count that doesn't fit the ship changes nothing, and the result is the room that it would take.
int shipSetCrewCapacity(Ship* ship, int count);
int shipSetMarineCapacity(Ship* ship, int count);
int shipGetPeopleCapacity(const Ship* ship);
int shipGetCrewCapacity(const Ship* ship);
int shipGetMarineCapacity(const Ship* ship);

void shipAddRandomLegendaryOfficer(Ship* ship);
