// The lobby's screens, for its table and for each other. An enter function finds the container
// empty, with the screen's pictures in it. A refresh does nothing unless its screen is up.
#pragma once

#include "game/screen/controls/container.h"
#include "game/zrnet/lobby/lobby.h"

// --- welcome.cpp

void lobbyNameEnter();
void lobbyNameConfirm();
void lobbyNewGameEnter();
void lobbyNewGameConfirm();
void lobbyRestoreGameName();

// --- join.cpp

void lobbyGameListEnter();
void lobbyRefreshGameList();
void lobbyJoinSelected();
void lobbyAddressEnter();
void lobbyAddressConfirm();
void lobbyPasswordEnter();
void lobbyPasswordConfirm();
void lobbyPasswordBack();
void lobbyConnectingEnter();
void lobbyConnectingStep(int code);
void lobbyConnectingLeave();
void lobbyConnectingBack();
void lobbyResetJoin();

// --- gameroom.cpp

void lobbyRoomEnter();
void lobbyRoomStep(int code);
void lobbyRoomBack();
void lobbyRefreshRoom();

// --- setup.cpp

void lobbyOpenSettings(bool newGame);  // cancelling those of a new game gives it up
void lobbyCampaignEnter();
void lobbyQuickMatchEnter();
void lobbySettingsBack();

// --- shipscreen.cpp

void lobbyConfigureShip(int slot);
void lobbyShipEnter();
void lobbyShipLeave();
void lobbyShipScreenRefresh();  // a slot has changed
