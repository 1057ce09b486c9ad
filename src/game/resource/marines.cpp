#include "game/resource/marines.h"

#include "base/random.h"
#include "base/text.h"
#include "game/core/peers.h"
#include "game/core/teams.h"
#include "game/resource/crew.h"
#include "game/resource/transporter.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/life/services.h"
#include "game/ship/life/states.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/statistics.h"
#include "game/world/galaxy/wingmen.h"

#include <algorithm>

namespace {

constexpr int turnMs = 5000, oddsDelayMs = 1000;
constexpr double militiaWorth = 0.27;  // in marines
constexpr float militiaExposure = 4;   // they draw, and take, four times the fire
constexpr float sabotageInterference = 0.6f;

int healthy(const PeopleGroup* group) { return PeopleGetQuantity(group, PeopleKind::healthy); }

bool isPlayers(const BoardingParty& party) { return party.home && party.home == shipGetPlayer(); }
bool isRemote(const BoardingParty& party) {
    return party.home && netIsRemoteObject(party.home.get());
}

// The first system on the party's list that is still there. Those before it are struck off.
Resource* chooseTarget(Ship& ship, BoardingParty& party) {
    while (!party.targets.empty()) {
        Resource* const system = shipFindResource(&ship, party.targets.front());
        if (system && !system->has(ResourceFlag::destroyed)) return system;
        party.targets.erase(party.targets.begin());
        if (party.targets.empty()) party.flags.set(PartyFlag::noTargets);
        if (isRemote(party)) peers().netSendSabotageTargetDone(&ship, &party, 0);
    }
    return nullptr;
}

// Once, even if several parties head there.
void announceTarget(const Ship& ship, BoardingParty& party, Resource* target) {
    if (&ship != shipGetPlayer() || party.announced == target) return;
    const bool isKnown = std::ranges::any_of(
        ship.boardingParties, [target](const auto& other) { return other->announced == target; });
    party.announced = target;
    if (!target || isKnown) return;
    const std::array withLines{ship.warp,    ship.impulse,     ship.auxiliary,   ship.transporter,
                               ship.medical, ship.lifeSupport, ship.tractorBeam, ship.shields,
                               ship.cloak,   ship.bridge};
    const auto found = std::ranges::find(withLines, target);
    if (found != withLines.end())
        crewReport(crewSecurity,
                   textFormat("secu2%d", static_cast<int>(found - withLines.begin())));
}

// What one person of the group is worth in a fight.
double skillOf(const PeopleGroup& people, const Ship* home) {
    const bool inspired = home && home->Legendary.has(Officer::security);
    return static_cast<double>(people.staffing) *
           (static_cast<double>(people.experience) + (inspired ? 0.5 : 0));
}

double attackOf(const BoardingParty& party) {
    return std::max(healthy(&party.people) * skillOf(party.people, party.home.get()), 0.0);
}

double defenseOf(const Ship& ship) {
    const PeopleGroup* marines = shipGetMarines(&ship);
    if (!marines) return 0;
    const double defenders = std::max(militiaWorth * healthy(ship.militia.get()) + healthy(marines),
                                      static_cast<double>(ship.BonusToBoardingPartyDefense));
    const double output = resourceGetOutput(ship.security);
    return std::max(defenders * output * skillOf(*marines, &ship), 0.0);
}

void announceOdds(BoardingParty& party, double attack, double defense) {
    // Also when the rest of them can't follow for now: then it matters most.
    constexpr Flags<PartyFlag> nobodyFollows{PartyFlag::transportFinished,
                                             PartyFlag::incompleteSaid};
    if (!isPlayers(party) || !party.flags.hasAny(nobodyFollows) ||
        party.flags.has(PartyFlag::oddsSaid))
        return;
    party.flags.set(PartyFlag::oddsSaid);
    const double margin = 0.2 * defense;
    const std::string_view line = attack > defense + margin   ? crewLine::upperHand
                                  : attack < defense - margin ? crewLine::outmatched
                                                              : crewLine::evenFight;
    // Who has fallen by then says no more.
    eventAdd(
        [line, reporters = Ref<BoardingParty>(&party)] {
            if (reporters) crewReport(crewOffship, line);
        },
        oddsDelayMs);
}

float rollDamage(double strength) {
    return static_cast<float>((static_cast<double>(randFloat(0.2f)) + 0.9) * strength * 0.04);
}

enum StruckGroup { attackers, militia, defenders };  // as the peers number them

void strike(Ship& ship, BoardingParty& party, StruckGroup which, PeopleGroup* people,
            float damage) {
    const int before = healthy(people);
    PeopleTakeDamage(people, damage);
    // A fraction is left to chance, and the other machine would draw anew.
    const auto fallen = static_cast<float>(before - healthy(people));
    if (isRemote(party) && fallen > 0) peers().netSendBoardingDamage(&ship, &party, which, fallen);
}

void defendersStrike(Ship& ship, BoardingParty& party, double defense) {
    if (defense == 0 || healthy(&party.people) == 0) return;
    damageStatsSetSource(&ship, false);
    damageStatsSetTarget(party.home.get());
    strike(ship, party, attackers, &party.people, rollDamage(defense));
    if (isPlayers(party) && healthy(&party.people) == 0)
        party.flags.clear(PartyFlag::beamedOverSaid);
}

void attackersStrike(Ship& ship, BoardingParty& party, double attack) {
    damageStatsSetSource(party.home.get(), false);
    damageStatsSetTarget(&ship);
    damageStatsSetKind(CasualtyKind::boarding);
    float damage = rollDamage(attack);
    PeopleGroup* const marines = shipGetMarines(&ship);
    if (const int before = healthy(ship.militia.get()); before > 0) {
        const float weight = militiaExposure * static_cast<float>(before);
        const float share = weight / (static_cast<float>(healthy(marines)) + weight);
        strike(ship, party, militia, ship.militia.get(), share * damage * militiaExposure);
        damage -= static_cast<float>(before - healthy(ship.militia.get())) / militiaExposure;
    }
    if (healthy(marines) == 0) return;
    strike(ship, party, defenders, marines, damage);
    if (&ship != shipGetPlayer() || healthy(marines) > 0) return;
    // Once, however often the sick bay sends one of them back into the fight.
    const bool isKnown = std::ranges::any_of(ship.boardingParties, [](const auto& other) {
        return other->flags.has(PartyFlag::defendersDownSaid);
    });
    if (!isKnown) crewReport(crewSecurity, crewLine::defendersDown);
    party.flags.set(PartyFlag::defendersDownSaid);
}

// Runs scripts.
void sabotage(Ship& ship, Ship* home, Resource& target, double attack) {
    resourceAddInterference(&target, sabotageInterference);
    target.flags2.set(ResourceFlag2::sabotaged);
    const double undisturbed = healthy(shipGetMarines(&ship)) > 0 ? 0.4 : 0.5;
    const double multiplier =
        ship.BoardingPartyOffenseMultiplier * target.BoardingPartyResourceMultiplier;
    const auto damage = static_cast<float>(multiplier * attack * undisturbed);
    if (&target == ship.bridge)
        resourceDrainCharge(&target, damage);
    else
        resourceDamage(&target, DamageKind::internal, damage);
    shipCallDamageCallbacks(&ship, DamageKind::sabotage, damage, home);
}

// Whoever is still with the party has fallen. His own ship keeps count of him.
void countFallen(BoardingParty& party) {
    PeopleTransfer(&party.people, PeopleKind::all, PeopleKind::dead, mostPeople);
    if (!isRemote(party))
        PeopleMove(&party.people, shipGetMarines(party.home.get()), PeopleKind::dead, mostPeople);
}

void endWipedOut(Ship* ship, BoardingParty* party) {
    if (isPlayers(*party) && !ship->flags.has(ShipState::friendly))
        crewReport(crewSecurity, crewLine::partyLost);
    BoardingPartyEnd(ship, party);
}

// The casualties, while the transporter works and that ship is in sight. Its shield may still come
// down, and it may come near again.
bool areOnTheirWayHome(Ship* ship, const BoardingParty& party) {
    const Resource* const transporter = party.home ? party.home->transporter : nullptr;
    if (!party.transport || !transporter) return false;
    const Transportable beam = IsTransportable(ship, party.home.get()).result;
    return double{transporter->output} >= leastTransporterStrength &&
           beam != Transportable::outOfRange && beam != Transportable::unboardable;
}

// Whoever would follow now finds no enemy there, or would fight friends.
void callOffTransport(const Ship* home, const Ship* ship) {
    BoardingParty* const others = shipGetMarinesParty(home);
    if (MarinesGetTransitShip(others) == ship) MarinesStopTransport(others);
}

// The captor's friends have nobody left to fight.
void letFriendsJoin(const Ship* captor, Ship* ship) {
    for (const auto& party : std::vector(ship->boardingParties)) {
        if (!party->home || party->home == captor ||
            teamGetRelationship(party->home->team, captor->team) != teamFriend)
            continue;
        if (isPlayers(*party)) crewReport(crewOffship, crewLine::shipTaken);
        PeopleMove(&party->people, shipGetMarines(ship), PeopleKind::all, mostPeople);
        callOffTransport(party->home.get(), ship);
        RemoveBoardingParty(ship, party.get());
    }
}

std::shared_ptr<BoardingParty> takeOffList(Ship* ship, BoardingParty* party) {
    peers().netSendBoardingRemoved(ship, party);
    auto& parties = ship->boardingParties;
    const auto found = std::ranges::find(parties, party, &std::shared_ptr<BoardingParty>::get);
    if (found == parties.end()) return nullptr;
    auto leaving = std::move(*found);
    parties.erase(found);
    return leaving;
}

// The captors' machine takes the ship over. Here its scripts learn of it only now. Runs scripts.
void surrender(Ship* ship, BoardingParty* party) {
    const auto captors = takeOffList(ship, party);
    // Until then nobody else takes it, too.
    if (ship->bridge) resourceSetCharge(ship->bridge, ship->bridge->maxCharge);
    shipSetFriendlyFlag(ship, captors && shipIsFriendlyToPlayer(captors->home.get()));
    // Only this machine knows where its own marines are.
    MarinesStopTransport(shipGetMarinesParty(ship));
    BoardingPartiesLoseHome(ship);
    if (captors)
        shipCallBoardedCallbacks(ship, captors->home.get(),
                                 static_cast<int>(boardingCaptured) | healthy(&captors->people));
}

}  // namespace

