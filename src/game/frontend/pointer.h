// The game's mouse pointers: pictures with a hot spot, still or animated.
//
// A pointer file (".mdf") has one line, "picture x y"; or the word "anim", then "frames seconds",
// then such a line for each frame. An animation is a ring: it runs to the frame that is asked for,
// and stays there. The last 32 pointers are kept.
#pragma once

#include <functional>
#include <string>
#include <string_view>

void mouseShow();
void mouseHide();

// False when it can't be read; the pointer then stays as it is.
bool mouseSetPointer(std::string_view name);  // a pointer file, or a ".mou" picture
bool mouseSetFrame(std::string_view name, int frame);
bool mouseLoadShape(std::string_view picture, int hotX, int hotY);

void mouseRefresh();  // after a change of the color tables
void mouseAnimate();  // once a frame
void mouseResetSpeed();
void mouseSetPathHook(std::function<std::string(std::string_view name)> hook);
void mouseShutdown();
