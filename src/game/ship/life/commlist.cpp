#include "game/ship/life/commlist.h"

#include "base/notyet.h"

CommList* shipGetCommList(const Ship*) {
    NOT_YET();
    return {};
}

void addCommEntry(Ship*, Ship*) { NOT_YET(); }

void addCommEntry(Ship*, WorldObject*) { NOT_YET(); }

void shipRemoveCommEntry(Ship*, const Ship*) { NOT_YET(); }

void shipRemoveCommEntry(Ship*, const WorldObject*) { NOT_YET(); }

void shipSetCommSelection(Ship*, const CommEntry&) { NOT_YET(); }

uint32_t shipGetCommSelectionHandle(const Ship*) {
    NOT_YET();
    return {};
}
