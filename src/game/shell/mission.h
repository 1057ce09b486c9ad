// A mission's world: what is set up for it and torn down after it, so that the next starts clean.
//
// A script may end the mission while the tick walks the ships or the view draws them. The end then
// waits until that tick is done, and the script sleeps until it has come. A begin that is asked for
// meanwhile waits likewise, and follows the end.
#pragma once

#include "game/names.h"

bool missionBegin();  // true when a world was there already
void missionEnd();
void missionEndIfAsked();  // the outermost tick's last step

void mainLoadWorld();
void mainFreeMissionWorld();

// The camera's own ship, which all others are drawn from.
void missionCreateNullObject();
void missionForgetNullObject();

void mainEditShipDeleted(Ship* ship);
