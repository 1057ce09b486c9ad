#include "game/ship/indexstring.h"

#include "base/text.h"
#include "game/core/debug.h"
#include "game/ship/handles.h"
#include "game/ship/ship.h"

#include <algorithm>

namespace {

enum class Among { all, living };

bool hasIndex(const Ship& ship, std::string_view index) {
    return ship.indexString && textEqualNoCase(*ship.indexString, index);
}

bool matches(const Ship& ship, std::string_view pattern) {
    const auto fits = [](char wanted, char is) { return wanted == '?' || wanted == is; };
    return ship.indexString && std::ranges::equal(pattern, *ship.indexString, fits);
}

bool comesBefore(std::string_view a, std::string_view b) {
    const auto asSigned = [](char c) { return static_cast<signed char>(c); };
    return std::ranges::lexicographical_compare(a, b, {}, asSigned, asSigned);
}

// Of equal indexes the one that is met last wins.
Ship* findAfter(std::string_view pattern, std::optional<std::string_view> after, Among among) {
    Ship* best = nullptr;
    const auto consider = [&](Ship& ship) {
        if (!matches(ship, pattern) || (after && !comesBefore(*after, *ship.indexString))) return;
        if (best && comesBefore(*best->indexString, *ship.indexString)) return;
        if (among == Among::all || interpretIsShipAlive(interpretGetShipHandle(&ship)))
            best = &ship;
    };
    for (Ship& ship : ships()) consider(ship);
    const auto deleted = shipsDeleted();
    for (size_t i = deleted.size(); among == Among::all && i-- > 0;) consider(*deleted[i]);
    return best;
}

Ship* findNext(const Ship* ship, std::string_view pattern, Among among) {
    if (!ship || !ship->indexString) {
        debugPrint(
            "Warning - shipFindNext called with NULL index on %s, invoking shipFindFirst "
            "instead.\n",
            ship ? ship->name.c_str() : "");
        return shipFindFirstMatch(pattern);
    }
    if (ship->indexString->size() != pattern.size()) {
        debugPrint(
            "Warning - shipFindNext called with %s, whose index \"%s\" has a different number of "
            "characters than the pattern \"%s\".\nCalling shipFindFirst instead.\n",
            ship->name.c_str(), ship->indexString->c_str(), std::string(pattern).c_str());
        return shipFindFirstMatch(pattern);
    }
    return findAfter(pattern, *ship->indexString, among);
}

}  // namespace

void shipSetIndexString(Ship* ship, std::string_view index) { ship->indexString = index; }
std::optional<std::string> shipGetIndexString(const Ship* ship) { return ship->indexString; }

Ship* shipFindIndexed(std::string_view index) {
    for (Ship& ship : ships())
        if (hasIndex(ship, index)) return &ship;
    return nullptr;
}

IndexStatus shipGetStatusByIndex(std::string_view index) {
    if (const Ship* const ship = shipFindIndexed(index))
        return ship->flags2.has(ShipState2::hulk) ? IndexStatus::hulk : IndexStatus::alive;
    for (const Ship* const ship : shipsDeleted())
        if (hasIndex(*ship, index)) return IndexStatus::deleted;
    return IndexStatus::unknown;
}

bool shipIsInMask(const Ship* ship, std::string_view mask) {
    return ship && matches(*ship, std::string(mask) + "????");
}

Ship* shipFindFirstMatch(std::string_view pattern) { return findAfter(pattern, {}, Among::living); }

Ship* shipFindNextMatch(const Ship* ship, std::string_view pattern) {
    return findNext(ship, pattern, Among::living);
}

Ship* shipFindMatchAfter(std::string_view pattern, std::optional<std::string_view> after) {
    return findAfter(pattern, after, Among::all);
}

Ship* shipFindFirstMatchDOA(std::string_view pattern) { return shipFindMatchAfter(pattern, {}); }

Ship* shipFindNextMatchDOA(const Ship* ship, std::string_view pattern) {
    return findNext(ship, pattern, Among::all);
}
