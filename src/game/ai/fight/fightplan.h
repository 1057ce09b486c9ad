// The plan with which a ship fights another: a choice among all its manoeuvres, made anew each time
// that one has ended.
//
// A monitor runs beside the manoeuvre. It has the choice made at once when something urgent comes
// up, and replaces the whole plan when the fight is over or has to be with another ship.
#pragma once

#include "game/ai/core/process.h"

#include <string_view>

Plan FightPlan(Ship* target, std::string_view preferredSystem = {});
