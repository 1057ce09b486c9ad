// Plans with which a ship attacks another, or guards a terrain.
#pragma once

#include <string_view>

#include "game/ai/core/process.h"
#include "game/weapon/shootflags.h"

struct SystemBody;

Plan FightPlan(Ship* target, std::string_view preferredSystem = {});
Plan CloakFlyToShipDecloakUnloadWeaponsPlan(Ship* target);
Plan DumbAttackPlan(Ship* target);
Plan FaceAndFollowEnemyPlan(Ship* target);
Plan FaceAndShootPlan(ShootFlags flags, Ship* target);
Plan FollowAndShootPlan(Ship* target);
Plan JustStickToTargetShipPlan(Ship* target);
Plan SearchForCloakedShipPlan(Ship* target, ShootFlags flags);
Plan BlowUpNearEnemyPlan(Ship* target);
Plan RamAttackPlan(Ship* target);
Plan GDDSRamAttackPlan(Ship* target);
Plan SpinAndShootPlan(Ship* target, double rate);
Plan SpinInPlaceAndShootPlan(double rate);
Plan SpinAndShootAndBlowUpPlan(Ship* target, double rate, double distance);

Plan DefendAsteroidBeltLoiterPlan(const SystemBody* belt, double startAttack, double breakOff,
                                  DVector point);
Plan DefendAtmosphereLoiterPlan(const SystemBody* shell, double startAttack, double breakOff,
                                DVector point);
