// A carrier's fighters leave their bays and come back.
#pragma once

#include "game/names.h"

void launchFighter(Ship* carrier, int index, int order, Ship* target);
void retrieveFighter(Ship* carrier, int index);