BoardingParty::~BoardingParty() {
    MarinesStopTransport(this);
    if (battle) eventDelete(battle);
}

std::unique_ptr<BoardingParty> BoardingPartyCreate(Ship* home) {
    auto party = std::make_unique<BoardingParty>();
    party->home = home;
    return party;
}

void BoardingPartyFreeList(Ship* ship) {
    // A party's end may run a script, which must find the list in order.
    const auto leaving = std::exchange(ship->boardingParties, {});
    for (const auto& party : leaving) countFallen(*party);
}

void BoardingPartiesLoseHome(Ship* home) {
    for (Ship& ship : ships())
        if (BoardingParty* const party = FindBoardingParty(home, &ship))
            BoardingPartyEnd(&ship, party);
}

void BoardingPartiesDisperse(Ship* ship) {
    BoardingPartiesLoseHome(ship);
    for (const auto& party : ship->boardingParties) {
        Ship* const home = party->home.get();
        const int left =
            home && !isRemote(*party)
                ? PeopleMove(&party->people, shipGetMarines(home), PeopleKind::all, mostPeople)
                : 0;
        if (left > 0 && isPlayers(*party)) crewReport(crewSecurity, crewLine::marinesBack);
    }
}

void BoardingPartyEnd(Ship* ship, BoardingParty* party) {
    Ship* const home = party->home.get();
    RemoveBoardingParty(ship, party);
    const uint32_t last = ship->boardingParties.empty() ? boardingFirstOrLast : 0;
    shipCallBoardedCallbacks(ship, home, static_cast<int>(boardingLeft | last));
}

