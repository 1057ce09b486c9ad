// Force feedback on a joystick that can push back.
#pragma once

#include "platform/directinput.h"

#include <memory>
#include <SDL_haptic.h>

std::unique_ptr<ForceDevice> sdlForceDevice(SDL_Haptic* haptic);  // closes it at its end
