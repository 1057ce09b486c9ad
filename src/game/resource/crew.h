// The people aboard a ship, and how well they work it.
#pragma once

#include "game/names.h"
#include "game/resource/people.h"

// Scripts pass these as numbers. The boarders, all parties together, can only be counted.
enum class ShipPeople : int { crew, marines, militia, boarders };

// A ship without a crew has nobody else either.
int shipGetPeople(const Ship* ship, ShipPeople group, PeopleKind kind);
void shipSetPeople(Ship* ship, int count, ShipPeople group, PeopleKind kind);
PeopleGroup* shipGetMarines(const Ship* ship);  // null when it has none

// For crew and marines only.
float shipGetExperience(const Ship* ship, ShipPeople group);
void shipSetExperience(Ship* ship, ShipPeople group, float experience);
void shipRestorePeople(Ship* ship, ShipPeople group);  // fills it up to its complement

float shipGetCrewEfficiency(const Ship* ship);
constexpr float shipGetMaxCrewEfficiency() { return 1.5f; }
float& shipEnemyCrewFactor();  // set by the difficulty

// The better of the two ships' Comm outputs, less the jamming around them.
float shipGetCommPrecision(const Ship* a, const Ship* b);
