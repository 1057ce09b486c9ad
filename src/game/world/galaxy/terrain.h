// What belts, gas clouds and atmospheres do to the ships inside them.
//
// An effect grows from its base at the body's edge to its maximum deep inside.
#pragma once

#include "game/world/galaxy/starsystem.h"

double bodyInsideFraction(const Ship* ship, const SystemBody& body);  // 0 outside, at most 1
// As of the ship's last update.
bool shipIsInside(const Ship* ship, BodyType type);
bool shipIsInside(const Ship* ship, BodySubtype subtype);

void systemApplyEnvironment();            // once a tick, before the ships: jamming and lights
void spaceUpdateShipTerrain(Ship* ship);  // once a tick: the effects that act by themselves
inline void systemFreeEnvironment() {}

// The sum of all effects of this kind, and of this name unless it is empty.
double spaceGetTerrainEffect(const Ship* ship, std::string_view name, TerrainKind kind);
void spaceApplyWeaponFeedback(Resource* weapon);
// False when the system fails now. It is damaged by that only if asked for.
bool spaceCheckSystemFailure(Resource* resource, bool damage);

float spaceGetShipRadius(const Ship* ship);  // of a body: with its atmosphere
