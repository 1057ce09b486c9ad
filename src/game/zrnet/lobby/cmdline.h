// A network game that is started from the command line. It never returns to the menus.
#pragma once

#include <string_view>

void netCmdLineConnect(std::string_view hostAddress);
void netCmdLineServe();
void netCmdLineName(std::string_view playerName);

bool netCmdLineStart();
bool netPlayerNameFixed();
void netCmdLineExit();
