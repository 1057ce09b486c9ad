// Plans with which a ship attacks another, or guards a terrain.
#pragma once

#include <string_view>

#include "game/ai/core/process.h"
#include "game/weapon/shootflags.h"

struct SystemBody;

Plan DumbAttackPlan(Ship* target);
Plan FaceAndShootPlan(ShootFlags flags, Ship* target);
Plan FollowAndShootPlan(Ship* target);
Plan JustStickToTargetShipPlan(Ship* target);
Plan BlowUpNearEnemyPlan(Ship* target);
Plan RamAttackPlan(Ship* target);
Plan SpinAndShootPlan(Ship* target, double rate);
Plan SpinInPlaceAndShootPlan(double rate);
Plan SpinAndShootAndBlowUpPlan(Ship* target, double rate, double distance);
Plan FaceAndShootPlan2(Ship* target, ShootFlags flags);
Plan LastStandPlan(Ship* target);
