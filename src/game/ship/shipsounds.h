// What is heard because of ships: the space around the player's, the engines of others, and the
// crew's word that a weapon is ready. Each of these runs once a frame.
#pragma once

#include "game/names.h"
#include "game/sound/sfx.h"

bool crewVoiceAllowed();  // the player is aboard a ship with a crew
// Queues a line of the player's crew, if that is allowed. The role is a CrewRole.
void crewReport(int role, std::string_view fileName);

// Where sounds may be: at a ship, at a hardpoint, or at a point near the player's ship.
SfxTarget shipSoundTarget(Ship* ship, bool follow);
SfxTarget mountSoundTarget(const WeaponMount* mount, bool follow);
SfxTarget pointSoundTarget(const Vector& point, bool follow);

// What the player's ship flies through: bits by TerrainKind, and by BodyType and BodySubtype.
void sfxSetTerrain(unsigned effects, unsigned bodies);
void sfxUpdateAmbient();
void sfxResetAmbient();  // with the sound tables: all that is around the ship is new
void sfxUpdateListener();
void sfxWeaponVoiceUpdate();
void sfxProximitySounds();
// The weapons have hurt the crew of a ship.
void sfxListenerFollow(Ship* damaged, Ship* other);
