// Plans of a gunner, who leaves the helm alone.
#pragma once

#include "game/ai/core/process.h"
#include "game/weapon/shootflags.h"

Plan AIGunnerPlan(ShootFlags flags);
Plan ShootAtWhatUserTargetedPlan(ShootFlags flags);
Plan BlindlyShootPlan(ShootFlags flags);
Plan JustShootPlan();
Plan ShootPhaser1xPlan(Ship* target, ShootFlags flags);
Plan ShootPhoton1xPlan(Ship* target, ShootFlags flags);
