// Fitting out a slot's ship, and what that costs in the points of the current settings.
//
// Costs are asked of a whole record, since they depend on its class. It need not be one of the
// session's: the ship screen asks with its working copy.
#pragma once

#include "game/zrnet/lobby/slotrecord.h"

constexpr size_t selectionCrew = 0, selectionMarines = 1;  // in a ShipSelection's pairs

struct ClassCrewData {
    int maximum = 2;                    // of both together
    std::array<int, 2> defaults{1, 1};  // crew and marines
};
ClassCrewData classCrewData(std::string_view className);  // from its definition file

std::array<int, 6>& eliteOfficerCosts();  // scripts may change them

void selectionReset(ShipSelection& selection);  // all but the ship's name
void selectionSetClass(ShipSelection& selection, std::string_view className);
// One more or one fewer. In a full ship, one of the other kind makes room if he can.
void selectionChangeCount(ShipSelection& selection, size_t kind, int step, int maximum);
void selectionChangeExperience(ShipSelection& selection, size_t kind, int hundredths);

int selectionExperienceCost(const PlayerSlot& record, size_t kind);  // with the extra people
int selectionOfficerCost(const ShipSelection& selection);
int selectionCost(const PlayerSlot& record);
// What counts against the limit with this record in the slot: also the ships of escorts and their
// leader, and of the whole team when it shares its points.
int selectionTeamCost(const PlayerSlot& record, int slot);
