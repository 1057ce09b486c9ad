#include "game/resource/people.h"

#include "base/notyet.h"

std::unique_ptr<PeopleGroup> PeopleCreate() {
    NOT_YET();
    return {};
}

void PeopleSetQuantity(PeopleGroup*, PeopleKind, int) { NOT_YET(); }

int PeopleGetQuantity(const PeopleGroup*, PeopleKind) {
    NOT_YET();
    return {};
}

void PeopleAddQuantity(PeopleGroup*, PeopleKind, int) { NOT_YET(); }

void PeopleSetRate(PeopleGroup*, PeopleRate, float) { NOT_YET(); }

float PeopleGetRate(const PeopleGroup*, PeopleRate) {
    NOT_YET();
    return {};
}

float PeopleGetStrength(const PeopleGroup*) {
    NOT_YET();
    return {};
}

int PeopleTransfer(PeopleGroup*, PeopleKind, PeopleKind, int) {
    NOT_YET();
    return {};
}

int PeopleMove(PeopleGroup*, PeopleGroup*, PeopleKind, int) {
    NOT_YET();
    return {};
}

bool PeopleTakeDamage(PeopleGroup*, float) {
    NOT_YET();
    return {};
}
