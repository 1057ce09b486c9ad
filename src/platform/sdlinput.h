// How the window hands the system's events to the keyboard, the mouse and the joysticks.
#pragma once

#include <SDL_events.h>
#include <SDL_rect.h>

void sdlInputEvent(const SDL_Event& event);
void sdlCollectInput();  // hands over what has come since the last pump

// Where the window shows the game's picture, in the system's units of the mouse.
void sdlInputSetPicture(const SDL_FRect& place);

void sdlReleaseJoysticks();  // before their part of SDL ends
