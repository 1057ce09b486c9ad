#include "game/zrnet/sync/boarding.h"

#include "base/text.h"
#include "game/core/teams.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/resource/people.h"
#include "game/resource/transporter.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/zrnet/callbacks.h"
#include "game/zrnet/sync/ownership.h"
#include "game/zrnet/sync/status.h"
#include "game/zrnet/sync/wire.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

namespace {

constexpr int peopleKinds = 4, endOfKinds = -1;

using Names = std::span<const std::string>;

// What most of these messages begin with. The party is null when either ship or it is unknown.
struct Boarding {
    Ship* boarded;
    BoardingParty* party;
};

Outgoing about(NetMessage code, const Ship* boarded, const BoardingParty* party) {
    Outgoing out(code);
    out.ship(boarded).ship(party->home.get());
    return out;
}

Boarding readBoarding(Incoming& in) {
    Ship* const boarded = in.ship();
    return {boarded, FindBoardingParty(in.ship(), boarded)};
}

Outgoing& writeNames(Outgoing& out, Names names) {
    out.int32(static_cast<int>(names.size()));
    for (const std::string& name : names) out.text(name);
    return out;
}

// Those that are whole.
std::vector<std::string> readNames(Incoming& in, int count) {
    std::vector<std::string> names;
    while (std::ssize(names) < count) {
        std::string name = in.text();
        if (!in.sound()) break;
        names.push_back(std::move(name));
    }
    return names;
}

BoardingParty* boardingPartyAddNet(Ship* home, Ship* boarded, int count, Names names) {
    BoardingParty* party = FindBoardingParty(home, boarded);
    if (!party) party = MarinesFoundParty(home, boarded, names);
    PeopleAddQuantity(&party->people, PeopleKind::healthy, count);
    return party;
}

void reportToPlayer(const BoardingParty* party, int speaker, std::string_view line) {
    if (party->home == shipGetPlayer()) crewReport(speaker, line);
}

void sendTransport(const Ship* home, const Ship* boarded, int count, Names targets) {
    Outgoing out(NetMessage::transport);
    writeNames(out.ship(home).ship(boarded).int32(count), targets).toOwner(boarded);
}

bool areFriends(const Ship& home, const Ship& boarded) {
    return teamGetRelationship(home.team, boarded.team) == teamFriend;
}

// Their side has taken the ship meanwhile, or an ally's. One that is an ally's own can be attacked.
bool isFriendsPrize(const Ship& boarded, const Ship& home) {
    return home.team == boarded.team ||
           (boarded.flags.has(ShipState::friendly) && areFriends(home, boarded));
}

void joinCrew(const Ship* home, const Ship* boarded, int count) {
    PeopleAddQuantity(shipGetMarines(boarded), PeopleKind::healthy, count);
    Outgoing(NetMessage::partyRemoved).ship(boarded).ship(home).toOwner(home);
}

void removeQuietly(Ship* boarded, BoardingParty* party) {
    const Withheld echo(NetMessage::partyRemoved);
    RemoveBoardingParty(boarded, party);
}

void leave(BoardingParty* party, int count) {
    PeopleGroup gone;
    if (party) PeopleMove(&party->people, &gone, PeopleKind::all, count);
}

// Others have taken the last places meanwhile.
void turnAway(const Ship* home, const Ship* boarded, int count) {
    Outgoing back(NetMessage::peopleReturned);
    back.ship(home).int32(static_cast<int>(PeopleKind::healthy)).int32(count);
    back.int32(endOfKinds).toOwner(home);
    Outgoing(NetMessage::transport).ship(home).ship(boarded).int32(-count).int32(0).toOwner(home);
}

// They are home again, and wait for room with those who were still to follow.
void onTurnedAway(const Ship* home, Ship* boarded, int count) {
    BoardingParty* const aboard = FindBoardingParty(home, boarded);
    leave(aboard, count);
    if (aboard && PeopleGetQuantity(&aboard->people, PeopleKind::all) == 0)
        removeQuietly(boarded, aboard);
    const BoardingParty* const marines = shipGetMarinesParty(home);
    const Ship* const next = MarinesGetTransitShip(marines);
    if (shipTargetShip(home) == boarded && (!next || next == boarded))
        MarinesBeamOver(home->security, MarinesGetTransitCount(marines) + count);
}

}  // namespace

int netSendTransport(Ship* home, Ship* boarded, int count) {
    const int ready = shipGetPeople(home, ShipPeople::marines, PeopleKind::healthy);
    count = std::min(count, ready);
    if (count <= 0) return 0;
    const Names targets = shipGetMarinesParty(home)->targets;
    sendTransport(home, boarded, count, targets);
    shipSetPeople(home, ready - count, ShipPeople::marines, PeopleKind::healthy);
    boardingPartyAddNet(home, boarded, count, targets);
    return count;
}

