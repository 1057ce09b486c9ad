// How the window hands the system's events to the keyboard, the mouse and the joysticks.
#pragma once

#include <SDL_events.h>

void sdlInputEvent(const SDL_Event& event);
void sdlCollectInput();  // hands over what has come since the last pump

// Pixels of the window for one of the picture: the pointer is as fast in the game as outside.
void sdlInputSetScale(double scale);

void sdlReleaseJoysticks();  // before their part of SDL ends
