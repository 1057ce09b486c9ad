// The menus of the stations, but for weapons and targets.
#pragma once

#include "game/hud/verbal/menu.h"

VerbalMenu verbalBuildHelmMenu(Ship& ship);
VerbalMenu verbalBuildCommMenu(Ship& ship);
VerbalMenu verbalBuildSecurityMenu(Ship& ship);
VerbalMenu verbalBuildMedicalMenu(Ship& ship);
VerbalMenu verbalBuildScienceMenu(Ship& ship);
VerbalMenu verbalBuildStationMenu(Ship& ship);
VerbalMenu verbalBuildTractorPowerMenu(Ship& ship);
