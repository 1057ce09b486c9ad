// Draws each control of the player's current screen: radars, damage displays, menus and messages.
#pragma once

void shipDrawHud();
// Whoever waits for a new ship in a network game sees only what scripts show.
bool shipHudIsDisplayOnly();
