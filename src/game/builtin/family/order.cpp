// Orders for AI ships, and teams.
#include "base/text.h"
#include "game/ai/order/commands.h"
#include "game/builtin/table.h"
#include "game/core/teams.h"
#include "game/resource/marines.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/starsystem.h"

namespace {

using enum Gives;

void aiCommand(const Arguments& arguments) {
    const int count = arguments.count() - 1;
    const std::string complaint =
        textFormat("Error: Command in op_AICommandWith%dArg not a string!", count);
    const std::string word = arguments.text(1, complaint.c_str());
    processAICommand(arguments.program(), word, {&arguments[2], size_t(count)});
}

void shipGetJamTeam(const Arguments& arguments) {
    if (const Ship* ship = arguments.numberedShip(1)) arguments.give(ship->team);
}

// Those of its new side have nobody left to fight aboard, and the ship is theirs.
void letBoardersJoin(const Ref<Ship>& ship) {
    for (const auto& party : std::vector(ship->boardingParties)) {
        if (netIsRemoteObject(party->home.get()) || !hasJoinedCrew(*party, *ship) ||
            PeopleGetQuantity(&party->people, PeopleKind::healthy) == 0)
            continue;
        BoardingPartyCaptureShip(ship.get(), party.get());
        if (ship) RemoveBoardingParty(ship.get(), party.get());
        return;
    }
}

void shipSetJamTeam(const Arguments& arguments) {
    const int team = arguments.numberedInt(2);
    Ship* const ship = arguments.numberedShip(1);
    if (!ship) return;
    netShipSetSide(ship, team);
    if (!netIsRemoteObject(ship)) letBoardersJoin(ship);
}

void setTeamRelationship(const Arguments& arguments) {
    const int relation = arguments.numberedInt(3), toward = arguments.numberedInt(2);
    teamSetRelationship(arguments.numberedInt(1), toward, relation);
}

void getTeamRelationship(const Arguments& arguments) {
    const int toward = arguments.numberedInt(2);
    arguments.give(teamGetRelationship(arguments.numberedInt(1), toward));
}

void setNeutralTeam(const Arguments& arguments) { teamSetNeutral(arguments.numberedInt(1)); }

void setEnemyTeam(const Arguments& arguments) { teamSetEnemy(arguments.numberedInt(1)); }

void initSystemAllowance(const Arguments& arguments) {
    const int value = arguments.numberedInt(1);
    for (StarSystem& system : starSystems()) system.mapAllowance = value;
}

void setSystemAllowance(const Arguments& arguments) {
    const int value = arguments.numberedInt(2);
    spaceSetSystemAllowance(arguments.numberedText(1), value);
}

constexpr BuiltinRow rows[] = {
    {0x8197, "op_AICommandWith1Arg", 2, none, aiCommand,
     "(word, 1 argument) gives an AI order by its word"},
    {0x8198, "op_AICommandWith2Arg", 3, none, aiCommand,
     "(word, 2 arguments) gives an AI order by its word"},
    {0x8199, "op_AICommandWith3Arg", 4, none, aiCommand,
     "(word, 3 arguments) gives an AI order by its word"},
    {0x819A, "op_AICommandWith4Arg", 5, none, aiCommand,
     "(word, 4 arguments) gives an AI order by its word"},
    {0x819B, "op_AICommandWith5Arg", 6, none, aiCommand,
     "(word, 5 arguments) gives an AI order by its word"},
    {0x819C, "op_AICommandWith6Arg", 7, none, aiCommand,
     "(word, 6 arguments) gives an AI order by its word"},
    {0x819D, "op_AICommandWith7Arg", 8, none, aiCommand,
     "(word, 7 arguments) gives an AI order by its word"},
    {0x819E, "op_AICommandWith8Arg", 9, none, aiCommand,
     "(word, 8 arguments) gives an AI order by its word"},
    {0x819F, "op_AICommandWith9Arg", 10, none, aiCommand,
     "(word, 9 arguments) gives an AI order by its word"},
    {0x81A0, "op_AICommandWith10Arg", 11, none, aiCommand,
     "(word, 10 arguments) gives an AI order by its word"},
    {0x81A1, "op_AICommandWith11Arg", 12, none, aiCommand,
     "(word, 11 arguments) gives an AI order by its word"},
    {0x81A2, "op_AICommandWith12Arg", 13, none, aiCommand,
     "(word, 12 arguments) gives an AI order by its word"},
    {0x81A3, "op_AICommandWith13Arg", 14, none, aiCommand,
     "(word, 13 arguments) gives an AI order by its word"},
    {0x81A4, "op_AICommandWith14Arg", 15, none, aiCommand,
     "(word, 14 arguments) gives an AI order by its word"},
    {0x81A5, "op_AICommandWith15Arg", 16, none, aiCommand,
     "(word, 15 arguments) gives an AI order by its word"},
    {0x81A6, "op_AICommandWith16Arg", 17, none, aiCommand,
     "(word, 16 arguments) gives an AI order by its word"},
    {0x8213, "shipGetJamTeam", 1, result, shipGetJamTeam, "(ship) its team; 0 for no ship"},
    {0x8214, "shipSetJamTeam", 2, none, shipSetJamTeam,
     "(ship, team) puts it on a team, 0 to 16; boarders of that team then have the ship"},
    {0x8224, "setTeamRelationship", 3, none, setTeamRelationship,
     "(team, toward, relation) 0 friend, 1 neutral, 2 enemy; in this direction only"},
    {0x8225, "getTeamRelationship", 2, result, getTeamRelationship,
     "(team, toward) 0 friend, 1 neutral, 2 enemy"},
    {0x824C, "setNeutralTeam", 1, none, setNeutralTeam,
     "(team) the team of planets and bystanders"},
    {0x8252, "setEnemyTeam", 1, none, setEnemyTeam,
     "(team) the team of the enemies that star systems bring"},
    {0x8254, "initSystemAllowance", 1, none, initSystemAllowance,
     "(value) 0 takes all star systems off the maps, any other lists them"},
    {0x8255, "setSystemAllowance", 2, none, setSystemAllowance,
     "(system, value) the same for one star system"},
};

}  // namespace

std::span<const BuiltinRow> orderBuiltins() { return rows; }
