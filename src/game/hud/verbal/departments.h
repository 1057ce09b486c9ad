// The menus of the stations that take no orders yet.
#pragma once

#include "game/hud/verbal/menu.h"

VerbalMenu verbalBuildHelmMenu(Ship& ship);
VerbalMenu verbalBuildCommMenu(Ship& ship);
VerbalMenu verbalBuildSecurityMenu(Ship& ship);
VerbalMenu verbalBuildMedicalMenu(Ship& ship);
VerbalMenu verbalBuildStationMenu(Ship& ship);
