// The small instruments of the own ship's panel: speed, transporter, tractor beam, and a marker for
// each weapon whose colour tells its charge and whether it bears on the target.
#pragma once

#include "game/names.h"

#include <cstddef>

constexpr size_t hudShownGroups[] = {0, 1, 2, 4};  // of the weapon groups

void hudDrawSpeedGauge(const Ship& ship);  // near the lower left corner of the screen

// Colour rows; 0 while the system is off.
int hudTransporterRow(Ship& ship);
int hudTractorRow(Ship& ship);

void hudDrawForeMounts(const Ship& ship, int x, int y);
// For the gunnery chair. A bank is fore, aft, port or starboard.
void hudDrawWeaponBank(const Ship& ship, int x, int y, size_t bank);
int hudBankWidth(const Ship& ship, size_t bank);
