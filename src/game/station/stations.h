// The screens of the nine stations. Only stationSwitch calls them, and each returns when its
// StationScreen (frame/screen.h) says so. See docs/stations.md.
#pragma once

#include "game/names.h"

void stationWeapons(Ship* ship);
void stationEngineering(Ship* ship);
void stationDamageControl(Ship* ship);
void stationMedical(Ship* ship);
void stationComm(Ship* ship);
void stationSecurity(Ship* ship);
void stationLibrary(Ship* ship);
void stationScience(Ship* ship);
void stationHelm(Ship* ship);
