// The definition files of bridge screens: a keyword, a blank and a value on each line.
// docs/bridges.md tells the lines.
#pragma once

#include "game/names.h"

#include <string_view>

// A file that can't be opened makes no screen. A wrong line is told, and left out.
void shipParseScreen(Ship* ship, std::string_view screen, std::string_view fileName);
void shipParseScreenText(Ship* ship, std::string_view screen, std::string_view text,
                         std::string_view fileName);
