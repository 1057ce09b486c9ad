// The suns, planets and moons of the star-system editor: world objects with a BodyRecord each.
//
// Classes and orbits are drawn from the game's generator. What can't be made whole isn't made.
#pragma once

#include "game/names.h"
#include "game/world/objectfile.h"

// A sun at the origin; a planet or a belt of the home star; a moon of the parent. Asks for the
// slot.
WorldObject* editAddObject(ObjectType kind, WorldObject* parent = nullptr);
WorldObject* makeChild(WorldObject* parent, ObjectType kind, float maxRadius, int slot);
void bodyAddChild(WorldObject* parent, WorldObject* child);

void cleanupPlanetLinks(WorldObject* body);  // deletes it with all that circles it
void bodyObjectDeleted(WorldObject* body);   // the delete hook of these bodies

WorldObject* syseditFindHomestar();  // the oldest sun, or null
WorldObject* syseditHomestar();      // makes one when there is none

// From now on the body is saved under the object definition that draws this class.
void syseditTextureNames(WorldObject* body, int classCode);
void syseditPrintPlanetCodes();
void syseditPrintTextureNames(int classCode);