// A transport of less than nobody: those who are home again no longer fight aboard.
void netSendRecall(const Ship* home, const Ship* boarded, int count) {
    if (count > 0) sendTransport(home, boarded, -count, {});
}

void netOnTransport(Incoming& in) {
    Ship* const home = in.ship();
    Ship* const boarded = in.ship();
    int count = in.int32();
    const int nameCount = in.int32();
    if (!in.sound() || !home || !boarded || count == 0) return;
    if (count < 0) {
        const int leaving = -std::max(count, -mostPeople);
        return netOwnsShip(home) ? onTurnedAway(home, boarded, leaving)
                                 : leave(FindBoardingParty(home, boarded), leaving);
    }
    const std::vector<std::string> targets = readNames(in, nameCount);
    if (isFriendsPrize(*boarded, *home)) return joinCrew(home, boarded, count);
    const int room = GetBoardingRoom(boarded);
    if (count > room) turnAway(home, boarded, count - room);
    count = std::min(count, room);
    if (count == 0) return;
    const uint32_t first = boarded->boardingParties.empty() ? boardingFirstOrLast : 0;
    MarinesScheduleBattle(boarded, boardingPartyAddNet(home, boarded, count, targets));
    // Last, since it runs scripts: their officers call the crew to arms.
    shipCallBoardedCallbacks(boarded, home, static_cast<int>(boardingArrived | first) | count);
}

void netForgetPeersBoarders(Ship* boarded) {
    std::erase_if(boarded->boardingParties,
                  [](const auto& party) { return !netOwnsShip(party->home.get()); });
}

void netRenewBoardingParties(Ship* boarded) {
    netForgetPeersBoarders(boarded);
    for (const auto& party : std::vector(boarded->boardingParties)) {
        const int count = PeopleGetQuantity(&party->people, PeopleKind::healthy);
        if (count > 0) {
            sendTransport(party->home.get(), boarded, count, party->targets);
        } else {
            reportToPlayer(party.get(), crewSecurity, crewLine::partyLost);
            RemoveBoardingParty(boarded, party.get());
        }
    }
}

void netSendBoarders(Ship* boarded) {
    for (const auto& party : boarded->boardingParties) {
        const Ship* const home = party->home.get();
        if (!netKnowsShip(home) || !netSendPeople(boarded, ~home->netId, party->people)) continue;
        Outgoing out = about(NetMessage::sabotageTargets, boarded, party.get());
        writeNames(out, party->targets).toAll();
    }
}

PeopleGroup* netBoardersOf(Ship* boarded, int selector) {
    Ship* const home = shipFindById(~selector);
    if (!netIsRemoteObject(boarded) || !netIsRemoteObject(home)) return nullptr;
    BoardingParty* const party = FindBoardingParty(home, boarded);
    return &(party ? party : AddBoardingParty(home, boarded))->people;
}

void netForgetBoardersFrom(const Ship* home) {
    for (Ship& ship : ships())
        if (netIsRemoteObject(&ship))
            std::erase_if(ship.boardingParties,
                          [home](const auto& party) { return party->home == home; });
}

void netSendBoardingList(Ship* boarded, BoardingParty* party) {
    party->people.sentDigest = 0;  // from an own ship it goes with their number
    if (!netIsRemoteObject(boarded)) return;
    Outgoing out = about(NetMessage::sabotageTargets, boarded, party);
    writeNames(out, party->targets).toOwner(boarded);
}

void netOnSabotageTargets(Incoming& in) {
    const auto [boarded, party] = readBoarding(in);
    const int count = in.int32();
    if (!in.sound() || !party) return;
    const std::vector<std::string> names = readNames(in, count);
    if (!in.sound() && names.empty()) return;
    if (netIsRemoteObject(boarded)) {  // the fight is there, and these are left
        party->targets = names;
        return party->flags.set(PartyFlag::noTargets, names.empty());
    }
    SetSabotageTargets(party, names.empty() ? defaultSabotageTargets() : names);
    party->people.sentDigest = 0;
}

int netSendPeopleList(BoardingParty* party, int count) {
    if (count <= 0) return 0;
    Outgoing out(NetMessage::peopleReturned);
    out.ship(party->home.get());
    int taken = 0;
    for (int kind = 0; kind < peopleKinds; ++kind) {
        int& left = party->people.count[static_cast<size_t>(kind)];
        const int leaving = std::min(left, count - taken);
        out.int32(kind).int32(leaving);
        taken += leaving;
        left -= leaving;
        if (left > 0) break;
    }
    if (taken > 0) out.int32(endOfKinds).toOwner(party->home.get());
    return taken;
}

