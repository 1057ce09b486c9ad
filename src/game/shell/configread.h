// What the keys of "qel.cfg" (folders, version, language) and "options.cfg" (the player's choices)
// mean. Each value takes effect at once.
#pragma once

#include <string_view>

void configRead(std::string_view fileName);  // a missing file changes nothing
