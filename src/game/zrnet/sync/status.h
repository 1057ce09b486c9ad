// The state of own ships' systems and people, sent as differences.
//
// Each system remembers the values that were last sent. What matters at once is sent at once, the
// rest by a sender that goes round while the bandwidth allows. A machine whose ship targets another
// machine's also asks for that ship's main systems, and gets them every two seconds.
#pragma once

#include "game/names.h"

class Incoming;
struct PeopleGroup;

// With all below it. Returns the number of systems that had news; none for null and for copies.
int netSendSystemStatus(Resource* system);
void netOnSystemStatus(Incoming& in);

void shipSyncAllResources(Ship* ship);   // a new ship: its top level counts as sent
void shipMarkSystemsUnsent(Ship* ship);  // and its people
void netMarkAllSystemsUnsent();          // for a new peer
int resourceCountStaleFields(const Resource* system);

// The people that have changed, and one top-level system of one ship.
void netPeriodicStatusStep();
// Unless the peers know them already. The selector: 0 crew, 1 militia, 2 marines. Boarders have the
// complement of their home's id, which is below 0.
bool netSendPeople(const Ship* ship, int selector, PeopleGroup& group);
void netOnPeople(Incoming& in);
// Every ten seconds: boarders are told anew. Whoever has lost a player for a moment has forgotten
// his marines aboard the others' ships.
void netBoardersRefreshAll();

void netTrackShipTarget(Ship* ship, Ship* target);  // whenever an own ship's target changes
void netOnTargetLink(Incoming& in);
void netOnTargetSystems(Incoming& in);
void netTargetLinksRefresh();  // every two seconds
void netTargetLinksClear();
