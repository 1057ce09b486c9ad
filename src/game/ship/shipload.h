// Making a ship of a class: its definition, then its model, shield, damage areas, sounds and
// macros.
#pragma once

#include "game/ship/lifecycle.h"

#include <string_view>

// A new ship at a place, by the base name of its class's file. Null when its model can't be loaded.
// A name that is no class gives an "External Camera": a ship without model or systems.
Ship* loadShipSystems(std::string_view className, bool applyUserPowerMacro, float x, float y,
                      float z);
bool shipClassIsLoading(std::string_view className);  // carriers load ships inside their own load

// A ship to look at: only the class's model, without its definition. Null when there is none.
Ship* shipCreateFromModel(std::string_view modelName, float x, float y, float z);
