#include "game/ai/plan/crewplans.h"

#include "base/notyet.h"
#include "game/ai/core/plan.h"
