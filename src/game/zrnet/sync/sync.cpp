#include "game/zrnet/sync/sync.h"

#include "game/ai/agent/motionsync.h"
#include "game/zrnet/link/netclock.h"
#include "game/zrnet/sync/boarding.h"
#include "game/zrnet/sync/combat.h"
#include "game/zrnet/sync/shipstate.h"
#include "game/zrnet/sync/wire.h"

namespace {

void ignore(Incoming&) {}

struct Handler {
    NetMessage code;
    void (*handle)(Incoming&);
};

constexpr Handler handlers[] = {
    {NetMessage::shipCreated, netOnShipState},
    {NetMessage::shipMotion, netOnShipMotion},
    {NetMessage::cloak, netOnCloakState},
    {NetMessage::targetLink, netOnTargetLink},
    {NetMessage::targetSystems, netOnTargetSystems},
    {NetMessage::warpSoundCue, ignore},
    {NetMessage::transport, netOnTransport},
    {NetMessage::peopleReturned, netOnPeopleReturned},
    {NetMessage::motionFlag, netOnMotionFlag},
    {NetMessage::tractor, netOnTractor},
    {NetMessage::shipSound, netOnShipSound},
    {NetMessage::systemStatus, netOnSystemStatus},
    {NetMessage::weaponFire, netOnWeaponFire},
    {NetMessage::shieldHit, netOnShieldHit},
    {NetMessage::effect, netOnEffect},
    {NetMessage::damageAreaHit, netOnDamageAreaHit},
    {NetMessage::shieldDamage, netOnShieldDamage},
    {NetMessage::shieldStrength, netOnShieldStrength},
    {NetMessage::blastDamage, netOnBlastDamage},
    {NetMessage::reserved, ignore},
    {NetMessage::shipDeath, netOnShipDeath},
    {NetMessage::shipFlags, netOnShipFlags},
    {NetMessage::shipLocation, netOnShipLocation},
    {NetMessage::warpDestination, netOnWarpDestination},
    {NetMessage::warpToTarget, netOnWarpTo},
    {NetMessage::shipWarpedOut, netOnShipRemoval},
    {NetMessage::shipTakenOver, netOnShipNewId},
    {NetMessage::systemDestroyed, netOnSystemDestroyed},
    {NetMessage::systemRepaired, netOnSystemRepaired},
    {NetMessage::damageStatistics, netOnDamageStats},
    {NetMessage::slotInfo, netOnSlotInfo},
    {NetMessage::sabotageTargetDone, netOnSabotageTargetDone},
    {NetMessage::boardingDamage, netOnBoardingDamage},
    {NetMessage::shipName, netOnShipName},
    {NetMessage::attach, netOnAttach},
    {NetMessage::shipCaptured, netOnShipCaptured},
    {NetMessage::switchShip, netOnSwitchShip},
    {NetMessage::alertLevel, netOnAlertLevel},
    {NetMessage::side, netOnShipSide},
    {NetMessage::people, netOnPeople},
    {NetMessage::shipContact, netOnContact},
    {NetMessage::sabotageTargets, netOnSabotageTargets},
    {NetMessage::shipPlacement, netOnShipPlacement},
    {NetMessage::partyRemoved, netOnBoardingRemoved},
};

// The tallies of damage stay on their machine, so netDamageStatsHook has no sender.
class NetworkPeers final : public Peers {
    uint32_t netGetTime() override { return ::netGetTime(); }

    void netOnShipCountChanged() override { ::netOnShipCountChanged(); }
    void netInitChildShips(Ship* ship) override { ::netInitChildShips(ship); }
    void netReleaseShip(Ship* ship) override { ::netReleaseShip(ship); }
    void netSendShipState(Ship* ship) override { ::netSendShipState(ship); }
    void netSendShipNewId(Ship* previous, Ship* ship) override {
        ::netSendShipNewId(previous, ship);
    }
    void netSendShipName(Ship* ship) override { ::netSendShipName(ship); }
    void netResetMotionSync(Ship* ship) override { shipResetMotionSync(ship); }
    void netSetLoadingShipState(bool loading) override { ::netSetLoadingShipState(loading); }
    void netSendShipDeath(Ship* ship, bool final) override { ::netSendShipDeath(ship, final); }
    void netSendShipRemoval(Ship* ship) override { ::netSendShipRemoval(ship); }
    void netSendShipFlags(Ship* ship, bool set, uint32_t flags, uint32_t flags2) override {
        ::netSendShipFlags(
            ship, set, {Flags<ShipState>::fromWord(flags), Flags<ShipState2>::fromWord(flags2)});
    }
    void netTrackShipTarget(Ship* ship, Ship* target) override {
        ::netTrackShipTarget(ship, target);
    }
    void netSendAttach(Ship* leader, Ship* ship) override { ::netSendAttach(leader, ship); }
    void netSendDetach(Ship* ship) override { ::netSendDetach(ship); }
    void netSendShipSide(Ship* ship, int team) override { ::netSendShipSide(ship, team); }

