#include "game/resource/crew.h"

#include "base/log.h"
#include "base/state.h"
#include "game/core/teams.h"
#include "game/resource/marines.h"
#include "game/ship/jamming.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"

#include <algorithm>

namespace {

struct Difficulty {
    float enemyCrewFactor = 1;
};
ProgramState<Difficulty> difficulty;

// Crew and marines have a complement and an experience of their own.
PeopleGroup* staffOf(const Ship* ship, ShipPeople group) {
    if (!ship) return nullptr;
    if (group == ShipPeople::crew) return ship->crew.get();
    return group == ShipPeople::marines ? shipGetMarines(ship) : nullptr;
}

PeopleGroup* groupOf(const Ship* ship, ShipPeople group, const char* caller) {
    if (group < ShipPeople::crew || group > ShipPeople::militia)
        logLine("Invalid group specified in %s.", caller);
    return group == ShipPeople::militia ? ship->militia.get() : staffOf(ship, group);
}

}  // namespace

int shipGetPeople(const Ship* ship, ShipPeople group, PeopleKind kind) {
    if (!ship || !ship->crew) return 0;
    if (group != ShipPeople::boarders)
        return PeopleGetQuantity(groupOf(ship, group, "shipGetPeople"), kind);
    int sum = 0;
    for (const auto& party : ship->boardingParties) sum += PeopleGetQuantity(&party->people, kind);
    return sum;
}

void shipSetPeople(Ship* ship, int count, ShipPeople group, PeopleKind kind) {
    if (ship && ship->crew) PeopleSetQuantity(groupOf(ship, group, "shipSetPeople"), kind, count);
}

PeopleGroup* shipGetMarines(const Ship* ship) {
    BoardingParty* const party = shipGetMarinesParty(ship);
    return party ? &party->people : nullptr;
}

float shipGetExperience(const Ship* ship, ShipPeople group) {
    return PeopleGetRate(staffOf(ship, group), PeopleRate::experience);
}

void shipSetExperience(Ship* ship, ShipPeople group, float experience) {
    PeopleSetRate(staffOf(ship, group), PeopleRate::experience, experience);
}

void shipRestorePeople(Ship* ship, ShipPeople group) {
    PeopleGroup* const people = staffOf(ship, group);
    if (!people) return;
    const int complement =
        group == ShipPeople::crew ? ship->crewComplement : ship->marineComplement;
    const int living = PeopleGetLiving(people);
    if (living >= complement) return;
    const float pooled =
        static_cast<float>(living) * people->experience + static_cast<float>(complement - living);
    people->count = {};
    PeopleSetQuantity(people, PeopleKind::healthy, complement);
    PeopleSetRate(people, PeopleRate::experience, pooled / static_cast<float>(complement));
}

float shipGetCrewEfficiency(const Ship* ship) {
    if (!ship) return 0;
    const Ship* player = shipGetPlayer();
    const bool foreign = player && teamGetRelationship(player->team, ship->team) != teamFriend;
    const float factor = foreign ? difficulty->enemyCrewFactor : 1;
    const PeopleGroup* crew = ship->crew.get();
    if (!crew || ship->crewComplement <= 0) return factor;
    const int atWork = std::min(PeopleGetQuantity(crew, PeopleKind::healthy), ship->crewComplement);
    return factor * crew->experience * crew->staffing * static_cast<float>(atWork) /
           static_cast<float>(ship->crewComplement);
}

float& shipEnemyCrewFactor() { return difficulty->enemyCrewFactor; }

float shipGetCommPrecision(const Ship* a, const Ship* b) {
    const auto output = [](const Ship* ship) {
        return resourceGetOutput(ship ? ship->comm : nullptr);
    };
    float precision = std::max(output(a), output(b));
    if (a && b && a->team != b->team) precision -= teamGetHostileJamming(b);
    return precision - teamGetHostileJamming(a);
}
