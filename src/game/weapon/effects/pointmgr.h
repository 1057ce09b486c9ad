// Glow points: sparks, exhaust and dust, and the emitters on models that give them off.
//
// They are no 3D objects. After the scene is drawn, their glow is added into the back buffer
// wherever the depth buffer lets them be seen.
#pragma once

#include "base/flags.h"
#include "game/names.h"
#include "game/weapon/effects/plasma.h"
#include "math/location.h"
#include "math/vector.h"

#include <cstddef>
#include <cstdint>

enum class GlowFlag : uint32_t {
    visible = 0x2,  // in the last frame drawn
    removed = 0x4,
    large = 0x40000000,
    drifting = 0x80000000,  // slows down and jitters
};

struct NewGlowPoint {
    // With one of these, the position is in that object's frame: one level deep, or with all of
    // its parents.
    Object3D* attachedObject = nullptr;
    Object3D* attachedChain = nullptr;
    Vector position = {}, velocity = {};
    PlasmaFrames frames = {};
    float intensity = 1, intensityRate = 0;  // 0 to 1, and its change in a second
    int lifetime = 0;                        // ms
    Flags<GlowFlag> flags = {};
    Location location = {};
};
void pointmgrAddPoint(const NewGlowPoint& point);

struct NewPlasmaEmitter {
    Ship* ship = nullptr;
    Object3D* frameObject = nullptr;  // the ship's own object, or none
    Object3D* modelObject = nullptr;  // holds the polygon
    Vector localPosition = {}, direction = {};
    int polygon = 0;
    float rate = 0;    // points a second
    float spread = 0;  // radians
    float intensity = 1, intensityRate = 0;
    int lifetime = 0;
    Vector color = {};
    bool large = false;
};
void pointmgrAddEmitter(const NewPlasmaEmitter& emitter);
void pointmgrShowEmitters(const Object3D* object, bool shown);

// Before an object is freed: its points, and those of all below it, fly on; its emitters end.
void pointmgrDetachObject(Object3D* object);

void pointmgrInit();
void pointmgrUpdate();
void pointmgrDrawAll();
void pointmgrFreeAll();
size_t pointmgrCount();

// The option "ParticleMode". While it is off no new points are made.
bool pointmgrGetParticleMode();
void pointmgrSetParticleMode(bool on);
