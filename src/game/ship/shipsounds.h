// What is heard because of ships: the space around the player's, the engines of others, and the
// crew's word that a weapon is ready. Each of these runs once a frame.
#pragma once

#include "game/names.h"
#include "game/sound/sfx.h"

SfxTarget shipSoundTarget(Ship* ship, bool follow);

// Two words of bits that tell what the player's ship flies through.
void sfxSetTerrain(unsigned maskA, unsigned maskB);
void sfxUpdateAmbient();
void sfxUpdateListener();
void sfxWeaponVoiceUpdate();
void sfxProximitySounds();
// The weapons have hurt the crew of a ship.
void sfxListenerFollow(Ship* damaged, Ship* other);
