// How systems, shields and the hull take damage.
//
// A shot first meets a shield facing; what that lets through hits the model, and there a damage
// area with its systems. Each system passes a tenth on to the hull, and shares the rest with its
// parent and children. Any of these calls may run scripts, and may start the ship's explosion.
#pragma once

#include "game/ship/systems/resource.h"
#include "math/vector.h"

// The way in for all damage: calls the system's damage handler. Nothing for a null system.
void resourceDamage(Resource* resource, DamageKind kind, float amount);

void damResDefault(Resource* resource, DamageKind kind, float amount);
void damResHull(Resource* resource, DamageKind kind, float amount);
void damResShields(Resource* facing, DamageKind kind, float amount);

// This one node loses efficiency, and for the hull the crew is hurt. True when none is left.
bool resourceTakeDamage(Resource* resource, float amount);
void resourceReceiveParentDamage(Resource* resource, float amount);

struct ShieldHit {
    DamageKind kind = DamageKind::ordinary;
    float amount = 0;
    DamageKind hullKind = DamageKind::ordinary;  // of what gets through
    Vector point = {}, direction = {};           // of the shot, in the world
    int polygon = -1;                            // of the shield's mesh
    Ship* attacker = nullptr;
    bool bleedsThrough = false;   // a fiftieth passes even a working shield
    bool straightToHull = false;  // what passes hits the Hull system, not the model
    bool silent = false;
};

// The first of each pair hands a remote ship's damage to its owner; the second applies it here.
void shieldTakeHit(Resource* facing, const ShieldHit& hit);
void shieldApplyDamage(Resource* facing, const ShieldHit& hit);
// Both lower the facing's charge. One that is drained below 0 stays down for 30 seconds.
void shieldAdjustStrength(Resource* facing, double amount);
void shieldSetStrength(Resource* facing, double amount);

// A system stops working, is destroyed, works again, is rebuilt. True when nothing had to change.
bool resourceOnDamaged(Resource* resource);
bool resourceOnDestroyed(Resource* resource);
bool resourceSetWorking(Resource* resource);
void resourceOnRepaired(Resource* resource);

// Damages one system of the ship by chance: what is left of a shot after a drained shield.
void shipDamageRandomSystem(Ship* ship, float amount);
