// What is heard on the player's bridge: engines, hum, alarms, the cloak and collisions.
#pragma once

#include "game/names.h"

// The first of the shared slots.
enum class PlayerSound {
    impulse,
    warp,
    hum,
    collisionAlarm,
    generalAlert,
    cloak,
    decloak,
    majorCollision,
    minorCollision,
};
SoundSlot& shipPlayerSound(PlayerSound sound);
void shipPlayPlayerSound(PlayerSound sound, int fadeTime = 0);  // when it is loaded and silent
void shipStopPlayerSound(PlayerSound sound, int fadeTime = 0);

// Nothing for the camera ship and for those whose name begins with "UNO".
void shipLoadPlayerSounds(const Ship* ship);
void shipFreePlayerSounds(const Ship* ship);
// Around a change of the player's ship. Its sounds are loaded anew when its race is another.
void shipStopBridgeSounds();
void shipStartBridgeSounds(const Ship* ship);

void shipUpdateEngineSounds(const Ship* ship);  // once a frame, for the player's ship
