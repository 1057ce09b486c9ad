// Stored settings of a ship class: eight power macros and four sets of repair orders.
//
// Each is a text file whose first line is its title. The player's own copy lies in "macros", the
// class's default in its folder. A macro that has no file does nothing.
#pragma once

#include "game/names.h"

#include <span>
#include <string>
#include <string_view>

constexpr int powerMacroCount = 8, damageMacroCount = 4;

// Lines of "system:kind:power:priority". A fifth field gives what the system needs to work at all a
// priority of its own.
void loadPowerMacro(Ship* ship, int number, bool tryPlayer, bool tryDefault);
void applyPowerMacro(Ship* ship, int number);                  // tries both
std::string loadPowerMacroName(const Ship* ship, int number);  // empty without a file

// Lines of "system:repair priority:lock". False when there was nothing to read.
bool loadDamageMacro(Ship* ship, int number);
std::string loadDamageMacroName(const Ship* ship, int number);

// These write the player's copy. False: it could not be written, and the old one is still there.
[[nodiscard]] bool saveDamageMacro(const Ship* ship, int number, std::string_view title);
[[nodiscard]] bool writePowerMacro(const Ship* ship, int number, std::string_view title,
                                   std::string_view lines);
// A title for each macro. Those that have a file keep their lines, and become the player's copies.
[[nodiscard]] bool damageMacroTitlesSave(const Ship* ship, std::span<const std::string> titles);
[[nodiscard]] bool powerMacroRewriteTitles(const Ship* ship, std::span<const std::string> titles);

// Applying, for a text that is at hand. Faulty lines are told under the file's name, and skipped.
void applyPowerMacroText(Ship* ship, std::string_view text, std::string_view fileName);
void applyDamageMacroText(Ship* ship, std::string_view text, std::string_view fileName);
