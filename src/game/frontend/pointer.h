// The game's mouse pointers.
#pragma once

#include <functional>
#include <string>
#include <string_view>

void mouseShow();
void mouseHide();
// A picture as the pointer, which points with its hot spot.
bool mouseLoadShape(std::string_view picture, int hotX, int hotY);

void mouseSetFrame(std::string_view pointerFile, int frame);
void mouseRefresh();
void mouseAnimate();  // one step of the animated pointer
void mouseResetSpeed();
void mouseSetPathHook(std::function<std::string(std::string_view name)> hook);
void mouseShutdown();
