#include "game/weapon/rayhit.h"

#include "base/notyet.h"

RayResult weaponBeamHitShip(Ship*, Object3D*, const WeaponRay&) {
    NOT_YET();
    return {};
}
