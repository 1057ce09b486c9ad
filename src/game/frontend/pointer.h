// The game's mouse pointers.
#pragma once

#include <string_view>

void mouseShow();
void mouseHide();
// A picture as the pointer, which points with its hot spot.
bool mouseLoadShape(std::string_view picture, int hotX, int hotY);
