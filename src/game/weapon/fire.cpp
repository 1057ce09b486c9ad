#include "game/weapon/fire.h"

#include "base/random.h"
#include "base/state.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/forcefeedback.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/crewreport.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/weapon/arcs.h"
#include "game/weapon/effects/amfp.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/effects/phaser.h"
#include "game/weapon/effects/shot.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/effects/tractorsounds.h"
#include "game/weapon/readiness.h"
#include "game/world/galaxy/terrain.h"

#include <algorithm>
#include <utility>

namespace {

// What a firing costs a bank that gets so many times its least power, in hundredths of its health.
struct Overload {
    float ratio, points;
};
constexpr Overload overloads[] = {{2, 40}, {1.75f, 25}, {1.5f, 12}, {1.25f, 6}};
constexpr float burnOutRatio = 1.75f;

constexpr int recoilEffect = 0;

struct Told {
    const TractorRefusal* refusal = nullptr;
    double time = 0;  // real seconds
};
MissionState<Told> lastTold;

bool mayFire(const Ship* ship) {
    return !ship->flags2.hasAny({ShipState2::caged, ShipState2::caging, ShipState2::aiTickOnly}) &&
           !ship->flags.hasAny(shipWarpStates) && !shipCloakStopsFire(ship);
}

bool isInstalled(const WeaponMount* mount) {
    return mount && mount->group && mount->system && mount->system->parent;
}

void switchFieldOff(GddsField* field) {
    field->mount->flags.set(MountFlag::fieldOff);
    if (netGameActive() && shipIsLocal(field->ship)) peers().netSendWeaponFire(field->mount);
    gddsFree(field);
}

// A key that does nothing would be a riddle. While it is held, it asks in every frame.
void tellPlayer(const Ship* ship, const TractorRefusal& refusal) {
    constexpr double lull = 5;
    if (ship != shipGetPlayer()) return;
    const double now = clockGetRealTime();
    const bool isKnown = lastTold->refusal == &refusal && now < lastTold->time + lull;
    *lastTold = {&refusal, now};
    if (!isKnown) crewReport(crewWeapons, refusal.clip, {"Weapons", refusal.words});
}

void request(WeaponMount* mount, const Vector* direction, const Vector* aimPoint, bool endsField) {
    WeaponGroup& group = *mount->group;
    Ship* ship = group.ship;
    if (group.ammunition == 0) return;
    if (group.flags.has(WeaponFlag::tractor))
        if (const TractorRefusal* refusal = tractorFindRefusal(ship))
            return tellPlayer(ship, *refusal);
    // The player and his gunner may ask for the same shot, which costs its price once.
    const bool isAwaited = mount->system->has(ResourceFlag2::engageWanted);
    if (group.maxAmmunition != unlimitedAmmunition && !isAwaited) --group.ammunition;
    if (endsField && gddsIsOn(shipGetGdds(ship))) return switchFieldOff(shipGetGdds(ship));

    mount->fireDirection = direction ? *direction : vec3dToFloats(mountWorldPose(ship, mount).axis);
    if (aimPoint) mount->aimPoint = *aimPoint;
    mount->flags.set(MountFlag::noAimPoint, !aimPoint);
    mount->flightTime = group.flightTime;
    mount->shotSpeed = group.topSpeed;
    if (!isAwaited) spaceApplyWeaponFeedback(mount->system);
    if (shipIsValid(ship)) resourceEngage(mount->system);
}

bool bankIsFull(const WeaponMount* mount) {
    if (!isInstalled(mount)) return false;
    return mount->flags.has(MountFlag::skipChargeTest) || resourceIsCharged(mount->system->parent);
}

void discharge(Resource* weapon) {
    const Ref<Resource> stillThere = weapon;
    resourceSetCharge(weapon, 0);
    weaponOverloadDamage(weapon);
    if (stillThere) resourceUse(weapon);
}

// False when the damage was the end of the ship.
bool survivesOverload(const WeaponMount* mount) {
    const Ship* ship = mount->group->ship;
    weaponOverloadDamage(mount->system);
    return shipIsValid(ship);
}

void recoil(const Ship* ship, double seconds) {
    if (FFIsActive() && ship == shipGetPlayer()) FFPlayEffectTime(recoilEffect, seconds);
}

// Peers know ships only, so a firing must not depend on any other kind of target.
bool fireInNetworkGame(Ship* ship, WeaponMount* mount) {
    std::optional<TargetRecord> setAside;
    if (ship->target && ship->target->type != TargetType::ship) std::swap(setAside, ship->target);
    if (shipIsLocal(ship) && mount->group->fire(mount, true)) peers().netSendWeaponFire(mount);
    const bool fired = mount->group->fire(mount, false);
    if (setAside && shipIsValid(ship)) ship->target = setAside;
    return fired;
}

}  // namespace

void shipFireWeapon(Ship* ship, int mountIndex, int group, const Vector* direction,
                    const Vector* aimPoint) {
    if (!mayFire(ship)) return;
    if (group < 0 || group >= weaponGroupCount) {
        debugPrint("Attempting to fire a weapon with invalid weapon category %x.", group);
        return;
    }
    auto& mounts = ship->weaponGroups[static_cast<size_t>(group)].mounts;
    if (mountIndex < 0 || mountIndex >= std::ssize(mounts)) {
        debugPrint("Weapon %x doesn't exist on %s.", mountIndex, ship->name.c_str());
        return;
    }
    WeaponMount* mount = &mounts[static_cast<size_t>(mountIndex)];
    if (isInstalled(mount)) request(mount, direction, aimPoint, true);
}

