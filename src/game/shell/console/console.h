// The AI console of the debug menu: a typed line orders or questions a ship's AI.
//
// The line is offered to the rows of console.cpp in turn, until one takes it. What a command has to
// say goes to the debug output. Nothing is kept between lines.
#pragma once

#include "game/names.h"

#include <string_view>

constexpr int aiConsoleLineLength = 47;  // what its text box accepts

// False when no command took the line. Some commands answer as their order does.
bool AICommandConsole(Ship* ship, std::string_view line);
bool aiConsoleCommand(std::string_view line);  // for the player's ship
