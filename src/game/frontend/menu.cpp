#include "game/frontend/menu.h"

#include "base/notyet.h"

bool feMainMenuActive() {
    NOT_YET();
    return {};
}

void feLoadMainButtons() { NOT_YET(); }

void feShutdown() { NOT_YET(); }

void feMainMenuSetProcs(ScriptProgram*, std::span<const int, 5>, int, int) { NOT_YET(); }

FeScreen feShownScreen() {
    NOT_YET();
    return {};
}

void feSetNextScreen(FeScreen) { NOT_YET(); }

void feMenuButtonPressed(FeScreen) { NOT_YET(); }

void feLightColumnButton(int) { NOT_YET(); }

void feGoToControls() { NOT_YET(); }

void feGoToAudio() { NOT_YET(); }

void feEndMenu(FeExit) { NOT_YET(); }

void feEndWithLoad(int) { NOT_YET(); }

void feEndWithMission(std::string_view) { NOT_YET(); }

bool feCallSaveProcedure(int) {
    NOT_YET();
    return {};
}

void feWatchMovie(std::string_view) { NOT_YET(); }
