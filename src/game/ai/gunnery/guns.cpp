#include "game/ai/gunnery/guns.h"

#include "game/ai/agent/shipprocess.h"
#include "game/ai/gunnery/firecontrol.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/motion/emergency.h"
#include "game/ai/motion/forces.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/effects/amfp.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/fire.h"
#include "game/weapon/readiness.h"

namespace {

constexpr double rammingGap = 2000, rammingSeconds = 3;

ShootFlags flagsIn(const IntCell& cell) { return ShootFlags::fromWord(uint32_t(cell.get())); }

// A plan's target may be the ship that it only keeps company.
Ship* unlessFriend(const RShipAI& agent, Ship* other) {
    return agent.IsFriend(other) && !agent.IsEnemy(other) ? nullptr : other;
}

bool hasReadyDevice(const Ship* ship, Flags<WeaponFlag> kinds) {
    return ship->weaponGroups[specialGroup].flags.hasAny(kinds) &&
           shipSpecialReadyTime(ship, shootAllArcs) == 0;
}

Ship* victimOfDevice(const ShipStep& step, const ShipCell& target) {
    Ship* other = unlessFriend(step.agent, target.get());
    const bool mayShoot = shipAICanShootAt(step.agent, other) &&
                          !shipAIWouldHitMarines(step.agent, specialGroup, other);
    return mayShoot ? other : nullptr;
}

// A shot that the tractor beam can't carry would only cost the weapon its charge.
bool beamWouldHold(Ship* ship, Ship* other) {
    return !ship->tractoredShip && resourceIsOnline(ship->tractorBeam) &&
           resourceIsCharged(ship->tractorBeam) && !other->flags.hasAny(shipCloakStates) &&
           !other->flags2.hasAny({ShipState2::caged, ShipState2::caging}) &&
           shipTractorRangeFactor(other, ship) >= 1 &&
           shipTractorCheck(other, ship) == TractorCheckResult::possible;
}

// The player looks at friends, planets and wrecks through the same brackets.
Ship* chosenTarget(const ShipStep& step) {
    Ship* target = shipTargetShip(step.ship);
    if (shipIsGoneOrHulked(target) || target->flags2.has(ShipState2::celestialBody)) return nullptr;
    return unlessFriend(step.agent, target);
}

}  // namespace

ProcessPtr RShootAtEnemies(ShipCell target, IntCell shootFlags) {
    return shipProcess("RShootAtEnemies", {target, shootFlags}, {}, [=](const ShipStep& step) {
        const bool exclusive = step.agent.mode.has(AgentMode::exclusiveTarget);
        shipAIFireWeapons(step.agent, unlessFriend(step.agent, target.get()), flagsIn(shootFlags),
                          exclusive ? OtherEnemies::spared : OtherEnemies::firedAt);
        return Status::running;
    });
}

ProcessPtr Shoot_GHRC_QCB_Process(ShipCell target) {
    return shipProcess("Shoot_GHRC_QCB_Process", {target}, {}, [=](const ShipStep& step) {
        if (!step.ship->weaponGroups[specialGroup].flags.has(WeaponFlag::tractor) ||
            !hasReadyDevice(step.ship, {WeaponFlag::turbulence, WeaponFlag::pulses}))
            return Status::running;
        Ship* other = victimOfDevice(step, target);
        if (other && beamWouldHold(step.ship, other))
            shipAIFireGroupAt(step.ship, specialGroup, shootAllArcs, other);
        return Status::running;
    });
}

ProcessPtr ShootAMFP(ShipCell target, NumberCell gap) {
    return shipProcess("ShootAMFP", {target, gap}, {}, [=](const ShipStep& step) {
        if (!hasReadyDevice(step.ship, WeaponFlag::amfp) || shipGetAmfp(step.ship))
            return Status::running;
        Ship* other = victimOfDevice(step, target);
        if (other && shipGapDistance(step.ship, other) <= gap.get())
            shipAIFireGroupAt(step.ship, specialGroup, shootAllArcs, other);
        return Status::running;
    });
}

ProcessPtr ShootByGunnerMode(IntCell shootFlags) {
    return shipProcess("ShootByGunnerMode", {shootFlags}, {}, [=](const ShipStep& step) {
        Ship* const target = chosenTarget(step);
        if (step.agent.gunnerMode == GunnerMode::targetOnly)
            shipAIFireWeapons(step.agent, target, flagsIn(shootFlags), OtherEnemies::spared);
        else if (step.agent.gunnerMode == GunnerMode::fireAtWill)
            shipAIFireWeapons(step.agent, step.agent.IsEnemy(target) ? target : nullptr,
                              flagsIn(shootFlags), OtherEnemies::firedAt);
        return Status::running;
    });
}

ProcessPtr ShootAtWhatUserTargeted(IntCell shootFlags) {
    return shipProcess("ShootAtWhatUserTargeted", {shootFlags}, {}, [=](const ShipStep& step) {
        shipAIFireWeapons(step.agent, chosenTarget(step), flagsIn(shootFlags),
                          OtherEnemies::spared);
        return Status::running;
    });
}

ProcessPtr ShootBlindly(IntCell shootFlags) {
    return shipProcess("ShootBlindly", {shootFlags}, {}, [=](const ShipStep& step) {
        shipAIFireBlindly(step.ship, flagsIn(shootFlags));
        return Status::running;
    });
}

ProcessPtr ShootOnce(ShipCell target, IntCell shootFlags) {
    return shipProcess("ShootOnce", {target, shootFlags}, {}, [=](const ShipStep& step) {
        if (!target.get()) return Status::failed;
        const ShootFlags flags = shootFlagsCompleted(flagsIn(shootFlags));
        return succeedWhen(
            shipAICanShootAt(step.agent, target.get()) &&
            shipAIFireGroupAt(step.ship, shootFirstGroup(flags), flags, target.get()));
    });
}

ProcessPtr SetShipToldToAttack(ShipCell target) {
    return shipProcess("SetShipToldToAttack", {target}, {}, [=](const ShipStep& step) {
        step.agent.toldToAttack = target.get();
        return Status::running;
    });
}

ProcessPtr ShootGDDSWhenCloseToTargetShip(ShipCell target) {
    return shipProcess("ShootGDDSWhenCloseToTargetShip", {target}, {}, [=](const ShipStep& step) {
        if (shipGetGdds(step.ship)) return Status::succeeded;
        const Ship* other = target.get();
        if (!other || !hasReadyDevice(step.ship, WeaponFlag::gdds)) return Status::running;
        if (shipGapDistance(step.ship, other) <= rammingGap ||
            shipTimeToContact(step.ship, other) <= rammingSeconds)
            weaponMountFire(shipActiveSpecialMount(step.ship));
        return Status::running;
    });
}

ProcessPtr FailWhenGDDSOffOrAfterCollision() {
    return shipProcess("FailWhenGDDSOffOrAfterCollision", {}, {}, [](const ShipStep& step) {
        return failWhen(gddsGetLevel(step.ship) == 0 || shipIsBrokenDown(step.ship));
    });
}
