// The GDDS field: takes the damage meant for its ship until its strength or its time is used up.
//
// A ship has one at a time. Firing the weapon again switches it off.
#pragma once

#include "game/names.h"

#include <memory>

class GddsShells;

struct GddsField {
    Ship* ship = nullptr;  // owns it
    WeaponMount* mount = nullptr;
    double startTime = 0, endTime = 0, lastWarningTime = 0;  // seconds of the frame clock
    float strength = 0, initialStrength = 0;
    float previousFraction = 1, fraction = 1;  // of its strength, around the last hit
    float radius = 0;
    std::shared_ptr<GddsShells> shells;
};

void gddsCreate(WeaponMount* mount);
void gddsFree(GddsField* field);
GddsField* shipGetGdds(const Ship* ship);  // or null
bool gddsIsOn(const GddsField* field);     // old enough to be switched off

double gddsAbsorbDamage(Ship* ship, double damage);  // returns what passes
float gddsGetLevel(const Ship* ship);                // the field's radius, or 0

bool gddsTick(GddsField* field);  // true when its time is over
void gddsTickAll();
void gddsDrawAll();
