// Beaming marines over to the target, and back.
//
// A transport is a chain of steps, six seconds apart or more with a weak beam. Each moves one group
// of marines. A step that is blocked says why and tries again.
#pragma once

#include "game/core/events.h"
#include "game/names.h"

#include <span>
#include <string>

struct BoardingParty;

enum class Transportable : int {
    outOfRange = 0,
    ownShieldUp = 1,  // possible, once that facing is dropped for the beam
    targetShieldsUp = 2,
    beamTooWeak = 3,
    yes = 4,
    unboardable = 5,
};
struct TransportTest {
    Transportable result = Transportable::unboardable;
    Resource* facing = nullptr;  // for ownShieldUp
};
TransportTest IsTransportable(Ship* target, Ship* source);
// 0 when it can't get a lock; otherwise from just above 0 to 1.
double TransporterStrength(const Resource* transporter, Ship* farShip);
constexpr double leastTransporterStrength = 0.75;  // to move people

// A new party aboard, still without people, which fights as well as the marines at home do. Without
// targets it gets the usual ones.
BoardingParty* MarinesFoundParty(Ship* home, Ship* ship, std::span<const std::string> targets);

// Both return the pending first step, or none. A negative count sends all healthy marines.
TimedEvent MarinesBeamOver(Resource* security, int count);
TimedEvent MarinesBeamBack(Resource* security);
void MarinesCancelTransport(BoardingParty* party);
// Ends the party's transport without a word, and raises a shield that was held down for it.
void MarinesStopTransport(BoardingParty* party);
int MarinesGetTransitCount(const BoardingParty* party);   // who is still to be moved
Ship* MarinesGetTransitShip(const BoardingParty* party);  // to or from which ship; null for nobody

bool useMarines(Resource* marines);  // a use handler: true when refused
