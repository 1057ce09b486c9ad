// What the sensors tell of the target, as weapons, security and science show it.
#pragma once

#include "game/station/frame/screen.h"

// Clears the area and fills it. The caller adds his own labels, and refreshes.
void stationDrawTarget(const StationScreen& screen, const stationLayout::TargetReadout& place,
                       const Ship* target);

// Its parts. The first draws the target's picture, and returns the lines that go with it.
std::vector<std::string> stationDescribeTarget(const StationScreen& screen, const Ship& target,
                                               stationLayout::Spot picture,
                                               bool withTeamSize = false);
void stationPrintScanRange(const StationScreen& screen, stationLayout::Box box);

// The station's own ship inside the facings of its shields that are up. The two that are seen from
// the side have a place of their own.
void stationDrawOwnShip(const StationScreen& screen, stationLayout::Spot at,
                        stationLayout::Spot sideView);
// Fore, aft, port, starboard, dorsal, ventral: its charge from 0 to 1, or 0 unless it is online.
float stationFacingCharge(const Ship& ship, int facing);

std::string stationFact(const char* label, std::string_view value);  // "Range: 900k", translated
std::string stationFact(const char* label, int count);
