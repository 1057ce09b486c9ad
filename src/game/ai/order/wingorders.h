// Orders for wingmen.
#pragma once

#include "game/names.h"

void shipOrderWingmanRemainInFormation(Ship* ship);
