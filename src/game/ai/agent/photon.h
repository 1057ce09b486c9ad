// The motion of all shots, and the small agents that steer seeking torpedoes.
//
// A torpedo keeps to one point of its target. It flies straight on while the ship that launched
// it can't detect that target.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

// The shot stays unguided when the mount can't aim at the target.
void AttachPhotonAI(Shot* shot, Ship* target, const WeaponMount* mount);
bool UpdatePhotonAI(Shot* shot);             // one frame's flight; false for no shot
Ship* shotGuidanceTarget(const Shot* shot);  // null for an unguided one
void DeletePhotonAI(Shot* shot);
void DeletePhotonAIsOfShip(const Ship* target);
void DeleteAllPhotonAIs();

void PhotonSteer(Shot* shot, const DVector& direction);
void PhotonFlyStraight(Shot* shot);
double PhotonTimeToCover(double distance, double speed, double maxSpeed, double acceleration);
