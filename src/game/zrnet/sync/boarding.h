// Boarding a ship of another machine.
//
// The fight runs on the machine of the boarded ship. The one of the marines' home keeps a mirror of
// their party on its copy of that ship, and takes the ship over when it falls. Whoever else has
// marines there tells the new owner of them. All others are told who is aboard: so friends spare
// the ship, and everybody knows what room is left. Who comes too late is sent home.
#pragma once

#include "game/names.h"

class Incoming;
struct BoardingParty;
struct PeopleGroup;

// From the marines' home. The first returns how many have left it.
int netSendTransport(Ship* home, Ship* boarded, int count);
void netSendRecall(const Ship* home, const Ship* boarded, int count);  // so many are back
void netRenewBoardingParties(Ship* boarded);                           // it has a new owner
void netForgetPeersBoarders(Ship* boarded);  // their machines tell the new owner themselves
void netSendBoardingList(Ship* boarded, BoardingParty* party);  // its sabotage targets

// From the boarded ship. The first returns how many have left the party.
int netSendPeopleList(BoardingParty* party, int count);
void netSendSabotageTargetDone(Ship* boarded, BoardingParty* party, int doneTarget);
inline constexpr auto& netSendBoardingCode51 = netSendSabotageTargetDone;  // old name
void netSendBoardingDamage(Ship* boarded, BoardingParty* party, int group, float damage);
void netSendShipCaptured(Ship* boarded, BoardingParty* party);
void netSendBoarders(Ship* boarded);  // to all, where something has changed
// The boarders that a selector below 0 stands for. Null when this machine knows better.
PeopleGroup* netBoardersOf(Ship* boarded, int selector);
void netForgetBoardersFrom(const Ship* home);  // whoever still has them aboard tells anew

void netSendBoardingRemoved(Ship* boarded, BoardingParty* party);  // from either to the other

void netOnTransport(Incoming& in);
void netOnSabotageTargets(Incoming& in);
void netOnPeopleReturned(Incoming& in);
void netOnSabotageTargetDone(Incoming& in);
void netOnBoardingDamage(Incoming& in);
void netOnShipCaptured(Incoming& in);
void netOnBoardingRemoved(Incoming& in);
void netReportSabotage(const Resource* destroyed);
