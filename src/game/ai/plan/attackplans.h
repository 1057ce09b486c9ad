// Plans with which a ship attacks, holds or boards another, or guards a terrain.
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

Plan TractorPlan(Ship* other);
Plan TractorAndPummelPlan(Ship* other);
Plan TractorAndGoToPointPlan(Ship* other, DVector point);
Plan TractorFightPlan(Ship* other);
Plan WebShipPlan(Ship* other);

Plan BoardShipThenLoiterPlan(Ship* target, Ship* second, int kind);
Plan CaptureShipPlan(Ship* target, Ship* leader);
Plan RetrieveBoardingPartyPlan(Ship* other);
Plan TransportToShipPlan(Ship* other);
