#include "game/ship/handles.h"

#include "base/notyet.h"

void interpretAddHandle(Ship*) { NOT_YET(); }

void interpretAddHandle(WorldObject*) { NOT_YET(); }

void interpretRemoveHandle(const Ship*) { NOT_YET(); }

void interpretRemoveHandle(const WorldObject*) { NOT_YET(); }

void interpretHandlesFree() { NOT_YET(); }

Ship* interpretGetShip(uint32_t) {
    NOT_YET();
    return {};
}

Ship* interpretGetEntryObject(uint32_t) {
    NOT_YET();
    return {};
}

Ship* interpretCheckHandleArg(ScriptValue) {
    NOT_YET();
    return {};
}

WorldObject* interpretFindObj(uint32_t) {
    NOT_YET();
    return {};
}

Object3D* interpretGetHandleObject3D(uint32_t) {
    NOT_YET();
    return {};
}

std::optional<Vector> interpretGetHandlePosition(uint32_t) {
    NOT_YET();
    return {};
}

Ship* interpretGetShipEvenDeleted(uint32_t) {
    NOT_YET();
    return {};
}

bool interpretHandleInRange(uint32_t) {
    NOT_YET();
    return {};
}

bool interpretIsShipAlive(uint32_t) {
    NOT_YET();
    return {};
}

bool interpretIsLiveHandle(uint32_t) {
    NOT_YET();
    return {};
}

uint32_t interpretGetShipHandle(const Ship*) {
    NOT_YET();
    return {};
}

uint32_t interpretGetLiveShipHandle(const Ship*) {
    NOT_YET();
    return {};
}

uint32_t interpretGetObjectHandle(const WorldObject*) {
    NOT_YET();
    return {};
}

void interpretSetShipEventHandler(ShipEvent, uint32_t, ProcRef) { NOT_YET(); }

ProcRef interpretGetShipEventHandler(ShipEvent, uint32_t) {
    NOT_YET();
    return {};
}
