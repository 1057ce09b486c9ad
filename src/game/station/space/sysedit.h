// The star-system editor, a designers' mode of the science station: a panel of fifteen commands
// that make and change the bodies at the player's location, and save them as a "*.sys" file.
//
// It draws into the named window that is current when it comes on. A command returns when its
// questions are answered. The game never opens it, `./look editor` does.
#pragma once

#include "game/names.h"

#include <string_view>

void syseditHandleKey(int key);  // "/" switches it on; then a letter runs the command it begins
void syseditButtonCallback(int key, int event);
void syseditSetSelected(WorldObject* body);  // what the commands act on; may be null
void syseditRefresh();                       // after the player has moved to another system
void syseditExit();                          // offers to save

void syseditDrawMain();
void syseditPropertyPanel(std::string_view title, WorldObject* body);
