// The AI's work of each frame beside that of single ships, and its settings from files.
#pragma once

#include "game/names.h"

struct Vector;

void UpdateSquadronAIs();
void statBatUpdateAll();

