#include "game/ship/flight/target.h"

#include "base/notyet.h"

TargetRecord* shipGetTargetRecord(Ship*) {
    NOT_YET();
    return {};
}

const TargetRecord* shipGetTargetRecord(const Ship*) {
    NOT_YET();
    return {};
}

Ship* shipTargetShip(const Ship*) {
    NOT_YET();
    return {};
}

WorldObject* shipTargetWorldObject(const Ship*) {
    NOT_YET();
    return {};
}

void shipSetTargetObject(Ship*, Ship*) { NOT_YET(); }

void shipSetTargetObject(Ship*, WorldObject*) { NOT_YET(); }

void shipClearTarget(Ship*) { NOT_YET(); }

void shipDismissTarget(Ship*) { NOT_YET(); }

bool shipCanTarget(Ship*, Ship*) {
    NOT_YET();
    return {};
}

bool shipTargetModeAllows(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}

void shipLockTarget(Ship*) { NOT_YET(); }

void shipUnlockTarget(Ship*) { NOT_YET(); }

const Subtarget* shipGetSubtarget(const Ship*) {
    NOT_YET();
    return {};
}

Resource* shipGetSubtargetResource(const Ship*) {
    NOT_YET();
    return {};
}

void shipSetSubtarget(Ship*, Resource*) { NOT_YET(); }

void shipSetSubtargetPoint(Ship*, int) { NOT_YET(); }

void shipClearSubtarget(Ship*) { NOT_YET(); }

void shipNextSubtarget(Ship*) { NOT_YET(); }

Resource* shipGetShieldFacing(const Ship*, const Ship*) {
    NOT_YET();
    return {};
}
