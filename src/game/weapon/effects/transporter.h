// The transporter's check, once it is switched on, that its beam reaches the target; when it
// doesn't, the crew and the mission's script hear why.
#pragma once

#include "game/names.h"
#include "game/ship/systems/resource.h"

void transporterInstallResourceOps(Ship* ship);
bool transporterResourceActivate(Resource* transporter, ResourceProblems problems);
