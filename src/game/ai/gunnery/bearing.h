// Which weapons bear on what, and the point of a ship at which to aim. Points are the world's.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

struct AttackInfo;
struct RTargetInfo;

// Whether the point lies in the mount's cone, for the last one widened by an angle.
bool mountCanAimAt(const Ship* ship, const DVector& point, const WeaponMount* mount);
bool mountCanAimAtFloat(const Ship* ship, const Vector& point, const WeaponMount* mount);
bool mountPointInArc(const Ship* ship, const DVector& point, const WeaponMount* mount,
                     double* offAxis = nullptr);
bool mountCanHitPointWithin(const Ship* ship, const DVector& point, const WeaponMount* mount,
                            double allowance);

bool shipCanAimAtShip(const Ship* ship, const Ship* other, double allowance);
bool shipCanAimAtPoint(const Ship* ship, const DVector& point, double allowance);
// Whether the first ship lies within arc and reach of a weapon of the other.
bool shipFiringArcTest(const Ship* ship, const Ship* other, double margin);
bool shipHasSideArcWeapon(const Ship* ship);

int mountShotLifetime(const WeaponMount* mount);                // of a shot or beam, in ms
inline constexpr auto& mountTargetInReach = mountShotLifetime;  // old name

const RTargetInfo* attackInfoBestPoint(const Ship* ship, const AttackInfo* info);  // or null
const AttackInfo* shipAttackInfoOn(const Ship* ship, const Ship* target);          // or null
// The system that the gunner was told to aim at, by the player or an order, or null.
const Resource* shipSystemAimedAt(const Ship* ship, const Ship* target);
DVector shipAttackPointOn(const Ship* ship, const Ship* target);

struct RelativeBearing {
    double x = 0, y = 0;  // to starboard and ahead
    double angle = 0;     // off its nose
};
RelativeBearing shipBearingTo(const Ship* ship, const Ship* other);
bool shipFacingShieldIsFirst(const Ship* ship, const Ship* other);

void vec3MulMat3f(DVector& v, const Matrix& m);  // the vector stands on the left
