// Whom the verbal order "Hail Fleet Commander" hails. The order is greyed while there is nobody.
#pragma once

#include "game/names.h"

#include <string>
#include <string_view>

// The text takes the order's place in the menu. Null: there is no commander any more.
void verbalSetFleetCommander(Ship* commander, std::string_view text);
Ship* verbalGetFleetCommander();
std::string verbalFleetCommanderText();
