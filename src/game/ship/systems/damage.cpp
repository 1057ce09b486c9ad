#include "game/ship/systems/damage.h"

#include "base/notyet.h"

void resourceDamage(Resource* resource, DamageKind kind, float amount) {
    if (resource && resource->damageHandler) resource->damageHandler(resource, kind, amount);
}

void damResDefault(Resource*, DamageKind, float) { NOT_YET(); }

void damResHull(Resource*, DamageKind, float) { NOT_YET(); }

void damResShields(Resource*, DamageKind, float) { NOT_YET(); }

bool resourceTakeDamage(Resource*, float) {
    NOT_YET();
    return {};
}

void resourceReceiveParentDamage(Resource*, float) { NOT_YET(); }

void shieldTakeHit(Resource*, const ShieldHit&) { NOT_YET(); }

void shieldApplyDamage(Resource*, const ShieldHit&) { NOT_YET(); }

void shieldAdjustStrength(Resource*, double) { NOT_YET(); }

void shieldSetStrength(Resource*, double) { NOT_YET(); }

bool resourceOnDamaged(Resource*) {
    NOT_YET();
    return {};
}

bool resourceOnDestroyed(Resource*) {
    NOT_YET();
    return {};
}

bool resourceSetWorking(Resource*) {
    NOT_YET();
    return {};
}

void resourceOnRepaired(Resource*) { NOT_YET(); }
