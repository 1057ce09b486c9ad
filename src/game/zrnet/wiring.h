// Where the session's events and the messages that it passes up go in the game.
#pragma once

#include "game/zrnet/link/listener.h"

SessionListener& netGameListener();
