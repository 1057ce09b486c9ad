// Weapon mounts in space: to which firing arc a mount belongs, where it is and where it points.
//
// A mount belongs to the arc of the bank under which its system hangs. Arcs are 0 fore, 1 aft,
// 2 port, 3 starboard.
#pragma once

#include "game/names.h"
#include "game/weapon/shootflags.h"
#include "math/dvector.h"

struct WeaponGroup;

// The arc in which the other ship lies; fore when it is gone.
int shipGetQuadrant(const Ship* ship, const Ship* other);
ShootFlags directionToArcFlag(const Vector& inShipFrame);

bool weaponMountCoversQuadrant(const WeaponMount* mount, int arc);
bool weaponMountMatchesShootFlags(const WeaponMount* mount, ShootFlags flags);
bool shipMountInArcs(const Ship* ship, int mountIndex, ShootFlags flags);
bool shipPhaserMountInArcs(const Ship* ship, int mountIndex, ShootFlags arcs);
bool shipSpecialMountInArcs(const Ship* ship, int mountIndex, ShootFlags arcs);

enum class MountKind { beam, projectile, other };
MountKind weaponMountKind(const WeaponMount* mount);
int weaponGroupIndex(const WeaponGroup* group);  // 0 to 4

// The first mount in these arcs that is ready and has the ship's target in its cone, or null.
WeaponMount* shipPickPhaserMount(Ship* ship, ShootFlags arcs);
WeaponMount* shipPickPhotonMount(Ship* ship, ShootFlags flags);
WeaponMount* shipPickSpecialMount(Ship* ship, ShootFlags arcs);
WeaponMount* shipPickAimMount(Ship* ship, ShootFlags flags);

// From the frame of a part of the ship's model, or from the ship's own when the object is null.
DVector objectToWorldD(const DVector& point, const Object3D* object, const Ship* ship);
DVector objectDirectionToWorldD(const DVector& direction, const Object3D* object, const Ship* ship);
struct MountPose {
    DVector position, axis;
};
MountPose mountWorldPose(const Ship* ship, const WeaponMount* mount);
inline constexpr auto& worldToObjectD = objectToWorldD;                    // old name
inline constexpr auto& worldDirectionToObjectD = objectDirectionToWorldD;  // old name
inline constexpr auto& mountTargetToLocal = mountWorldPose;                // old name

// Between the world and the ship's own frame.
DVector shipFrameToWorld(const Ship* ship, const DVector& point);
DVector shipFrameFromWorld(const Ship* ship, const DVector& point);

// How a ship moves, from its places in the last frames. "Local" is its own frame.
struct ShipMotionState {
    DVector worldVelocity, localVelocity, localAcceleration, angularVelocity;
};
ShipMotionState shipGetMotionState(const Ship* ship);
