// Volumes, from 0 to soundFullVolume, as the sound card takes them: hundredths of a decibel, 0 at
// most.
#pragma once

int soundVolumeToAttenuation(int volume);
int sfxVolumeToAttenuation(int volume);  // the same by a table
int sfxAttenuationToVolume(int attenuation);
void sfxBuildAttenuationTable();