void netOnPeopleReturned(Incoming& in) {
    const Ship* const home = in.ship();
    if (!home) return;
    for (int kind = in.int32(); in.sound() && kind != endOfKinds; kind = in.int32())
        if (const int count = in.int32(); count > 0 && kind >= 0 && kind < peopleKinds)
            PeopleAddQuantity(shipGetMarines(home), static_cast<PeopleKind>(kind), count);
}

void netSendSabotageTargetDone(Ship* boarded, BoardingParty* party, int doneTarget) {
    about(NetMessage::sabotageTargetDone, boarded, party)
        .int32(doneTarget)
        .toOwner(party->home.get());
}

void netOnSabotageTargetDone(Incoming& in) {
    BoardingParty* const party = readBoarding(in).party;
    const int index = in.int32();
    if (!in.sound() || !party || index < 0 || index >= std::ssize(party->targets)) return;
    party->targets.erase(party->targets.begin() + index);
    if (party->targets.empty()) party->flags.set(PartyFlag::noTargets);
}

// The player's marines aboard that ship were at work on the system.
void netReportSabotage(const Resource* destroyed) {
    const BoardingParty* const party = FindBoardingParty(shipGetPlayer(), destroyed->ship);
    if (party && !party->targets.empty() &&
        textEqualNoCase(party->targets.front(), destroyed->name))
        crewReport(crewOffship, crewLine::targetWrecked);
}

void netSendBoardingDamage(Ship* boarded, BoardingParty* party, int group, float damage) {
    about(NetMessage::boardingDamage, boarded, party)
        .int32(group)
        .real(damage)
        .toOwner(party->home.get());
}

void netOnBoardingDamage(Incoming& in) {
    const auto [boarded, party] = readBoarding(in);
    const auto group = static_cast<size_t>(in.int32());
    const float damage = in.real();
    if (!in.sound() || !party) return;
    const std::array groups{&party->people, boarded->militia.get(), shipGetMarines(boarded)};
    const int before = PeopleGetQuantity(&party->people, PeopleKind::healthy);
    if (group < groups.size()) PeopleTakeDamage(groups[group], damage);
    // Then the last have fallen, however many were home before.
    if (before > 0 && PeopleGetQuantity(&party->people, PeopleKind::healthy) == 0)
        party->flags.clear(PartyFlag::someAreHome);
}

void netSendShipCaptured(Ship* boarded, BoardingParty* party) {
    about(NetMessage::shipCaptured, boarded, party).toOwner(party->home.get());
}

void netOnShipCaptured(Incoming& in) {
    const auto [boarded, party] = readBoarding(in);
    if (!party) return;
    // Each of the steps may run a script that ends the party, or its ship with it.
    const Ref<BoardingParty> captors = party;
    reportToPlayer(party, crewOffship, crewLine::shipTaken);
    netCallTakeOverShip(party->home->netId, boarded->netId);
    if (captors) netTakeOverShip(boarded);
    if (captors) BoardingPartyCaptureShip(boarded, party);
    if (captors) removeQuietly(boarded, party);
}

void netSendBoardingRemoved(Ship* boarded, BoardingParty* party) {
    const Ship* const home = party->home.get();
    if (!netKnowsShip(home)) return;
    Outgoing out = about(NetMessage::partyRemoved, boarded, party);
    if (netOwnsShip(boarded))
        out.toAll();
    else if (netOwnsShip(home))
        out.toOwner(boarded);
}

void netOnBoardingRemoved(Incoming& in) {
    const auto [boarded, party] = readBoarding(in);
    if (!party) return;
    // The last who could fight are home, and their casualties are still on the way.
    if (party->transport && party->flags.has(PartyFlag::someAreHome) &&
        PeopleGetQuantity(&party->people, PeopleKind::healthy) == 0)
        return;
    // They have fallen, or friends of theirs have the ship.
    if (areFriends(*party->home, *boarded) &&
        PeopleGetQuantity(&party->people, PeopleKind::healthy) > 0) {
        reportToPlayer(party, crewOffship, crewLine::shipTaken);
        party->people.count = {};  // the crew's now
    } else {
        reportToPlayer(party, crewSecurity, crewLine::partyLost);
    }
    // Their home has called them back, and all others have to hear of it, too.
    if (netOwnsShip(boarded)) return BoardingPartyEnd(boarded, party);
    removeQuietly(boarded, party);
}
