// Marines, at home and aboard other ships.
//
// A ship's own marines are the party of its Security system. Those who have beamed over are a party
// on the other ship's list. Every five seconds such a party fights the defenders and sabotages a
// system; when the bridge falls, the ship is captured.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "game/core/events.h"
#include "game/names.h"
#include "game/resource/people.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

struct TransportRecord;

enum class PartyFlag : uint32_t {
    noTargets = 0x1,
    transportFinished = 0x2,
    incompleteSaid = 0x4,
    beamedOverSaid = 0x8,
    oddsSaid = 0x10,
    noRoomSaid = 0x20,
    someAreHome = 0x40,  // from another machine's ship
    defendersDownSaid = 0x80,
};

struct BoardingParty : Referable {
    BoardingParty() = default;
    BoardingParty(const BoardingParty&) = delete;
    BoardingParty& operator=(const BoardingParty&) = delete;
    ~BoardingParty();  // ends its battle and its transport, and raises a shield held down for that

    PeopleGroup people;
    std::vector<std::string> targets;  // the systems to sabotage, one after the other
    Flags<PartyFlag> flags;
    Ref<Resource> announced;  // the system that the player was last told it heads for
    Ref<Ship> home;
    std::shared_ptr<TransportRecord> transport;  // set while a transporter step is pending
    TimedEvent battle;                           // its next turn
};

// What the boarded callbacks are told; the low bits hold a number of people.
constexpr uint32_t boardingFirstOrLast = 0x10000000;  // no other party is aboard
constexpr uint32_t boardingLeft = 0x20000000;         // wiped out, or recalled
constexpr uint32_t boardingArrived = 0x40000000;
constexpr uint32_t boardingCaptured = 0x80000000;

std::unique_ptr<BoardingParty> BoardingPartyCreate(Ship* home = nullptr);
void BoardingPartyFreeList(Ship* ship);  // all parties aboard have fallen, and nobody reports it
// The ship is gone or captured: its own marines aboard others give up.
void BoardingPartiesLoseHome(Ship* home);
// The same for a ship that leaves the game without a burst. Whoever has boarded it is home again.
void BoardingPartiesDisperse(Ship* ship);
// They have fallen, or are called back. Runs scripts, which are told.
void BoardingPartyEnd(Ship* ship, BoardingParty* party);
// A new party of that home at the head of the ship's list.
BoardingParty* AddBoardingParty(Ship* home, Ship* ship);
void RemoveBoardingParty(Ship* ship, BoardingParty* party);
// Its own side has taken the ship.
bool hasJoinedCrew(const BoardingParty& party, const Ship& ship);
BoardingParty* FindBoardingParty(const Ship* home, const Ship* ship);
BoardingParty* shipGetMarinesParty(const Ship* ship);  // its own; null when it has none
int GetBoardingRoom(const Ship* ship);                 // for more enemy marines
double MarinesStrengthRatio(const Ship* a, const Ship* b);

std::span<const std::string> defaultSabotageTargets();
// A single name is followed by the default targets.
void SetSabotageTargets(BoardingParty* party, std::span<const std::string> names);
void SetShipSabotageTargets(Ship* ship, std::span<const std::string> names);

void MarinesScheduleBattle(Ship* ship, BoardingParty* party);  // unless a turn is pending
// One turn and what follows from it: the next one, or the party's end.
void MarinesOnArrival(Ship* ship, BoardingParty* party);
// One turn. False when the ship has fallen, but the capture is up to the party's own machine.
bool BoardingPartyFight(Ship* ship, BoardingParty* party);
void BoardingPartyCaptureShip(Ship* ship, BoardingParty* party);
