// A ship's target, another ship or a world object, and the part of it that is aimed at.
//
// The records are in ship/record.h. What they name may be deleted at any time: the readers here
// then give null. How the player picks targets is in targetchoice.h.
#pragma once

#include "game/ship/record.h"

TargetRecord* shipGetTargetRecord(Ship* ship);  // null without a ship or a target
const TargetRecord* shipGetTargetRecord(const Ship* ship);
Ship* shipTargetShip(const Ship* ship);                // null when the target is no ship
WorldObject* shipTargetWorldObject(const Ship* ship);  // null when it is no world object
uint32_t shipGetTargetHandle(const Ship* ship);        // for scripts; 0 without a target

// Null clears the target. A choice that replaces the locked target ends the lock.
void shipSetTargetObject(Ship* ship, Ship* target);
void shipSetTargetObject(Ship* ship, WorldObject* target);
// A locked target comes back as soon as the sensors find it again.
void shipClearTarget(Ship* ship);
// The player's order: the lock ends, and no target is picked for him in the next seconds.
void shipDismissTarget(Ship* ship);

bool shipCanTarget(Ship* ship, Ship* other);                     // its sensors allow it
bool shipTargetModeAllows(const Ship* ship, const Ship* other);  // the player has chosen a list
bool shipTargetListHas(const Ship* ship, TargetingMode list, const Ship* other);
void shipLockTarget(Ship* ship);
void shipUnlockTarget(Ship* ship);

const Subtarget* shipGetSubtarget(const Ship* ship);  // one whose system is gone is none
Resource* shipGetSubtargetResource(const Ship* ship);
void shipSetSubtarget(Ship* ship, Resource* system);  // of the targeted ship; null clears
void shipSetSubtargetPoint(Ship* ship, int point);    // of the targeted world object
void shipClearSubtarget(Ship* ship);
void shipNextSubtarget(Ship* ship);

// The facing of the other ship's shields that is turned toward this one, or null.
Resource* shipGetShieldFacing(const Ship* ship, const Ship* other);

// Engages the ship's tractor beam on the other, and leaves its own target as it was.
void interpretTractorOther(Ship* ship, Ship* other);
