// What is heard because of ships: the space around the player's, the engines of others, and the
// crew's word that a weapon is ready.
#pragma once

#include "game/names.h"
#include "game/sound/sfx.h"

// Where sounds may be: at a ship, at a hardpoint, or at a point near the player's ship.
SfxTarget shipSoundTarget(Ship* ship, bool follow);
SfxTarget mountSoundTarget(const WeaponMount* mount, bool follow);
SfxTarget pointSoundTarget(const Vector& point, bool follow);

// What the player's ship flies through: bits by TerrainKind, and by BodyType and BodySubtype.
void sfxSetTerrain(unsigned effects, unsigned bodies);
void sfxResetAmbient();  // with the sound tables: all that is around the ship is new
// The weapons have hurt the crew of a ship.
void sfxListenerFollow(Ship* damaged, Ship* other);

// Once a frame.
void sfxUpdateAmbient();
void sfxUpdateListener();
void sfxWeaponVoiceUpdate();
void sfxProximitySounds();
