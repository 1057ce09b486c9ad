// The way up to the network: what the simulation tells the other machines of a game.
//
//     peers().netSendAlertLevel(ship, level);
//
// Nobody listens by default. The network installs its own Peers, a test one that records.
#pragma once

#include "game/names.h"

#include <cstdint>
#include <string_view>

struct AreaHit;
struct Blast;
struct BoardingParty;
struct DVector;
struct EffectStart;
struct DamageReport;
struct Location;
struct ShieldHit;
struct Vector;
enum class TractorMode : int;

class Peers {
public:
    virtual ~Peers() = default;

    virtual uint32_t netGetTime() { return 0; }  // ms, the same on all machines

    // --- Ships come and go
    virtual void netOnShipCountChanged() {}
    virtual void netInitChildShips(Ship*) {}
    virtual void netReleaseShip(Ship*) {}
    virtual void netSendShipState(Ship*) {}
    virtual void netSendShipNewId(Ship* /*previous*/, Ship*) {}
    virtual void netSendShipName(Ship*) {}
    virtual void netResetMotionSync(Ship*) {}
    virtual void netSetLoadingShipState(bool) {}  // meanwhile changes of its flags are not sent
    virtual void netSendShipDeath(Ship*, bool /*final*/) {}
    virtual void netSendShipRemoval(Ship*) {}
    virtual void netSendShipFlags(Ship*, bool /*set*/, uint32_t /*flags*/, uint32_t /*flags2*/) {}
    virtual void netTrackShipTarget(Ship*, Ship* /*target*/) {}
    virtual void netSendAttach(Ship* /*leader*/, Ship*) {}
    virtual void netSendDetach(Ship*) {}
    virtual void netSendShipSide(Ship*, int /*team*/) {}

    // --- Where they are
    virtual void netSendShipMotion(Ship*, bool /*placement*/) {}
    virtual void netSendMotionFlag(Ship*, bool /*value*/) {}
    virtual void netSendShipVectors(Ship*, const Location&) {}
    virtual void netSendWarpSoundCue(Ship*, int /*0: the drive idles, 1: it brakes*/) {}
    virtual void netSendWarpTo(Ship*, Ship* /*target*/) {}
    virtual void netSendWarpDestination(Ship* /*pursuer*/, const Location& /*destination*/) {}

    // --- Their systems
    virtual void netSyncResource(Resource*) {}
    virtual void shipSyncAllResources(Ship*) {}
    virtual void netSendAlertLevel(Ship*, int /*level*/) {}
    virtual void netSendCloakState(Ship*, bool /*on*/) {}
    virtual void netSendResourceDestroyed(Resource*, bool /*explode*/) {}
    virtual void netSendResourceRepaired(Resource*) {}

    // --- Weapons and hits
    virtual void netSendEffect(Ship*, const EffectStart&) {}
    virtual void netSendWeaponFire(WeaponMount*) {}
    virtual void netSendBlastDamage(Ship*, const Blast& /*with its centre from the ship*/) {}
    virtual void netSendTractor(Ship*, Ship* /*other*/, TractorMode, WeaponMount*) {}
    virtual void netSendShieldHit(Ship*, int /*polygon*/, int /*sound*/, float /*amount*/) {}
    virtual void netSendDamageAreaHit(Ship*, int /*fileArea*/, int /*surfaceArea*/,
                                      const AreaHit&) {}
    virtual void netSendShieldDamage(Resource* /*facing*/, const ShieldHit&) {}
    virtual void netDamageStatsHook(const DamageReport&) {}
    virtual void netSendShieldDown(Resource* /*facing*/) {}
    virtual void netSendShieldStrength(Resource* /*facing*/, double /*amount*/) {}

    // --- Boarding
    virtual void netSendSabotageTargetDone(Ship*, BoardingParty*, int) {}
    // The group: 0 attackers, 1 militia, 2 defenders.
    virtual void netSendBoardingDamage(Ship*, BoardingParty*, int /*group*/, float /*damage*/) {}
    virtual void netSendBoardingList(Ship*, BoardingParty*) {}  // its sabotage targets
    virtual void netSendBoardingRemoved(Ship*, BoardingParty*) {}
    virtual void netSendShipCaptured(Ship*, BoardingParty*) {}
    // Both return how many people they have moved.
    virtual int netSendPeopleList(BoardingParty*, int /*count*/) { return 0; }
    virtual int netSendTransport(Ship* /*from*/, Ship* /*to*/, int /*count*/) { return 0; }
    virtual void netSendRecall(const Ship* /*home*/, const Ship* /*boarded*/, int /*count*/) {}

    // --- Contacts: each machine sees its own copies touch, but the contact counts once
    virtual bool netPairEventQuery(const Ship*, const Ship*) { return false; }
    virtual bool netPairEventAllowed(const Ship*, const Ship*) { return true; }
    // What it does to the first ship, which is another machine's.
    virtual void netPairEventSet(Ship*, Ship*, float /*damage*/) {}
    virtual void netSetPendingContactPush(Ship*, Ship*, const DVector& /*velocityChange*/,
                                          const DVector& /*spin*/) {}
    virtual void netResetPendingEvents() {}
    virtual void netFlushPendingContact(Ship*, Ship*) {}
    virtual void netSendShipSound(Ship*, Ship* /*other*/, int /*sound*/) {}
};

Peers& peers();
void peersInstall(Peers* installed);  // not owned; null: nobody listens
