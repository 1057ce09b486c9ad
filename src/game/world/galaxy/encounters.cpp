#include "game/world/galaxy/encounters.h"

#include "base/log.h"
#include "base/random.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/ai/gunnery/placing.h"
#include "game/ai/order/commands.h"
#include "game/core/teams.h"
#include "game/ship/flight/place.h"
#include "game/ship/life/services.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/shipload.h"
#include "game/world/galaxy/loading.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/starsystem.h"

#include <algorithm>

namespace {

constexpr float outOfTheWay = 1e20f;
constexpr ShipState2 metByChance{0x1000000};
constexpr float scatter = 200000;

struct Encounters {
    std::list<EncounterGroup> groups;  // newest first
    int enemyTeam = 0;
};
ProgramState<Encounters> encounters;

bool readGroup(std::string_view line) {
    auto fields = textSplit(line, ':');
    std::erase(fields, "");
    if (fields.empty()) return false;
    EncounterGroup& group = encounters->groups.emplace_front();
    group.name = fields[0];
    for (size_t i = 1; i + 4 <= fields.size(); i += 4)
        group.ships.push_front({std::string(fields[i]), std::string(fields[i + 1]),
                                textUpper(fields[i + 2][0]), textUpper(fields[i + 3][0])});
    return fields.size() % 4 == 1;
}

void bodyShipDamaged(Ship* ship, DamageKind, float, Ship* attacker) {
    if (ship->flags2.has(metByChance) && attacker && attacker == shipGetPlayer())
        shipSetTeam(ship, encounters->enemyTeam);
}

Ship* bringIn(const EncounterShip& one, const Location& location, const DVector& near) {
    Ship* const ship = systemLoadShip(one.className, {0, outOfTheWay, 0});
    if (!ship) return nullptr;
    shipSetLocationAndSend(ship, location);
    shipMoveToUnoccupiedSpaceNear(ship, near);
    ship->flags2.set({metByChance, ShipState2::unboardable});
    shipSetName(ship, one.name);  // before the peers hear of it
    shipIntroduce(ship);
    return ship;
}

struct Arrival {
    bool flees;
    size_t side;
    Ref<Ship> ship;
};

}  // namespace

void encountersRead(std::string_view text) {
    LineReader lines(text);
    for (int number = 1; const auto whole = lines.next(); ++number) {
        const std::string_view line = textTrim(whole->substr(0, whole->find('#')));
        if (!line.empty() && !readGroup(line))
            logDataFault("reinfo.txt", number, "", "Unable to read line");
    }
}

void encountersFree() { encounters->groups.clear(); }

const EncounterGroup* encounterFindGroup(std::string_view name) {
    for (const EncounterGroup& group : encounters->groups)
        if (textEqualNoCase(group.name, name)) return &group;
    return nullptr;
}

void encounterRoll(const StarSystem& system, DVector near) {
    const Ship* const player = shipGetPlayer();
    if (!system.hasEncounters || system.encountersOff || system.enterScript || system.leaveScript ||
        !player || system.encounterGroups.empty() || !(randFloat(1) < system.encounterChance))
        return;
    shipAddDamageCallback(bodyShipDamaged);
    const auto pick = static_cast<size_t>(randFloat(float(system.encounterGroups.size())));
    const int teams[] = {player->team, teamGetNeutral(), teamGetEnemy()};
    encounters->enemyTeam = teamGetEnemy();

    std::vector<Arrival> arrivals;
    for (const EncounterShip& one : system.encounterGroups[pick]->ships) {
        Ship* const ship = bringIn(one, locationMasked(system.location), near);
        if (!ship) continue;
        arrivals.push_back({one.behaviour != 'W',
                            one.side == 'F'   ? 0u
                            : one.side == 'N' ? 1u
                                              : 2u,
                            ship});
        for (int axis = 0; axis < 3; ++axis) near[axis] += randFloat(scatter) - scatter / 2;
    }
    std::ranges::stable_sort(arrivals, {},
                             [](const Arrival& one) { return std::pair(one.flees, one.side); });
    for (const Arrival& one : arrivals) {
        if (!one.ship) continue;
        shipSetTeam(one.ship.get(), teams[one.side]);
        IssueAICommand(one.ship.get(), one.flees ? "Flee" : "Attack");
    }
}
