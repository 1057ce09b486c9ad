// The captain's log: the ship flies past the camera while an entry is read.
#pragma once

#include "game/names.h"

#include <string>

struct CaptainsLog {
    Ship* ship = nullptr;
    std::string name, text, voice;
    int seconds = 0;            // at least 20 are allowed
    Ship* reference = nullptr;  // the ship flies up to this one, and stops a gap before it
    float gap = 0;
};

// Returns when the player has the ship again; at once while another entry is being read.
void captainsLogRun(const CaptainsLog& log);
