// Reads a picture of the game's screen.
#pragma once

#include "tests/support/pixels.h"
#include "tools/stage/reading.h"
