#include "game/ship/life/objectives.h"

#include "base/notyet.h"

bool shipObjectiveAdd(Ship*, std::string_view, std::string_view, int) {
    NOT_YET();
    return {};
}

bool shipObjectiveDelete(Ship*, std::string_view) {
    NOT_YET();
    return {};
}

bool shipObjectiveSetState(Ship*, std::string_view, int) {
    NOT_YET();
    return {};
}

bool shipObjectiveSetLevel(Ship*, std::string_view, int) {
    NOT_YET();
    return {};
}

bool shipObjectiveSetVisible(Ship*, std::string_view, int) {
    NOT_YET();
    return {};
}

bool shipObjectivesClear(Ship*) {
    NOT_YET();
    return {};
}
