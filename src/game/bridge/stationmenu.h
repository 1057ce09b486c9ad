// Puts a ship's bridge on the screen: its picture, the 3D view, and the hot spots that lead to the
// stations and to other views.
#pragma once

#include "game/names.h"

#include <cstdint>

struct Screen;

void stationMenuLoad(Screen* screen);  // null takes the view away
// With a palette of 768 bytes, that is set once the picture is there.
void stationMenuDraw(Ship* ship, const uint8_t* palette);
// Its bridge is up and has hot spots, which nobody could reach without the pointer.
bool stationMenuWantsPointer(const Ship* ship);

// What the simulation tells the Bridge.
void stationMenuBind(Ship* ship, const uint8_t* palette);
void stationMenuPlayerChanged(Ship* previous, Ship* present);