BoardingParty* AddBoardingParty(Ship* home, Ship* ship) {
    auto& parties = ship->boardingParties;
    return parties.insert(parties.begin(), BoardingPartyCreate(home))->get();
}

void RemoveBoardingParty(Ship* ship, BoardingParty* party) {
    const auto leaving = party ? takeOffList(ship, party) : nullptr;
    if (!leaving || hasJoinedCrew(*leaving, *ship)) return;
    countFallen(*leaving);
    if (ship == shipGetPlayer() && ship->boardingParties.empty())
        crewReport(crewSecurity, crewLine::boardersGone);
}

bool hasJoinedCrew(const BoardingParty& party, const Ship& ship) {
    return party.home && party.home->team == ship.team;
}

BoardingParty* FindBoardingParty(const Ship* home, const Ship* ship) {
    if (!home || !ship) return nullptr;
    for (const auto& party : ship->boardingParties)
        if (party->home == home) return party.get();
    return nullptr;
}

BoardingParty* shipGetMarinesParty(const Ship* ship) {
    return ship && ship->security ? ship->security->marines.get() : nullptr;
}

int GetBoardingRoom(const Ship* ship) {
    if (!ship) return 0;
    int room = std::max(ship->MaxEnemies, 0);
    for (const auto& party : ship->boardingParties) room -= healthy(&party->people);
    return std::max(room, 0);
}

double MarinesStrengthRatio(const Ship* a, const Ship* b) {
    const double ours = shipGetPeople(a, ShipPeople::marines, PeopleKind::healthy);
    const double theirs = shipGetPeople(b, ShipPeople::marines, PeopleKind::healthy);
    if (theirs > 0) return ours / theirs;
    return ours > 0 ? 1000 : 1;
}

