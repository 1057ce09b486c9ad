// The orders under "Medical" (5): the sick bay's readiness, and the casualty report.
#pragma once

#include "game/hud/verbal/menu.h"

VerbalMenu verbalBuildMedicalMenu(Ship& ship);
