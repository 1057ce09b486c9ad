#include "game/world/galaxy/wingmen.h"

#include "base/notyet.h"

void shipAttachToLeader(Ship*, Ship*) { NOT_YET(); }

AttachNode* shipInsertAttached(Ship*, Ship*, int) {
    NOT_YET();
    return {};
}

void shipDetachFromLeader(Ship*, bool) { NOT_YET(); }

void shipLayoutAttached(Ship*) { NOT_YET(); }

Ship* shipGetLeader(const Ship*) {
    NOT_YET();
    return {};
}

int shipGetAttachSlot(const Ship*) {
    NOT_YET();
    return {};
}

Ship* shipFindAttachedBySlot(const Ship*, int) {
    NOT_YET();
    return {};
}
