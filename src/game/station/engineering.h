// The engineering and damage control stations, as far as the ships tell them of changes.
#pragma once

#include "game/names.h"

void engineeringClearSelection();
void engineeringSetDirty();
void engineerRestoreDCValues(Ship* ship);
