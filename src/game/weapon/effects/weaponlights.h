// The lights of beams and shots.
//
// The scene has room for few lights, and the newest come first. So that a salvo doesn't put out the
// sun, only the weapon lights nearest to the camera shine.
#pragma once

#include "game/names.h"
#include "math/location.h"
#include "math/vector.h"

constexpr int weaponLightsAtOnce = 10;

class WeaponLight {
public:
    WeaponLight() = default;
    WeaponLight(const WeaponLight&) = delete;
    WeaponLight& operator=(const WeaponLight&) = delete;
    ~WeaponLight() { free(); }

    void create(float intensity, const Vector& position, const Vector& color, float range,
                const Location& location);
    void free();
    void moveTo(const Vector& position);
    Light* light() const { return light_; }

private:
    Light* light_ = nullptr;
};

void weaponLightsUpdate();  // chooses those that shine, after shots and beams have moved

// The player's keys. They dim the lights of shots, not those of beams.
void phaserWeaponLightsOn();
void phaserWeaponLightsOff();
double WeaponLightFactor();
