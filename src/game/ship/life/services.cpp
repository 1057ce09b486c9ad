#include "game/ship/life/services.h"

#include "base/notyet.h"

void shipRepairResourceByName(Ship*, std::string_view, float) { NOT_YET(); }

void resourceRepairToPercent(Resource*, unsigned) { NOT_YET(); }

void shipRechargeAll(Ship*) { NOT_YET(); }

void shipsSetShieldSuppressor(WorldObject*) { NOT_YET(); }

WorldObject* shipsGetShieldSuppressor() {
    NOT_YET();
    return {};
}

void shipSetWeaponGroupFlag(Ship*, int, bool) { NOT_YET(); }

Vector weaponPointToWorld(const WeaponMount*) {
    NOT_YET();
    return {};
}

Vector weaponDirectionToWorld(const WeaponMount*) {
    NOT_YET();
    return {};
}

float resourceGetParentOutput(const Resource*) {
    NOT_YET();
    return {};
}

double shipGetGeneratorPower(const Ship*) {
    NOT_YET();
    return {};
}

double shipGetGeneratorMaxPower(const Ship*) {
    NOT_YET();
    return {};
}

float shipGetHullClass(const Ship*) {
    NOT_YET();
    return {};
}

float shipGetMass(const Ship*) {
    NOT_YET();
    return {};
}

int shipGetRaceLetter(const Ship*) {
    NOT_YET();
    return {};
}

int shipGetTeam(const Ship*) {
    NOT_YET();
    return {};
}

void shipSetTeam(Ship*, int) { NOT_YET(); }

int shipGetTeamByIndex(std::string_view) {
    NOT_YET();
    return {};
}

bool shipIsFriendlyToPlayer(const Ship*) {
    NOT_YET();
    return {};
}

int shipGetAlertState(const Ship*) {
    NOT_YET();
    return {};
}

const std::string& shipGetClassName(const Ship*) {
    NOT_YET();
    static std::string nothing{};
    return nothing;
}

void shipSetHudNameColor(Ship*, int) { NOT_YET(); }

void shipSetHudNameColor2(Ship*, int) { NOT_YET(); }

void shipSetCargoText(Ship*, std::string_view) { NOT_YET(); }

std::string_view shipGetCargoText(const Ship*) {
    NOT_YET();
    return {};
}

bool shipHasCelestialFlag(const Ship*) {
    NOT_YET();
    return {};
}

void shipsWriteTextureReport() { NOT_YET(); }
