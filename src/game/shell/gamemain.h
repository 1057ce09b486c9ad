// The game's main function: start-up in its fixed order, the loop that lives on the input poll,
// and the way back down.
#pragma once

#include <string>

void gameMain(int argc, const char* const* argv);

const std::string& mainGetProgramDir();
int debugFileOutput(std::string_view text);  // appends to the file of the switch -df
