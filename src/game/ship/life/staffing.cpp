#include "game/ship/life/staffing.h"

#include "base/random.h"
#include "game/core/debug.h"
#include "game/resource/crew.h"
#include "game/resource/people.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/statistics.h"

#include <algorithm>

namespace {

int trim(PeopleGroup* group, int most) {
    using enum PeopleKind;
    for (const PeopleKind kind : {dead, critical, wounded, healthy}) {
        const int excess = PeopleGetQuantity(group, all) - most;
        if (excess <= 0) break;
        PeopleSetQuantity(group, kind, std::max(PeopleGetQuantity(group, kind) - excess, 0));
    }
    return PeopleGetQuantity(group, all);
}

int setComplement(Ship* ship, int& complement, int others, PeopleGroup* group, int count) {
    if (count < 0) return PeopleGetQuantity(group, PeopleKind::all);
    const int64_t needed = int64_t{count} + others;
    if (needed > ship->peopleCapacity)
        return static_cast<int>(std::min<int64_t>(needed, INT32_MAX));
    complement = count;
    return trim(group, count);
}

}  // namespace

void shipDamageCrew(Ship* ship, float factor) {
    if (!ship->crew) return;
    float damage = static_cast<float>(ship->crewComplement) * factor;
    if (ship->shields) {
        const auto charged = std::ranges::count_if(
            shipShieldFacings(ship),
            [](const Resource* facing) { return resourceGetAvailableCharge(facing) != 0; });
        damage *= 1 - static_cast<float>(charged) / 6;
    }
    damageStatsSetTarget(ship);
    damageStatsSetKind(CasualtyKind::crew);
    PeopleTakeDamage(ship->crew.get(), damage);
}

void shipTransferCrew(Ship* ship, int count) {
    if (!ship->militia) ship->militia = PeopleCreate();
    PeopleGroup *const crew = ship->crew.get(), *const militia = ship->militia.get();
    if (count >= 0)
        PeopleMove(crew, militia, PeopleKind::healthy, count);
    else
        PeopleMove(militia, crew, PeopleKind::healthy, -std::max(count, -INT32_MAX));
}

int shipSetCrewCapacity(Ship* ship, int count) {
    return setComplement(ship, ship->crewComplement, ship->marineComplement, ship->crew.get(),
                         count);
}

int shipSetMarineCapacity(Ship* ship, int count) {
    return setComplement(ship, ship->marineComplement, ship->crewComplement,
                         ship->crew ? shipGetMarines(ship) : nullptr, count);
}

int shipGetPeopleCapacity(const Ship* ship) { return ship->peopleCapacity; }
int shipGetCrewCapacity(const Ship* ship) { return ship->crewComplement; }
int shipGetMarineCapacity(const Ship* ship) { return ship->marineComplement; }

void shipAddRandomLegendaryOfficer(Ship* ship) {
    constexpr int stations = 8;  // the library's officer is never drawn
    if (ship->Legendary.hasAll(Flags<Officer>::fromWord((1u << stations) - 1))) {
        debugPrint("Attempting to add a random legendary officer to\n");
        debugPrint("%s, but %s already has the max.\n", ship->name.c_str(), ship->name.c_str());
        return;
    }
    Officer officer;
    do {
        officer = static_cast<Officer>(1u << static_cast<int>(randFloat(stations)));
    } while (ship->Legendary.has(officer));
    ship->Legendary.set(officer);
}
