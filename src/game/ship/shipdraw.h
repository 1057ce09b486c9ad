// Finds what the pointer is on, for the designers' tools.
#pragma once

#include "game/names.h"
