// A class's power and damage macros, from rules that hold for all classes.
//
// The rules begin with the macro's title. A system that the class lacks is left out, and "Primary",
// "Secondary", "Heavy" and "Special" stand for the banks of those weapon groups.
#pragma once

#include "tools/art/definition.h"

namespace make {

// Rules are "system:power:priority", and may name another priority for all banks but the forward
// one. "Shields" stands for each facing. With the priority "6/1", what the system needs to work at
// all comes first. A power such as "20?" is given only to a system that the definition starts
// switched on. The shields get less than their rule says where the generators have no more.
std::string powerMacro(const Definition&, std::string_view rules);

// Rules are "system:weight". The weights are scaled to add up to 1.
std::string damageMacro(const Definition&, std::string_view rules);

}  // namespace make
