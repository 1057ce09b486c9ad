// Explosions and fires: animated sprites, some with a light, that sit on a part of a model or free
// in space until their last frame.
#pragma once

#include "game/names.h"
#include "game/ship/show/explosions.h"
#include "game/sound/soundids.h"
#include "math/location.h"
#include "math/vector.h"

struct EffectStart {
    Object3D* owner = nullptr;   // the ship's object
    Object3D* anchor = nullptr;  // the part that it sits on; null: it stays where it began
    int part = -1;               // the anchor's number in the model, for the peers
    Vector position;             // in the world
    Location location;
    float size = 1;
    bool light = false;
    ExplosionClass kind = ExplosionClass::none;  // when it has no graphic of its own
    int sound = -1;
    const ExplosionGraphic* graphic = nullptr;
};

// The peers hear of those on this machine's ships. Both tell whether a sound has begun.
bool effectAttachToObject(const EffectStart& start);
bool doExplosion(const Vector& position, const Location& location, int sound);

void effectsUpdate();  // once a frame
void effectsDraw();
// What burns on an object that goes stays where it was.
void effectsDetachObject(Object3D* object);
void effectsFreeAll();
size_t effectsCount();
