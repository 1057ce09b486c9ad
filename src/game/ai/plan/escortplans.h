// An escort flies beside its ward, attacks an enemy that comes within `startAttack` of the ward,
// and returns when that enemy is beaten or beyond `breakOff`. Each of the two plans installs the
// other.
#pragma once

#include "game/ai/core/process.h"

constexpr double escortStartAttack = 20000, escortBreakOff = 40000;

Plan DefendTargetEscortPlan(Ship* ward, double startAttack, double breakOff);
Plan DefendTargetAttackPlan(Ship* enemy, Ship* ward, double startAttack, double breakOff);
