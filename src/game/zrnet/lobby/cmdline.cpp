#include "game/zrnet/lobby/cmdline.h"

#include "base/notyet.h"

void netCmdLineConnect(std::string_view) { NOT_YET(); }

void netCmdLineServe() { NOT_YET(); }

void netCmdLineName(std::string_view) { NOT_YET(); }

bool netCmdLineStart() {
    NOT_YET();
    return {};
}

bool netPlayerNameFixed() {
    NOT_YET();
    return {};
}

void netCmdLineExit() { NOT_YET(); }
