#include "game/frontend/menu.h"

#include "base/notyet.h"

void feLoadMainButtons() { NOT_YET(); }

bool feMainMenuActive() {
    NOT_YET();
    return false;
}

void feShutdown() { NOT_YET(); }

void feMainMenuSetProcs(ScriptProgram*, std::span<const int, 5>, int, int) { NOT_YET(); }

std::string quickBattleGetShip(int, int) {
    NOT_YET();
    return {};
}

std::string quickBattleGetSystem() {
    NOT_YET();
    return {};
}

float quickBattleGetCoord(int) {
    NOT_YET();
    return 0;
}

int feTeamHandleFirst() {
    NOT_YET();
    return 0;
}

int feTeamHandleSecond() {
    NOT_YET();
    return 0;
}
