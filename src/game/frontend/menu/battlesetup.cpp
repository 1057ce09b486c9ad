#include "game/frontend/menu/battlesetup.h"

#include "base/notyet.h"

void quickBattleOpen() { NOT_YET(); }

bool quickBattleStep(int) {
    NOT_YET();
    return {};
}

void quickBattleClose() { NOT_YET(); }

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
    return {};
}

void missionCreateOpen() { NOT_YET(); }

bool missionCreateStep(int) {
    NOT_YET();
    return {};
}

void missionCreateClose() { NOT_YET(); }

int feTeamHandleFirst() {
    NOT_YET();
    return {};
}

int feTeamHandleSecond() {
    NOT_YET();
    return {};
}