void weaponMountFire(WeaponMount* mount) {
    if (isInstalled(mount) && mayFire(mount->group->ship))
        request(mount, nullptr, nullptr, mount->group->flags.has(WeaponFlag::gdds));
}

bool weaponFireAtShipTarget(Resource* weapon, ResourceProblems problems) {
    const Ref<Resource> stillThere = weapon;
    WeaponMount* mount = weapon->mount;
    bool fired = false;
    if (!problems && isInstalled(mount))
        fired = netGameActive() ? fireInNetworkGame(weapon->ship, mount)
                                : mount->group->fire(mount, false);
    // A request that stayed would be granted by a later pass, and leave the weapon busy for good.
    if (!fired && stillThere) resourceUse(weapon);
    return fired;
}

bool weaponFireBeam(WeaponMount* mount, bool testOnly) {
    if (!bankIsFull(mount)) return false;
    if (testOnly) return true;
    resourceSetCharge(mount->system->parent, 0);
    const PhaserBeam* beam = phaserLink(phaserCreate(mount));
    recoil(mount->group->ship, beam->flags.has(BeamFlag::bolt) ? 0.2 : 2.5);
    discharge(mount->system);
    return true;
}

bool weaponFireProjectile(WeaponMount* mount, bool testOnly) {
    if (!bankIsFull(mount)) return false;
    recoil(mount->group->ship, 0.5);
    if (testOnly) return true;
    resourceSetCharge(mount->system->parent, 0);
    shotCreate(mount);
    discharge(mount->system);
    return true;
}

bool weaponFireTractor(WeaponMount* mount, bool testOnly) {
    if (!isInstalled(mount)) return false;
    if (!shipTargetShip(mount->group->ship)) {
        if (!testOnly) resourceUse(mount->system);
        return false;
    }
    if (!testOnly && survivesOverload(mount)) tractorBeamOn(mount->group->ship, mount);
    return true;
}

bool weaponFireGDDS(WeaponMount* mount, bool testOnly) {
    if (!isInstalled(mount)) return false;
    GddsField* field = shipGetGdds(mount->group->ship);
    const bool told = mount->flags.has(MountFlag::useFieldState);
    if (!told && field && !gddsIsOn(field)) return false;
    const bool switchesOff = told ? mount->flags.has(MountFlag::fieldOff) : field != nullptr;
    if (switchesOff && !field) return false;
    mount->flags.set(MountFlag::fieldOff, switchesOff);
    if (testOnly) return true;
    if (switchesOff) {
        gddsFree(field);
        resourceUse(mount->system);  // the field may have been another mount's
    } else if (survivesOverload(mount)) {
        gddsCreate(mount);
    }
    return true;
}

bool weaponFireAMFP(WeaponMount* mount, bool testOnly) {
    if (!isInstalled(mount) || shipGetAmfp(mount->group->ship)) return false;
    if (!testOnly && survivesOverload(mount)) amfpLaunch(mount);
    return true;
}

void weaponOverloadDamage(Resource* weapon) {
    Resource* bank = weapon->parent;
    const float least = resourceGetPowerLow(bank);
    if (!bank || least <= 0 || resourceGetPowerHigh(bank) <= least) return;
    const float ratio = resourceGetReceivedPower(bank) / least;
    const auto overload = std::ranges::find_if(
        overloads, [ratio](const Overload& row) { return ratio >= row.ratio; });
    if (overload == std::end(overloads)) return;

    const Ref<Resource> stillThere = weapon;
    const auto weapons = std::ranges::count_if(
        bank->children, [](const auto& child) { return !child->has(ResourceFlag::damageArea); });
    const float share = 1 / static_cast<float>(std::max<ptrdiff_t>(weapons, 1));
    const float points = randFloat(1) + overload->points;
    resourceDamage(bank, DamageKind::internal, points * share * 0.01f / bank->damageModifier);

    if (ratio < burnOutRatio || randFloat(1) >= 1e-8f || !stillThere) return;
    const float health = weapon->efficiency / weapon->damageModifier;
    resourceOnDestroyed(weapon);
    if (stillThere)
        resourceDamage(bank, DamageKind::internal,
                       health / static_cast<float>(bank->children.size()));
}

void weaponMountPlayFireSound(const WeaponMount* mount) {
    if (!sfxGetSetting(sfxWeaponSounds)) return;
    // Only a sound that is placed and follows its mount can be found again to be stopped.
    const bool loops = mount->group->flags.has(WeaponFlag::amfp);
    sfxPlayAt(mountSoundTarget(mount, loops), mount->group->sound,
              loops || mount->group->ship != shipGetPlayer());
}

void weaponPlayFireSoundAt(const WeaponMount* mount, const Vector& point) {
    if (!sfxGetSetting(sfxWeaponSounds)) return;
    sfxPlayAt(pointSoundTarget(point, false), mount->group->sound,
              mount->group->ship != shipGetPlayer());
}
