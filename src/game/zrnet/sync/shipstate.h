// The simple facts about a ship that its owner announces: cloak, flags, place in the galaxy, name,
// side, leader and alert. Also how one machine's ship follows another's into warp.
#pragma once

#include "game/names.h"
#include "game/ship/record.h"

#include <cstdint>

class Incoming;
class Outgoing;

// Both flag words as they travel: without the bits that each machine keeps for itself.
struct ShipFlagWords {
    Flags<ShipState> flags;
    Flags<ShipState2> flags2;
};
void netWriteShipFlags(Outgoing& out, ShipFlagWords words);
ShipFlagWords netReadShipFlags(Incoming& in);
void netTakeShipFlags(Ship* copy, ShipFlagWords words);  // in place of its own

// Only for own ships.
void netSendCloakState(Ship* ship, bool on);
void netSendWarpSoundCue(Ship* ship, int cue);
inline constexpr auto& netSendShipCode24 = netSendWarpSoundCue;  // old name
void netSendMotionFlag(Ship* ship, bool value);
inline constexpr auto& netSendShipFlag27 = netSendMotionFlag;  // old name
void netSendShipFlags(Ship* ship, bool set, ShipFlagWords words);
inline constexpr auto& netSendShipFlags41 = netSendShipFlags;  // old name
void netSetLoadingShipState(bool loading);  // meanwhile changes of flags are not sent
void netSendShipVectors(Ship* ship, const Location& location);
void netSendShipRemoval(Ship* ship);
void netSendAlertLevel(Ship* ship, int level);

// Scripts do these to anybody's ships.
void netSendShipName(Ship* ship);
void netSendShipSide(Ship* ship, int team);
void netSendAttach(Ship* leader, Ship* ship);
void netSendDetach(Ship* ship);

// The question to the owner of a ship in warp, and his answer.
void netSendWarpTo(Ship* pursuer, Ship* target);
void netSendWarpDestination(Ship* pursuer, const Location& destination);
inline constexpr auto& netSendShipCode43 = netSendWarpDestination;  // old name

void netOnCloakState(Incoming& in);
void netOnMotionFlag(Incoming& in);
inline constexpr auto& netOnShipFlag27 = netOnMotionFlag;  // old name
void netOnShipFlags(Incoming& in);
inline constexpr auto& netOnShipFlags41 = netOnShipFlags;  // old name
void netOnShipLocation(Incoming& in);
void netOnShipRemoval(Incoming& in);
void netOnAlertLevel(Incoming& in);
void netOnShipName(Incoming& in);
void netOnShipSide(Incoming& in);
void netOnAttach(Incoming& in);
void netOnWarpTo(Incoming& in);
void netOnWarpDestination(Incoming& in);
