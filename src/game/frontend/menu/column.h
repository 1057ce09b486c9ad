// The menu's column of buttons. The first one of a program's run unfolds before it can be pressed.
#pragma once

#include "game/frontend/menu.h"

// Scripts know these numbers.
enum class FeLayout : int {
    title,
    mission,
    afterMission,
    options,
    afterMissionWithReplay,
    networkGame,
};
constexpr int feLayoutCount = 6;

void feColumnOpen(FeLayout layout);
void feColumnClose();
FeLayout feColumnLayout();
void fePushButtons(FeLayout layout);
void fePopButtons();

void feColumnLight(FeScreen screen, bool lit);
FeScreen feColumnEscapeTarget(FeScreen shown);  // none: Esc does nothing there

bool feColumnUnfold();           // a step of it; false once it is over
void feColumnFinishUnfolding();  // at once; the side panel and the title song start with it
