// Shares the time between two steps of repair among a ship's systems: what one gains, the others
// lose, so that the times always add up to those of the ship's definition.
//
// It works on a list of systems, and remembers their times by place for the player's next ship.
// Damage control uses repair priorities instead, so no screen offers this at present.
#pragma once

#include "game/names.h"

#include <string_view>

// The shields, and whatever can be hit or has a part that can.
bool resourceIsRepairTracked(const Resource* resource);

void repairAllocInit(const Ship* ship);  // lists its tracked systems
void repairAllocExit();
void repairAllocStep();   // once a frame between the two; destroyed systems give their share away
void repairAllocReset();  // for the next three steps: no locks, and the times of the definition

// A fraction is 1 for the fastest repair and 0 for the slowest.
void repairAllocSliderChanged(Resource* resource, float fraction);
void repairAllocSetFraction(Resource* resource, float fraction);  // the same, without a list
void repairAllocSetLocked(const Resource* resource, bool locked);
bool repairAllocIsLocked(std::string_view name);
void repairAllocNormalize();

// The ships call these: at their start, when the player's dies, and when he gets another.
void engineeringResetRepairAllocation();
inline constexpr auto& engineeringClearSelection = engineeringResetRepairAllocation;  // old name
void engineeringHoldRepairTimes();
inline constexpr auto& engineeringSetDirty = engineeringHoldRepairTimes;  // old name
void engineerRestoreDCValues(Ship* ship);
