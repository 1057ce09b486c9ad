// A network game that is started from the command line. The program ends after its debriefing.
#pragma once

#include <string_view>

void netCmdLineConnect(std::string_view hostAddress);
void netCmdLineServe();
void netCmdLineName(std::string_view playerName);  // the first one counts

bool netCmdLineStart();
bool netCmdLineIsHost();
void netCmdLineGameIsOver();  // nothing but the debriefing is left
bool netCmdLineIsOver();
bool netPlayerNameFixed();

void netCmdLineExit();  // asks the program to end, and returns
// Whether it is time to give up connecting: a minute after the first call.
bool netConnectRetryWindow();
