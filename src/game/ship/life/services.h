// Small things that the game asks of a ship and its systems.
#pragma once

#include "game/names.h"
#include "math/vector.h"

#include <string>
#include <string_view>

void shipRepairResourceByName(Ship* ship, std::string_view name, float amount);
void resourceRepairToPercent(Resource* resource, unsigned percent);  // lowers it too
void shipRechargeAll(Ship* ship);

// While a star system has such a body, no ship has shields. Null lifts it.
void shipsSetShieldSuppressor(WorldObject* object);
WorldObject* shipsGetShieldSuppressor();

void shipSetWeaponGroupFlag(Ship* ship, int group, bool boreSight);
Vector weaponPointToWorld(const WeaponMount* mount);
Vector weaponDirectionToWorld(const WeaponMount* mount);
float resourceGetParentOutput(const Resource* weapon);  // its bank's, in the present terrain
double shipGetGeneratorPower(const Ship* ship);
double shipGetGeneratorMaxPower(const Ship* ship);

float shipGetHullClass(const Ship* ship);
float shipGetMass(const Ship* ship);
int shipGetRaceLetter(const Ship* ship);  // 'v' when it has none
int shipGetTeam(const Ship* ship);
void shipSetTeam(Ship* ship, int team);
int shipGetTeamByIndex(std::string_view index);  // -1 without such a ship
bool shipIsFriendlyToPlayer(const Ship* ship);
int shipGetAlertState(const Ship* ship);
const std::string& shipGetClassName(const Ship* ship);
void shipSetHudNameColor(Ship* ship, int color);
void shipSetHudNameColor2(Ship* ship, int color);
void shipSetCargoText(Ship* ship, std::string_view text);
std::string_view shipGetCargoText(const Ship* ship);
bool shipHasCelestialFlag(const Ship* ship);

void shipsWriteTextureReport();  // "ships\ships.tex": the bytes of each class's textures
