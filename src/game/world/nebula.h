// Nebulae of spheres, from "nebula.gc2", with what they do to the ships inside them.
//
// No star system loads one: theirs are the gas clouds of gascloud.h.
#pragma once

#include "game/names.h"

#include <string_view>

struct Nebula;

void nebulaLoadDefinitions();
Nebula* nebulaParseFile(std::string_view text);  // adds it to all nebulae; null when it is faulty

void nebulaUpdateAll(float seconds);
void nebulaAffectShipAll(Ship* ship, float seconds);
void nebulaDrawAll();
