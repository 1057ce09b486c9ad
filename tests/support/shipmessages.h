// One of each message about ships, as the machine of the first tells them to that of the second.
#pragma once

#include "game/resource/marines.h"
#include "game/ship/flight/place.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/ship.h"
#include "game/ship/show/effects.h"
#include "game/ship/systems/areahits.h"
#include "game/ship/systems/damage.h"
#include "game/weapon/blast.h"
#include "game/weapon/effects/tractor.h"
#include "game/zrnet/sync/boarding.h"
#include "game/zrnet/sync/combat.h"
#include "game/zrnet/sync/contacts.h"
#include "game/zrnet/sync/motion.h"
#include "game/zrnet/sync/ownership.h"
#include "game/zrnet/sync/shipstate.h"
#include "game/zrnet/sync/status.h"
#include "game/zrnet/sync/tractors.h"

inline void sendEveryShipMessage(Ship* own, Ship* other) {
    netSendShipState(own);
    netSendShipMotion(own, false);
    netSendShipMotion(own, true);
    netSendCloakState(own, true);
    netSendShipFlags(own, true, {});
    netSendShipVectors(own, own->location);
    netSendWarpDestination(other, {});
    netSendShipSide(own, 2);
    netSendAttach(own, other);
    for (WeaponGroup& group : own->weaponGroups)
        if (!group.mounts.empty()) netSendWeaponFire(&group.mounts.front());
    netSendTractor(own, other, TractorMode::engage, &own->weaponGroups[0].mounts.front());
    netSendShieldHit(own, 1, 57, 1);
    netSendEffect(own, {nullptr, nullptr, -1, {}, own->location, 1, true, ExplosionClass::fire1});
    netSendDamageAreaHit(other, 1, 2, {1, own});
    netSendShieldDamage(other->ShieldAft, {.amount = 1, .direction = {0, 0, 1}});
    netSendShieldStrength(other->ShieldAft, 1);
    netSendBlastDamage(other, {{0, 0, 900}, DamageKind::internal, 1, 2000});
    netSendResourceDestroyed(own->warp, true);
    netSendTransport(own, other, 1);
    netSendBoardingList(other, FindBoardingParty(own, other));
    netSendShipSound(own, nullptr, 91);
    if (BoardingParty* const party = FindBoardingParty(own, other)) {
        netSendSabotageTargetDone(other, party, 0);
        netSendBoardingDamage(other, party, 0, 1);
        netSendShipCaptured(other, party);
        netSendBoardingRemoved(other, party);
    }
    netTrackShipTarget(own, other);
    netSendSlotInfo(netGetOwnSlot());
    netSendShipName(own);
    netSendAlertLevel(own, 2);
    netSendResourceRepaired(own->warp);
    netSendMotionFlag(own, true);
    netSendWarpSoundCue(own, 1);
    netSendWarpTo(own, other);
    netSendDetach(own);
    netSendShipRemoval(own);
    netSendShipDeath(own, false);
    netSendShipDeath(own, true);
    netPairEventSet(other, own, 1);
    netFlushPendingContact(nullptr, nullptr);
    netPeriodicStatusStep();
}
