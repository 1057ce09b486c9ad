#include "game/ship/life/staffing.h"

#include "base/notyet.h"

void shipDamageCrew(Ship*, float) { NOT_YET(); }

void shipTransferCrew(Ship*, int) { NOT_YET(); }

int shipSetCrewCapacity(Ship*, int) {
    NOT_YET();
    return {};
}

int shipSetMarineCapacity(Ship*, int) {
    NOT_YET();
    return {};
}

int shipGetPeopleCapacity(const Ship*) {
    NOT_YET();
    return {};
}

int shipGetCrewCapacity(const Ship*) {
    NOT_YET();
    return {};
}

int shipGetMarineCapacity(const Ship*) {
    NOT_YET();
    return {};
}

void shipAddRandomLegendaryOfficer(Ship*) { NOT_YET(); }
