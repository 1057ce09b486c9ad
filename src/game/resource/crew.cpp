#include "game/resource/crew.h"

#include "base/notyet.h"

int shipGetPeople(const Ship*, ShipPeople, PeopleKind) {
    NOT_YET();
    return {};
}

void shipSetPeople(Ship*, int, ShipPeople, PeopleKind) { NOT_YET(); }

PeopleGroup* shipGetMarines(const Ship*) {
    NOT_YET();
    return {};
}

float shipGetExperience(const Ship*, ShipPeople) {
    NOT_YET();
    return {};
}

void shipSetExperience(Ship*, ShipPeople, float) { NOT_YET(); }

void shipRestorePeople(Ship*, ShipPeople) { NOT_YET(); }

float shipGetCrewEfficiency(const Ship*) {
    NOT_YET();
    return {};
}

float& shipEnemyCrewFactor() {
    NOT_YET();
    static float nothing{};
    return nothing;
}

float shipGetCommPrecision(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}
