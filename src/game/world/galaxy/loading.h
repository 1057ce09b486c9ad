// Entering and leaving star systems.
//
// A system comes to life when the first ship enters it, and stays so until the mission ends: its
// suns, planets and moons become ships on their orbits, with belts, clouds and backdrops, and
// perhaps an encounter. Coordinates count per system, and the ships of all stand in one list.
#pragma once

#include "game/world/galaxy/starsystem.h"

// Makes it the current location. The old one's leave script runs first, the enter script last.
void spaceLoadSystem(const Location& location);
bool spaceSetPositionByName(std::string_view system);
void spaceResetLocation();  // a mission's world begins at location 0
void spaceClearLocation();

// Null for a class that doesn't exist, of which the ship loader would make a ship without a model.
Ship* systemLoadShip(std::string_view className, const Vector& position);
void spaceLoadExtrasAt(const Location& location);
// Moves the location by so many systems, and brings the system there to life.
void spaceLoadSystemRelative(const Location::Triple& offset, Location& location);
void systemLoadExtras(int index);
void bodyPlaceLights(const SystemBody& body);  // they shine only in its system
void spaceUnloadSystem();                      // all of them, when a mission ends
void spaceForgetShip(Ship* ship);              // when it is deleted, before its 3D object is freed

void spaceSetSystemEnterScript(std::string_view system, ProcRef script);
void spaceSetSystemLeaveScript(std::string_view system, ProcRef script);
void spaceSetDefaultEnterScript(ProcRef script);  // for systems without one, and empty space
void spaceSetDefaultLeaveScript(ProcRef script);
void systemSetEncountersAllowed(const Ship* ship, bool allowed);  // where the ship is

int spaceGetSunPlanetCount();  // of the first sun among the world objects
inline int spaceGetFirstSunInfo() { return spaceGetSunPlanetCount(); }
// No system has a main light: its suns carry lights of their own.
inline const Object3D* spaceGetSunObject() { return nullptr; }
