// Puffs: wisps of gas that stand in for the dust inside a gas cloud or an atmosphere.
#pragma once

#include "game/names.h"
#include "math/vector.h"

#include <memory>
#include <string_view>

struct PuffSet;

std::shared_ptr<PuffSet> puffsLoadSet(std::string_view name);  // null when it has no pictures
void puffsSelectSet(const std::shared_ptr<PuffSet>& set);      // null: the general one
void puffsInit();
void puffsFree();
void puffsNearPoint(const Vector& point, int group);  // draws five

// They switch the puffs on and off.
void atmosphereDebugOn();
void atmosphereDebugOff();
