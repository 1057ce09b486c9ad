// The scan readout: a title and a few lines on a ship or a body, as far as the viewer's sensors
// reach. Numbers about a ship jitter while the lock is weak, and the finer ones are withheld.
#pragma once

#include "game/names.h"

#include <span>
#include <string>
#include <vector>

enum class ScanColor { white, red, yellow, green, blue };

struct ScanLine {
    std::string text;
    ScanColor color = ScanColor::white;
    bool centred = false;
};

struct ScanReadout {
    std::string title;
    std::vector<ScanLine> lines = {};
};

// `system` is the one of the other's that is selected, or null. A ship may scan itself.
ScanReadout scanReadShip(const Ship& viewer, const Ship& other, const Resource* system);
ScanReadout scanReadObject(const Ship& viewer, const WorldObject& object);
// Mass, diameter and three lines of its class; nothing unless it is a sun, planet, moon or
// asteroid.
std::vector<std::string> scanBodyLines(const WorldObject& object);

// Into the readout box of the current window, unless either is missing. Index -1 selects no system.
void scanShowShip(const Ship* viewer, const Ship* other, std::span<Resource* const> systems,
                  int index);
void scanShowObject(const Ship* viewer, const WorldObject* object);
