// States of a ship that scripts and the game switch, and the hooks that a mission sets on it.
#pragma once

#include "game/names.h"

#include <string>
#include <string_view>

// Its vital systems are down, and it repairs slowly. Callbacks run scripts: the ship may be gone.
void shipDisable(Ship* ship);
void shipEnable(Ship* ship);
// What that does to each system that goes down with the ship.
void resourceKnockOut(Resource* resource);

// What a ship says when it dies or is disabled.
struct ShipLastWords {
    std::string speaker, text;
    std::string voice;  // the file's name without extension
};
void shipSetDeathMessage(Ship* ship, const ShipLastWords& words);
void shipSetDisabledMessage(Ship* ship, const ShipLastWords& words);
void shipSetExtraMessage(Ship* ship, const ShipLastWords& first, const ShipLastWords& second);
void shipSayDeathMessage(const Ship* ship);

bool shipSetHidden(Ship* ship, bool hidden);  // for scripts: refuses another machine's ship
void shipSetHiddenState(Ship* ship, bool hidden);
void shipMarkIdentified(Ship* ship, bool identified);
void shipSetFriendlyFlag(Ship* ship, bool friendly);
bool shipSetInvulnerableFlag(Ship* ship, bool invulnerable);  // false without a ship
bool shipSetUnboardable(Ship* ship);                          // whether it was so before
void shipSetSilent(Ship* ship, bool silent);
void shipSetUnscannable(Ship* ship, bool unscannable);
// Only for the player's ship: its model shows 0 green, 1 yellow, 2 red.
void shipSetAlertLevel(Ship* ship, int level, bool send);
void shipShowAlertLevel(Ship* ship, int level);  // for any ship

void shipSetScanCallback(Ship* ship, ScriptProgram* program, int procedure);
void shipStartScan(Ship* ship);
void shipSetFailureCallback(Ship* ship, ScriptProgram* program, int procedure);
// The procedure 0 is none.
void shipSetResourceUseProgram(Ship* ship, std::string_view name, ScriptProgram* program,
                               int procedure);
void shipSetResourceActivateProgram(Ship* ship, std::string_view name, ScriptProgram* program,
                                    int procedure);
