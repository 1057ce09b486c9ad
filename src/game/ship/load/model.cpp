#include "game/ship/load/model.h"

#include "base/notyet.h"

bool shipLoadAnimations(Ship*, std::string_view) {
    NOT_YET();
    return {};
}

std::string shipResolveSequenceFile(const Ship*, std::string_view, std::string_view) {
    NOT_YET();
    return {};
}

void shipCreateModelObject(Ship*) { NOT_YET(); }

int shipFindSequence(const Ship*, std::string_view) {
    NOT_YET();
    return {};
}

void shipSetAnimation(Ship*, std::string_view) { NOT_YET(); }

float shipGetModelRadius(const Ship*) {
    NOT_YET();
    return {};
}

void shipSetScale(Ship*, float) { NOT_YET(); }

void shipApplyScale(Ship*) { NOT_YET(); }

void resourceScaleDamageAreas(Resource*) { NOT_YET(); }
