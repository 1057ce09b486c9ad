#include "game/ship/navobjectives.h"

#include "base/notyet.h"

bool navAddObjective(Ship*, std::string_view, std::string_view, std::string_view, NavObjectiveKind,
                     const Vector&) {
    NOT_YET();
    return {};
}

bool navSetObjectiveValue(Ship*, std::string_view, int) {
    NOT_YET();
    return {};
}

void navFreeObjectives(Ship*) { NOT_YET(); }

std::vector<std::string> navListSystemObjectives(const Ship*) {
    NOT_YET();
    return {};
}

std::vector<std::string> navListInSystemObjectives(const Ship*) {
    NOT_YET();
    return {};
}

const NavObjective* navGetSystemObjective(const Ship*, int) {
    NOT_YET();
    return {};
}

const NavObjective* navGetInSystemObjective(const Ship*, int) {
    NOT_YET();
    return {};
}
