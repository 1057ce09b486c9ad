// Operations on the twelve slots. playerSlot(n) of link/session.h is the record itself.
//
// Apart from slotSetString they tell nobody: lobby/room.h has those that do. Slots and string
// indexes have to be valid.
#pragma once

#include "game/names.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/settings.h"

const char* raceName(int race);
std::string slotShipClassName(const PlayerSlot& record);  // "None" when the scenario lacks it
int slotOfShip(const Ship* ship);                         // noSlot for one without an id

// --- Teams and escorts

// A player flies his own ship and those of his escorts; the host flies the other computers'.
bool slotIsControlledHere(int slot);
bool slotHasHumanTeammate(int slot);  // and is a computer's, which may then be an escort
bool slotEscortValid(int slot);
void slotNextEscort(int slot);
void slotRepairEscort(int slot);
void slotNextTeam(int slot);
int slotFreeTeam(int first);  // the first one from there on that nobody is on

// --- Ships. Another class brings its own crew, and no officers.

// The first affordable class, of this race or the next that has one. False: nothing has changed.
bool slotChooseShip(int slot, int previousRace = -1);
void slotNextRace(int slot);
void slotSetShipIndex(int slot, int index);
void slotResetSelection(int slot);

// --- Emptying

void slotSetTypeAndClearName(int slot, SlotType type);
void slotResetToOpen(int slot);  // the name and the strings stay
void slotClear(int slot);
void slotsResetAll();

bool slotSetString(int slot, int index, std::string_view text, bool localOnly);  // false: unchanged
