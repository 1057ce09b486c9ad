// What the stations sound like: one ambience at a time, buttons, and the click of a power switch.
// They take a SoundId and a slot of SoundSlot.
#pragma once

#include "game/sound/sfxtable.h"

// Fades the playing ambience over to this one, unless its slot plays already.
void stationPlaySound(int id, int slot);
void stationStopAmbient();

void stationLoadPowerSounds();
void stationFreePowerSounds();
void stationPlayPowerClick(bool on);  // from its beginning

void stationPlayEffect(int id, int slot);  // once
void stationGiveButtonSounds(int buttonId);
