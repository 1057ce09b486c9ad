// The handlers that a "Resource" line of a ship's definition names: what a system does when it is
// loaded, used, damaged and repaired. Names count in any letter case.
//
// The game calls only those for loading and damage. Systems are engaged by activation.h and
// repaired by repair.h, whatever handlers they have for that.
#pragma once

#include "game/ship/systems/resource.h"

#include <string_view>

// An unknown name gives the default handler.
ActivateHandler resourceFindActivateHandler(std::string_view name);
UseHandler resourceFindUseHandler(std::string_view name);
RepairHandler resourceFindRepairHandler(std::string_view name);
// Null for an unknown name, so that the reader can tell of it before it takes damResDefault.
DamageHandler resourceFindDamageHandler(std::string_view name);

// What most use handlers do. True when the use is refused; the system then says why.
bool resourceUseCommon(Resource* resource, int targetHandle, bool dropIdleCharge);
