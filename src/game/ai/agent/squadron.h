// Squadrons: ships that take an order together.
#pragma once

#include "game/names.h"

class RSquadronAI;

RSquadronAI* squadronCreate(Ship* leader);
void squadronAddMember(RSquadronAI* squadron, Ship* ship);  // unless it is one
void RemoveShipFromSquadrons(const Ship* ship);             // the lead passes on
void UpdateSquadronAIs();                                   // once a frame
