// A ship's model: one scene for each level of detail, each with all of its animation sequences.
//
// Ships of one class and one scale share their geometry.
#pragma once

#include "game/names.h"

#include <string>
#include <string_view>

// False when the ship has no sequences, or a file is missing.
[[nodiscard]] bool shipLoadAnimations(Ship* ship, std::string_view model);
// The scene file that a sequence's file text stands for; it may name another sequence.
std::string shipResolveSequenceFile(const Ship* ship, std::string_view prefix,
                                    std::string_view text);
// Gives a ship with scenes its own 3D object, as large as its model and with its lights.
void shipCreateModelObject(Ship* ship);

int shipFindSequence(const Ship* ship, std::string_view name);  // -1: none
void shipSetAnimation(Ship* ship, std::string_view name);       // an unknown name changes nothing

float shipGetModelRadius(const Ship* ship);
void shipSetScale(Ship* ship, float scale);
void shipApplyScale(Ship* ship);  // brings model and shield to the ship's Scale
// Computes centre, normal and cone of the paint records of a system and of all below it.
void resourceScaleDamageAreas(Resource* resource);
