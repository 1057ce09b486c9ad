// Random encounters: the groups of ships in "reinfo.txt", and their arrival in a star system.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

#include <list>
#include <string>
#include <string_view>

struct EncounterShip {
    std::string className, name;
    char side = 0;       // 'F' the player's, 'N' neutral, any other the enemy's
    char behaviour = 0;  // 'W' attacks, any other flees
};

struct EncounterGroup {
    std::string name;
    std::list<EncounterShip> ships;  // the last of its line first
};

void encountersRead(std::string_view text);  // adds its groups
void encountersFree();
const EncounterGroup* encounterFindGroup(std::string_view name);  // the last of this name

// By the system's chance, unless it has scripts of its own. Whom the player hurts turns on him.
void encounterRoll(const StarSystem& system, DVector near);
