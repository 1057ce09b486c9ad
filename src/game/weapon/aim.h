// Aiming: where to point a weapon so that it meets a moving ship, and firing it there.
//
// The target's motion is predicted from what the shooter perceives of it, not from the truth.
// Points and directions are the world's unless said otherwise.
#pragma once

#include "game/names.h"
#include "game/weapon/shootflags.h"
#include "math/dvector.h"

#include <optional>

struct RTargetInfo;

// Each tells whether a weapon was ordered to fire.
bool shipShootPhasersAt(Ship* ship, Ship* target, const DVector& inTargetFrame,
                        bool checkLineOfFire, ShootFlags flags);
bool shipShootPhotonsAt(Ship* ship, Ship* target, const DVector& inTargetFrame,
                        bool checkLineOfFire, ShootFlags flags);
bool shipShootSpecialAt(Ship* ship, Ship* target, const DVector& inTargetFrame,
                        bool checkLineOfFire, ShootFlags flags);
bool shipShootPhasersAtSubsystem(Ship* ship, Ship* target, const RTargetInfo& at, ShootFlags flags);
bool shipShootPhotonsAtSubsystem(Ship* ship, Ship* target, const RTargetInfo& at, ShootFlags flags);
bool shipShootSpecialAtSubsystem(Ship* ship, Ship* target, const RTargetInfo& at, ShootFlags flags);
bool shipTryFire(Ship* ship, WeaponMount* mount, Ship* target, const DVector& point,
                 bool checkLineOfFire, bool refuseBeyondHorizon);

// The nearest mount that is ready and has the point in its cone, or null.
WeaponMount* shipFindFiringMount(Ship* ship, ShootFlags flags, const DVector& point);

// The direction in which a shot from a moving origin passes the target within one step.
std::optional<DVector> computeInterceptDirection(const DVector& target, const DVector& origin,
                                                 const DVector& originBefore, double flown,
                                                 double flownBefore);
void shipAddAimError(Ship* ship, const WeaponMount* mount, Ship* target, DVector& direction);

// Whether a's update comes before b's in a frame.
bool shipUpdatedBefore(const Ship* a, const Ship* b);

// Of the first group that is named; nothing when none is.
std::optional<double> GetWeaponRange(const Ship* ship, ShootFlags flags);

// Where one group's fire would meet the ship's target.
struct AimSolution {
    bool found = false;  // a mount can serve; without a target the point is the gunner's aim
    Vector point;
    double distance = 0;
    int step = 0;
    int mountIndex = -1;
};
AimSolution WhereToAim(Ship* ship, ShootFlags flags);
bool shipWhereToAim(Ship* ship, ShootFlags flags, Vector& point);
