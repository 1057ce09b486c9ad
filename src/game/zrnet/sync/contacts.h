// Collisions between the ships of two machines.
//
// Both see their own copies touch, and for several frames, but the contact has to count once. So
// the machine that notices it first sends what it does to the other's ship, and then both leave
// that pair alone for five seconds.
#pragma once

#include "game/names.h"

class Incoming;
struct DVector;

bool netPairEventQuery(const Ship* ship, const Ship* other);  // the pair is blocked
void netPairEventMark(const Ship* ship, const Ship* other);   // if exactly one of them is remote
void netPairEventClearAll();

// One contact: reset, record what it does to the first ship, flush.
void netResetPendingEvents();
void netPairEventSet(Ship* ship, Ship* other, float damage);
void netSetPendingContactPush(Ship* ship, Ship* other, const DVector& velocityChange,
                              const DVector& spin);
void netFlushPendingContact(Ship* ship, Ship* other);
void netOnContact(Incoming& in);

void netSendShipSound(Ship* ship, Ship* other, int sound);
void netOnShipSound(Incoming& in);