std::span<const std::string> defaultSabotageTargets() {
    static const std::string targets[] = {"Warp",        "Medical",      "Impulse",  "Life Support",
                                          "Auxiliary",   "Tractor Beam", "Security", "Shields",
                                          "Transporter", "Cloak",        "Bridge"};
    return targets;
}

void SetSabotageTargets(BoardingParty* party, std::span<const std::string> names) {
    if (!party || names.empty()) return;
    std::vector<std::string> targets(names.begin(), names.end());
    if (names.size() == 1) {
        const auto defaults = defaultSabotageTargets();
        for (const std::string& name : defaults)
            if (targets.size() < defaults.size() && !textEqualNoCase(name, names[0]))
                targets.push_back(name);
    }
    party->targets = std::move(targets);
    party->flags.clear(PartyFlag::noTargets);
}

void SetShipSabotageTargets(Ship* ship, std::span<const std::string> names) {
    SetSabotageTargets(shipGetMarinesParty(ship), names);
}

void MarinesScheduleBattle(Ship* ship, BoardingParty* party) {
    if (party->battle) return;
    party->battle = eventAdd(
        [boarded = Ref<Ship>(ship), boarders = Ref<BoardingParty>(party)] {
            if (!boarders) return;
            boarders->battle = {};
            MarinesOnArrival(boarded.get(), boarders.get());
        },
        turnMs);
}

void MarinesOnArrival(Ship* ship, BoardingParty* party) {
    if (party->battle) eventDelete(std::exchange(party->battle, {}));
    if (!shipIsValid(ship)) return;
    // The fight is that machine's, but the player's marines report to him here.
    if (netIsRemoteObject(ship)) return announceOdds(*party, attackOf(*party), defenseOf(*ship));
    if (healthy(&party->people) == 0 && areOnTheirWayHome(ship, *party))
        return MarinesScheduleBattle(ship, party);
    const Ref<BoardingParty> survivor = party;
    const bool settledHere = BoardingPartyFight(ship, party);
    if (!survivor) return;
    if (!settledHere)
        surrender(ship, party);
    else if (healthy(&party->people) > 0)
        MarinesScheduleBattle(ship, party);
    else
        endWipedOut(ship, party);
}

bool BoardingPartyFight(Ship* ship, BoardingParty* party) {
    const Ref<Resource> target = chooseTarget(*ship, *party);
    announceTarget(*ship, *party, target.get());
    const double attack = attackOf(*party), defense = defenseOf(*ship);
    announceOdds(*party, attack, defense);
    defendersStrike(*ship, *party, defense);
    attackersStrike(*ship, *party, attack);
    if (!target || healthy(&party->people) == 0) return true;

    const Ref<BoardingParty> survivor = party;
    sabotage(*ship, party->home.get(), *target, attack);
    if (!survivor || !target) return true;
    if (target != ship->bridge) {
        if (target->efficiency <= 0 && isPlayers(*party))
            crewReport(crewOffship, crewLine::targetWrecked);
        return true;
    }
    if (target->charge > 0) return true;
    if (isPlayers(*party)) crewReport(crewOffship, crewLine::shipTaken);
    if (isRemote(*party)) {
        peers().netSendShipCaptured(ship, party);
        return false;
    }
    BoardingPartyCaptureShip(ship, party);
    return true;
}

void BoardingPartyCaptureShip(Ship* ship, BoardingParty* party) {
    // Its own marines elsewhere have nobody left to fight for. Runs scripts.
    const Ref<BoardingParty> captors = party;
    BoardingPartiesLoseHome(ship);
    if (!captors) return;
    Ship* const captor = party->home.get();
    PeopleGroup* const crew = ship->crew.get();
    PeopleTransfer(crew, PeopleKind::healthy, PeopleKind::dead, healthy(crew) / 4);
    PeopleGroup* const marines = shipGetMarines(ship);
    if (marines) *marines = party->people;
    if (ship->bridge) resourceSetCharge(ship->bridge, ship->bridge->maxCharge);  // they hold it now
    shipSetFriendlyFlag(ship, captor && (isPlayers(*party) || shipIsFriendlyToPlayer(captor)));
    if (captor) shipAttachToLeader(captor, ship);
    party->people = {.experience = 0, .staffing = 0};
    callOffTransport(captor, ship);
    if (captor) letFriendsJoin(captor, ship);
    shipCallBoardedCallbacks(ship, captor, static_cast<int>(boardingCaptured) | healthy(marines));
}
