// Fire, hits and deaths between machines.
//
// A hit is found by the shooter's machine and sent to the owner of the ship that takes it. He
// applies it, and shows all others what came of it. Points travel relative to the ship, since each
// machine has it in a slightly different place.
#pragma once

#include "game/names.h"

class Incoming;
struct AreaHit;
struct Blast;
struct EffectStart;
struct ShieldHit;

// To the owner of another machine's ship. Their points are relative already.
void netSendDamageAreaHit(Ship* ship, int fileArea, int surfaceArea, const AreaHit& hit);
void netSendShieldDamage(Resource* facing, const ShieldHit& hit);
void netSendShieldStrength(Resource* facing, double drained);
void netSendBlastDamage(Ship* ship, const Blast& blast);

// Of own ships, to all.
void netSendWeaponFire(WeaponMount* mount);
void netSendShieldHit(Ship* ship, int polygon, int sound, float amount);
void netSendShieldDown(Resource* facing);                         // it is empty, and stays so
inline constexpr auto& netSendShieldRestore = netSendShieldDown;  // old name
void netSendEffect(Ship* ship, const EffectStart& effect);
void netSendShipDeath(Ship* ship, bool final);
void netSendResourceDestroyed(Resource* system, bool explode);
void netSendResourceRepaired(Resource* system);

void netOnDamageAreaHit(Incoming& in);
void netOnShieldDamage(Incoming& in);
void netOnShieldStrength(Incoming& in);
void netOnBlastDamage(Incoming& in);
void netOnWeaponFire(Incoming& in);
void netOnShieldHit(Incoming& in);
void netOnEffect(Incoming& in);
void netOnShipDeath(Incoming& in);
void netOnSystemDestroyed(Incoming& in);
void netOnSystemRepaired(Incoming& in);
void netOnDamageStats(Incoming& in);  // this game never sends one
