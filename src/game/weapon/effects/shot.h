// Shots: torpedoes and whatever else flies to its target, as a sprite or a model with a light.
//
// The AI's UpdatePhotonAI moves each shot, guided or not. A new shot waits until the end of the
// next update before it flies, is drawn and can hit.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "game/names.h"
#include "game/weapon/effects/flightlist.h"
#include "game/weapon/effects/weaponlights.h"
#include "math/location.h"
#include "math/vector.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>

class RPhotonAI;

enum class ShotFlag : uint32_t {
    dissipating = 0x2,
    submunitions = 0x8,
    bleedThrough = 0x10,
    model = 0x20,
    radiation = 0x40,
    shieldWeapon = 0x80,
};

constexpr float shotBlastSize = 15;  // of the fire where one ends

struct Shot : InFlight<Shot> {
    Shot();
    ~Shot();

    Ref<Ship> owner, passedShieldOf;
    Ref<Ship> target;                    // the owner's, when it was fired
    const WeaponMount* mount = nullptr;  // only while there is an owner
    bool remote = false;                 // fired on another machine
    Location location;

    Vector position, velocity, angularVelocity, direction;
    float speed = 0, maxSpeed = 0, acceleration = 0, maxTurnRate = 0, turnAcceleration = 0;
    RPhotonAI* guidance = nullptr;  // set and cleared by the agent

    // The last step of its motion.
    Vector segmentStart, segmentDirection;
    float segmentLength = 0;

    uint32_t lifetime = 0, age = 0;  // ms
    Flags<ShotFlag> flags;
    float damage = 0, initialDamage = 0, damageFactor = 1;
    int submunitionCount = 0;

    std::unique_ptr<SpriteInstance> sprite;
    Object3D* model = nullptr;  // owned
    WeaponLight light;
    int lightCycle = 0;
    uint8_t colourIndex = 0;
};

void shotInit();
void shotFreeAll();

// Loads a look for shots. 1: it is a set of sprites, 2: a model, 0: there is neither.
int shotGraphicRegister(std::string_view name);

Shot* shotCreate(WeaponMount* mount);  // null when the group's look is not registered
void shotFree(Shot* shot);
void shotShipDeleted(Ship* ship);

// Those that fly. The visitor may free shots.
Shot* shotNext(const Shot* shot);
void shotForEach(const std::function<void(Shot&)>& visit);

void shotUpdateAll();
bool shotUpdate(Shot* shot);  // ages it; false when that was its end
void shotDrawAll();
