#include "game/screen/history.h"

#include "base/notyet.h"

void historyStart() { NOT_YET(); }

void historyClear() { NOT_YET(); }

int historyAddText(std::string_view) {
    NOT_YET();
    return 0;
}

void historyEnable(int) { NOT_YET(); }

void historySetLimits(int, int, float) { NOT_YET(); }

void historyScreen() { NOT_YET(); }
