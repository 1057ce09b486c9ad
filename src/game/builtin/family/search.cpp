// Finding ships by their index.
#include "game/builtin/table.h"
#include "game/ship/handles.h"
#include "game/ship/indexstring.h"
#include "game/ship/life/services.h"

namespace {

void refuseUnless(bool fine, const Arguments& arguments, int number) {
    if (!fine) interpretError("%s:  invalid arg %d", arguments.builtin(), number);
}

std::string textAt(const Arguments& arguments, int number) {
    const auto text = arguments.textOrNone(number);
    refuseUnless(text.has_value(), arguments, number);
    return *text;
}

uint32_t handleAt(const Arguments& arguments, int number) {
    refuseUnless(arguments[number].isInt(), arguments, number);
    return static_cast<uint32_t>(arguments.payload(number));
}

Ship* orBadShip(Ship* ship, const Arguments& arguments) {
    if (!ship) interpretError("%s:  bad ship.", arguments.builtin());
    return ship;
}

void setIndex(const Arguments& arguments) {
    const uint32_t handle = handleAt(arguments, 1);
    const std::string index = textAt(arguments, 2);
    shipSetIndexString(orBadShip(interpretGetShip(handle), arguments), index);
}

void getIndex(const Arguments& arguments) {
    const Ship* const ship = orBadShip(interpretGetShip(handleAt(arguments, 1)), arguments);
    if (const auto index = shipGetIndexString(ship)) arguments.give(std::string_view(*index));
}

void findByIndex(const Arguments& arguments) {
    arguments.give(interpretGetShipHandle(shipFindIndexed(textAt(arguments, 1))));
}

void getStatus(const Arguments& arguments) {
    arguments.give(static_cast<int>(shipGetStatusByIndex(textAt(arguments, 1))));
}

void findFirst(const Arguments& arguments) {
    arguments.give(interpretGetShipHandle(shipFindFirstMatch(textAt(arguments, 1))));
}

// A walk goes on from a ship that was deleted meanwhile.
void findNext(const Arguments& arguments) {
    const uint32_t handle = handleAt(arguments, 1);
    const std::string pattern = textAt(arguments, 2);
    const Ship* const ship = orBadShip(interpretGetShipEvenDeleted(handle), arguments);
    arguments.give(interpretGetShipHandle(shipFindNextMatch(ship, pattern)));
}

// --- The later ones word their complaints differently

uint32_t firstAsHandle(const Arguments& arguments) {
    if (!arguments[1].isInt())
        interpretError("Invalid ship argument %d to %s.", 1, arguments.builtin());
    return static_cast<uint32_t>(arguments.payload(1));
}

void findFirstDoa(const Arguments& arguments) {
    arguments.give(interpretGetShipHandle(shipFindFirstMatchDOA(arguments.numberedText(1))));
}

void findNextDoa(const Arguments& arguments) {
    const Ship* const ship = interpretGetShipEvenDeleted(firstAsHandle(arguments));
    const std::string pattern = arguments.numberedText(2);
    const auto index = ship ? shipGetIndexString(ship) : std::nullopt;
    if (index && index->size() == pattern.size())
        arguments.give(interpretGetShipHandle(shipFindNextMatchDOA(ship, pattern)));
}

void isInMask(const Arguments& arguments) {
    const Ship* const ship = arguments.numberedShip(1);
    arguments.give(shipIsInMask(ship, arguments.numberedText(2)));
}

void getTeamByIndex(const Arguments& arguments) {
    arguments.give(shipGetTeamByIndex(arguments.numberedText(1)));
}

void netEnumShips(const Arguments& arguments) {
    arguments.text(1, "Invalid arg type given to netEnumShips");
}

void netAddShip(const Arguments& arguments) {
    arguments.integer(2, "Invalid arg type given to netaddship (!int)");
    arguments.text(1, "Invalid arg type given to netaddship (!string)");
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80F4, "netEnumShips", 1, result, netEnumShips, "(text) always 0"},
    {0x80F5, "netaddship", 2, none, netAddShip, "(text, ship) does nothing"},
    {0x81BB, "shipSetIndex", 2, none, setIndex, "(ship, index) tags the ship with a text"},
    {0x81BC, "shipFindByIndex", 1, result, findByIndex,
     "(index) the ship with this tag, in any letter case, or 0"},
    {0x81BD, "shipGetIndex", 1, result, getIndex, "(ship) its tag, or 0"},
    {0x81BE, "shipGetStatus", 1, result, getStatus,
     "(index) 3 the ship is there, 2 it is a hulk, 1 it was deleted, 0 there never was one"},
    {0x81BF, "shipFindFirst", 1, result, findFirst,
     "(pattern) the living ship with the smallest tag that fits, or 0; ? fits any character"},
    {0x81C0, "shipFindNext", 2, result, findNext, "(ship, pattern) the next such ship, or 0"},
    {0x823C, "getTeamByIndex", 1, result, getTeamByIndex,
     "(index) the team of the ship with this tag, or -1"},
    {0x8262, "ship_IsInMask", 2, result, isInMask,
     "(ship, prefix) 1 when its tag is the prefix and four more characters"},
    {0x8264, "shipFindFirstDOA", 1, result, findFirstDoa,
     "(pattern) as shipFindFirst, dead or alive"},
    {0x8265, "shipFindNextDOA", 2, result, findNextDoa,
     "(ship, pattern) as shipFindNext, dead or alive"},
};

}  // namespace

std::span<const BuiltinRow> searchBuiltins() { return rows; }
