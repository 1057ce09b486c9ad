// Two screens on which the player puts a battle together, and what its script reads afterwards.
//
// The quick battle takes its ships from "scripts\qbships.txt" ("shown = class") and its places from
// "scripts\qbsys.txt" ("shown = system = six numbers"). The other screen lists the lines of
// "cship.int" ("path:class") whose file exists.
#pragma once

#include <string>

void quickBattleOpen();
bool quickBattleStep(int code);
void quickBattleClose();
std::string quickBattleGetShip(int slot, int side);  // both from 1
std::string quickBattleGetSystem();
float quickBattleGetCoord(int number);  // from 0

void missionCreateOpen();
bool missionCreateStep(int code);
void missionCreateClose();
// Script arrays: a team's classes, then the place of the one that was selected, or -1.
int feTeamHandleFirst();
int feTeamHandleSecond();
