// Crew, marines, boarding and officers.
#include "game/resource/crew.h"

#include "game/builtin/table.h"
#include "game/core/peers.h"
#include "game/hud/verbal/fleetcommander.h"
#include "game/resource/marines.h"
#include "game/ship/life/staffing.h"
#include "game/ship/record.h"

namespace {

// The first argument, for builtins that can't do without it.
Ship* neededShip(const Arguments& arguments) {
    const std::string builtin = arguments.builtin();
    return arguments.ship(1, (builtin + ": invalid arg 1").c_str(),
                          (builtin + ":  bad ship.").c_str());
}

// --- Crew and marines ---------------------------------------------------------------------------

void countPeople(const Arguments& arguments) {
    const Ship* const ship = arguments.ship(1, "shipCountPeople: invalid arg 1");
    const auto group = ShipPeople{arguments.integer(2, "shipCountPeople:  invalid arg 2")};
    const auto kind = PeopleKind{arguments.integer(3, "shipCountPeople:  invalid arg 3")};
    arguments.give(shipGetPeople(ship, group, kind));
}

template <ShipPeople group>
void restorePeople(const Arguments& arguments) {
    shipRestorePeople(neededShip(arguments), group);
}

template <auto operation>
void withCount(const Arguments& arguments) {
    const int count = arguments.numberedInt(2);
    if (Ship* ship = arguments.numberedShip(1)) operation(ship, count);
}

void maxLifeForms(const Arguments& arguments) {
    if (const Ship* ship = arguments.numberedShip(1)) arguments.give(shipGetPeopleCapacity(ship));
}

void getExperience(const Arguments& arguments) {
    const auto group = ShipPeople{arguments.integer(2, "getExperience: invalid arg 2")};
    arguments.give(shipGetExperience(neededShip(arguments), group));
}

void setExperience(const Arguments& arguments) {
    const float experience = arguments.fraction(3);
    const auto group = ShipPeople{arguments.integer(2, "setExperience: invalid arg 2")};
    shipSetExperience(neededShip(arguments), group, experience);
}

// --- Boarding parties ---------------------------------------------------------------------------

BoardingParty* partyOf(const Arguments& arguments) {
    const Ship* const home = arguments.numberedShip(2);
    return FindBoardingParty(home, arguments.numberedShip(1));
}

void setPartyTarget(const Arguments& arguments) {
    const std::string targets[] = {arguments.numberedText(3)};
    BoardingParty* const party = partyOf(arguments);
    if (!party) return;
    SetSabotageTargets(party, targets);
    peers().netSendBoardingList(arguments.numberedShip(1), party);  // the fight may be theirs
}

void getPartyTarget(const Arguments& arguments) {
    const BoardingParty* const party = partyOf(arguments);
    if (party && !party->targets.empty()) arguments.give(std::string_view(party->targets.front()));
}

void countEnemyMarines(const Arguments& arguments) {
    if (const BoardingParty* party = partyOf(arguments))
        arguments.give(PeopleGetQuantity(&party->people, PeopleKind::healthy));
}

// --- Officers and communications ----------------------------------------------------------------

void addRandomOfficer(const Arguments& arguments) {
    shipAddRandomLegendaryOfficer(arguments.ship(1, "addRandomLegendaryOfficer:  invalid arg 1",
                                                 "addRandomLegendaryOfficer:  bad ship."));
}

template <bool aboard>
void setOfficers(Ship* ship, int bits) {
    ship->Legendary.set(Flags<Officer>::fromWord(static_cast<uint32_t>(bits)), aboard);
}

// Its messages count the arguments from the sender, who is the second.
void commPrecision(const Arguments& arguments) {
    const Ship* const sender = arguments.ship(2, "getCommPrecision: invalid arg 1");
    const Ship* const receiver = arguments.ship(1, "getCommPrecision: invalid arg 2");
    if (!sender || !receiver) interpretError("getCommPrecision:  bad ship %d", sender ? 2 : 1);
    arguments.give(shipGetCommPrecision(sender, receiver));
}

void setFleetCommander(const Arguments& arguments) {
    const std::string text = arguments.numberedText(3);
    Ship* const commander = arguments.numberedShip(2);
    verbalSetFleetCommander(arguments.numberedShip(1) ? commander : nullptr, text);
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x8194, "shipCountPeople", 3, result, countPeople,
     "(ship, group, kind) group: 0 crew, 1 marines, 2 militia, 3 boarders; kind: 0 healthy, 1 "
     "wounded, 2 critical, 3 dead, 4 all"},
    {0x81B0, "addRandomLegendaryOfficer", 1, none, addRandomOfficer,
     "(ship) gives it one more legendary officer"},
    {0x81B1, "getExperience", 2, result, getExperience,
     "(ship, group) of its crew (0) or marines (1)"},
    {0x81B2, "setExperience", 3, none, setExperience, "(ship, group, value) from 0 to 1.5"},
    {0x81B4, "restoreCrew", 1, none, restorePeople<ShipPeople::crew>,
     "(ship) replaces its dead, and then heals everybody"},
    {0x81B5, "restoreMarines", 1, none, restorePeople<ShipPeople::marines>,
     "(ship) the same for its marines"},
    {0x81B6, "getCommPrecision", 2, result, commPrecision,
     "(ship, sender) how well they hear each other through the jamming"},
    {0x81C2, "shipSetMaxMarines", 2, none, withCount<shipSetMarineCapacity>,
     "(ship, count) sets its complement of marines, if there is room"},
    {0x81C3, "shipSetMaxCrew", 2, none, withCount<shipSetCrewCapacity>,
     "(ship, count) sets its crew's complement, if there is room"},
    {0x81C4, "shipGetMaxLifeForms", 1, result, maxLifeForms,
     "(ship) for how many people it has room"},
    {0x81F6, "setBoardingPartyTarget", 3, none, setPartyTarget,
     "(ship, home, system) what the boarders from home sabotage first"},
    {0x81F7, "getBoardingPartyTarget", 2, result, getPartyTarget,
     "(ship, home) the name of that system, or 0"},
    {0x81F8, "shipConvertCrew", 2, none, withCount<shipTransferCrew>,
     "(ship, count) arms crew as militia; below 0, sends them back"},
    {0x81F9, "countEnemyMarines", 2, result, countEnemyMarines,
     "(ship, home) the healthy boarders from home"},
    {0x81FC, "setFleetCommander", 3, none, setFleetCommander,
     "(ship, commander, text) whom the Comm menu's fourth item hails, and its text; he answers "
     "only after an addhail"},
    {0x822D, "interpretAddLegendaryOfficer", 2, none, withCount<setOfficers<true>>,
     "(ship, bits) adds these legendary officers"},
    {0x822E, "interpretRemoveLegendaryOfficer", 2, none, withCount<setOfficers<false>>,
     "(ship, bits) takes them away"},
};

}  // namespace

std::span<const BuiltinRow> crewBuiltins() { return rows; }