    void netSendShipMotion(Ship* ship, bool placement) override {
        ::netSendShipMotion(ship, placement);
    }
    void netSendMotionFlag(Ship* ship, bool value) override { ::netSendMotionFlag(ship, value); }
    void netSendShipVectors(Ship* ship, const Location& location) override {
        ::netSendShipVectors(ship, location);
    }
    void netSendWarpSoundCue(Ship* ship, int cue) override { ::netSendWarpSoundCue(ship, cue); }
    void netSendWarpTo(Ship* ship, Ship* target) override { ::netSendWarpTo(ship, target); }
    void netSendWarpDestination(Ship* pursuer, const Location& destination) override {
        ::netSendWarpDestination(pursuer, destination);
    }

    void netSyncResource(Resource* system) override { netSendSystemStatus(system); }
    void shipSyncAllResources(Ship* ship) override { ::shipSyncAllResources(ship); }
    void netSendAlertLevel(Ship* ship, int level) override { ::netSendAlertLevel(ship, level); }
    void netSendCloakState(Ship* ship, bool on) override { ::netSendCloakState(ship, on); }
    void netSendResourceDestroyed(Resource* system, bool explode) override {
        ::netSendResourceDestroyed(system, explode);
    }
    void netSendResourceRepaired(Resource* system) override { ::netSendResourceRepaired(system); }

    void netSendEffect(Ship* ship, const EffectStart& effect) override {
        ::netSendEffect(ship, effect);
    }
    void netSendWeaponFire(WeaponMount* mount) override { ::netSendWeaponFire(mount); }
    void netSendBlastDamage(Ship* ship, const Blast& blast) override {
        ::netSendBlastDamage(ship, blast);
    }
    void netSendTractor(Ship* holder, Ship* held, TractorMode mode, WeaponMount* emitter) override {
        ::netSendTractor(holder, held, mode, emitter);
    }
    void netSendShieldHit(Ship* ship, int polygon, int sound, float amount) override {
        ::netSendShieldHit(ship, polygon, sound, amount);
    }
    void netSendDamageAreaHit(Ship* ship, int fileArea, int surfaceArea,
                              const AreaHit& hit) override {
        ::netSendDamageAreaHit(ship, fileArea, surfaceArea, hit);
    }
    void netSendShieldDamage(Resource* facing, const ShieldHit& hit) override {
        ::netSendShieldDamage(facing, hit);
    }
    void netSendShieldDown(Resource* facing) override { ::netSendShieldDown(facing); }
    void netSendShieldStrength(Resource* facing, double amount) override {
        ::netSendShieldStrength(facing, amount);
    }

    void netSendSabotageTargetDone(Ship* ship, BoardingParty* party, int target) override {
        ::netSendSabotageTargetDone(ship, party, target);
    }
    void netSendBoardingDamage(Ship* ship, BoardingParty* party, int group, float damage) override {
        ::netSendBoardingDamage(ship, party, group, damage);
    }
    void netSendBoardingList(Ship* ship, BoardingParty* party) override {
        ::netSendBoardingList(ship, party);
    }
    void netSendBoardingRemoved(Ship* ship, BoardingParty* party) override {
        ::netSendBoardingRemoved(ship, party);
    }
    void netSendShipCaptured(Ship* ship, BoardingParty* party) override {
        ::netSendShipCaptured(ship, party);
    }
    int netSendPeopleList(BoardingParty* party, int count) override {
        return ::netSendPeopleList(party, count);
    }
    int netSendTransport(Ship* home, Ship* boarded, int count) override {
        return ::netSendTransport(home, boarded, count);
    }
    void netSendRecall(const Ship* home, const Ship* boarded, int count) override {
        ::netSendRecall(home, boarded, count);
    }

    bool netPairEventQuery(const Ship* a, const Ship* b) override {
        return ::netPairEventQuery(a, b);
    }
    bool netPairEventAllowed(const Ship* a, const Ship* b) override {
        return !::netPairEventQuery(a, b);
    }
    void netPairEventSet(Ship* a, Ship* b, float damage) override {
        ::netPairEventSet(a, b, damage);
    }
    void netSetPendingContactPush(Ship* a, Ship* b, const DVector& velocityChange,
                                  const DVector& spin) override {
        ::netSetPendingContactPush(a, b, velocityChange, spin);
    }
    void netResetPendingEvents() override { ::netResetPendingEvents(); }
    void netFlushPendingContact(Ship* a, Ship* b) override { ::netFlushPendingContact(a, b); }
    void netSendShipSound(Ship* a, Ship* b, int sound) override { ::netSendShipSound(a, b, sound); }
};

}  // namespace

Peers& netPeers() {
    static NetworkPeers peers;
    return peers;
}

bool netDispatchSyncMessage(Packet& packet) {
    for (const Handler& handler : handlers) {
        if (handler.code != packet.GetCode()) continue;
        Incoming in(packet);
        handler.handle(in);
        return true;
    }
    return false;
}
