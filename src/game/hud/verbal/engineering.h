// The orders under "Engineer" (1), and the switches and power menus that other stations share.
#pragma once

#include "game/hud/verbal/menu.h"

VerbalMenu verbalBuildEngineeringMenu(Ship& ship);

// A system, and what its officer answers.
struct VerbalSystem {
    const char* name;
    VerbalClip activated, deactivated;    // by its switch
    VerbalClip off, on, raised, lowered;  // by its power menu
};
VerbalMenuItem verbalSwitchItem(const Ship& ship, const VerbalSystem& system, const char* activate,
                                const char* deactivate);
VerbalMenuItem verbalPowerItem(const char* text, const VerbalSystem& system);

// For a system without power: the advice, which names an order that gives it some, if one can.
const char* verbalPowerAdvice(bool couldRun, const char* advice);
