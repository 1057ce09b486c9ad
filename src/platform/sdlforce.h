// Force feedback on a joystick that can push back.
#pragma once

#include "platform/directinput.h"

#include <SDL_haptic.h>

#include <memory>

std::unique_ptr<ForceDevice> sdlForceDevice(SDL_Haptic* haptic);  // closes it at its end
