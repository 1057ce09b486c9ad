// The AMFP emitter: sprays rays into its mount's cone for as many seconds as its bank held charge.
//
// A ship has one at a time.
#pragma once

#include "game/names.h"

struct AmfpEmitter {
    Ship* ship = nullptr;  // owns it
    WeaponMount* mount = nullptr;
    double startTime = 0, endTime = 0;  // seconds of the frame clock
};

void amfpLaunch(WeaponMount* mount);
AmfpEmitter* shipGetAmfp(const Ship* ship);  // or null
bool amfpIsExpired(const AmfpEmitter* emitter);
void amfpFree(AmfpEmitter* emitter);

void amfpUpdate();
void amfpPurgeExpired();
void amfpDrawAll();
void amfpFreeFrames();
