// What one ship perceives of another.
#pragma once

#include "game/names.h"

float shipDetectionLevel(const Ship* viewer, const Ship* other, bool teamShares);
