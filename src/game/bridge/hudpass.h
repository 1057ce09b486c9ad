// Draws each control of the player's current screen: radars, damage displays, menus and messages.
#pragma once

void shipDrawHud();
