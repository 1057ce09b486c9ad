// Ship classes, the creation of ships, and the end of all of them.
#pragma once

#include "game/ship/lifecycle.h"

#include <string_view>

void shipsInitClasses();  // once at start-up
void shipsFreeClasses();

// A new ship of a class, at a place. An empty class makes a ship without a model.
Ship* loadShipSystems(std::string_view className, int applyPowerMacro, float x, float y, float z);
void damageParamsFree();
