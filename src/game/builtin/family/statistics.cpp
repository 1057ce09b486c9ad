// A ship's figures, the score and the stardate.
#include "game/builtin/score.h"
#include "game/builtin/table.h"
#include "game/core/clock.h"
#include "game/ship/handles.h"
#include "game/ship/ship.h"
#include "game/ship/systems/lookup.h"

namespace {

// --- Figures ------------------------------------------------------------------------------------

// Null for a handle of something else; a value that is no handle at all ends the script.
const Ship* shipOrOther(uint32_t handle, const char* reader) {
    if (!(handle & TAG_SHIP)) interpretError("%s:  invalid tag (!ship).", reader);
    if (!interpretHandleInRange(handle)) interpretError("%s:  too few objs.", reader);
    return interpretGetShip(handle);
}

const Ship& shipToRead(uint32_t handle, const char* reader) {
    const Ship* const ship = shipOrOther(handle, reader);
    if (!ship) interpretError("%s:  invalid ship.", reader);
    return *ship;
}

const Resource& systemToRead(const Ship& ship, const std::string& name, const char* reader) {
    const Resource* const system = shipFindResource(&ship, name);
    if (!system) interpretError("%s:  invalid resource.", reader);
    return *system;
}

void getShipStat(const Arguments& arguments) {
    const std::string name = arguments.text(2, "Invalid arg 2 to getshipstat");
    const uint32_t handle = arguments.handle(1, "Invalid arg 1 to getshipstat");
    const Ship* const ship = shipOrOther(handle, "getShipStat");
    if (!ship) return arguments.give(-1);
    arguments.giveTruncated(double{systemToRead(*ship, name, "getShipStat").efficiency} * 100);
}

void getShipPower(const Arguments& arguments) {
    const std::string name = arguments.text(2, "Invalid arg 2 to getshippower");
    const Ship& ship =
        shipToRead(arguments.handle(1, "Invalid arg 1 to getshippower"), "getShipPower");
    arguments.giveTruncated(systemToRead(ship, name, "getShipPower").output);
}

void getShipSpeed(const Arguments& arguments) {
    const Ship& ship =
        shipToRead(arguments.handle(1, "Invalid arg 1 to getshipspeed"), "getShipSpeed");
    if (ship.object && ship.MaxVelocity != 0)
        arguments.giveTruncated(double{ship.object->localVelocity.z} * 100 /
                                double{ship.MaxVelocity});
}

void checkResource(const Arguments& arguments) {
    const std::string name = arguments.text(2);
    arguments.give(shipFindResource(interpretGetShip(arguments.handle(1)), name) != nullptr);
}

// --- Photons ------------------------------------------------------------------------------------

constexpr size_t photonGroup = 1;

void setPhotons(const Arguments& arguments) {
    const int count = arguments.integer(2, "shipsetnumphotons: invalid arg 2");
    if (Ship* ship = interpretGetShip(arguments.handle(1, "shipsetnumphotons: invalid arg 1")))
        ship->weaponGroups[photonGroup].ammunition = static_cast<int16_t>(count);
}

template <int WeaponGroup::*count>
void getPhotons(const Arguments& arguments) {
    if (Ship* ship = interpretGetShip(arguments.handle(1, "shipgetnumphotons: invalid arg 1")))
        arguments.give(ship->weaponGroups[photonGroup].*count);
}

// --- Score and stardate -------------------------------------------------------------------------

void incrementScore(const Arguments& arguments) {
    const int points = arguments.integer(1, "Error in incrementScore: non-integer score.");
    scoreSet(static_cast<int>(int64_t{scoreGet()} + points));
}
void getScore(const Arguments& arguments) { arguments.give(scoreGet()); }
void setScore(const Arguments& arguments) {
    scoreSet(arguments.integer(1, "Error in setscore: non-integer score."));
}

void currentStarDate(const Arguments& arguments) { arguments.give(clockGetStarDate()); }
void setStarDate(const Arguments& arguments) {
    clockSetStarDate(arguments.integer(1, "Error in getStarDate: non-integer date."));
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80C1, "incrementScore", 1, none, incrementScore, "(points) adds to the mission's score"},
    {0x80C2, "getscore", 0, result, getScore, "() the mission's score"},
    {0x80C3, "setscore", 1, none, setScore, "(score) sets the mission's score"},
    {0x80C4, "getcurrentstardate", 0, result, currentStarDate,
     "() the stardate, which goes on by 20 a second"},
    {0x80C5, "getStarDate", 1, none, setStarDate, "(date) sets the stardate, in spite of its name"},
    {0x80C6, "getshipstat", 2, result, getShipStat,
     "(ship, system) its efficiency in percent; -1 for what is no ship"},
    {0x80C7, "getshippower", 2, result, getShipPower, "(ship, system) its output, as an int"},
    {0x80C8, "getshipspeed", 1, result, getShipSpeed,
     "(ship) its forward speed in percent of its MaxVelocity"},
    {0x8155, "shipsetnumphotons", 2, none, setPhotons,
     "(ship, count) sets the second weapon group's ammunition, up to 32767"},
    {0x8156, "shipgetnumphotons", 1, result, getPhotons<&WeaponGroup::ammunition>,
     "(ship) the second weapon group's ammunition"},
    {0x8157, "shipcheckresource", 2, result, checkResource,
     "(ship, system) whether it has a system of that name"},
    {0x8160, "shipgetnumphotons2", 1, result, getPhotons<&WeaponGroup::maxAmmunition>,
     "(ship) the second weapon group's full load"},
};

}  // namespace

std::span<const BuiltinRow> statisticsBuiltins() { return rows; }
