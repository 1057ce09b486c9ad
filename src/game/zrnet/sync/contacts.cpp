#include "game/zrnet/sync/contacts.h"

#include "base/state.h"
#include "game/ai/motion/impacts.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/flight/collide.h"
#include "game/ship/ship.h"
#include "game/ship/systems/statistics.h"
#include "game/weapon/effects/gdds.h"
#include "game/zrnet/sync/wire.h"

#include <map>

namespace {

constexpr uint32_t blockMs = 5000;

struct PendingContact {
    bool set = false;
    int shipId = 0, otherId = 0;
    float damage = 0;
    Impulse push;
};

struct Contacts {
    std::map<uint32_t, uint32_t> blockedUntil;  // network time, by pairKey
    PendingContact pending;
};
ProgramState<Contacts> contacts;

// Pairs with equal sums share an entry, on all machines alike.
uint32_t pairKey(const Ship* ship, const Ship* other) {
    return static_cast<uint32_t>(ship->netId) + static_cast<uint32_t>(other->netId);
}

PendingContact& record(const Ship* ship, const Ship* other) {
    PendingContact& pending = contacts->pending;
    pending.set = true;
    pending.shipId = ship->netId;
    pending.otherId = other->netId;
    return pending;
}

}  // namespace

bool netPairEventQuery(const Ship* ship, const Ship* other) {
    if (!netGameActive() || !ship || !other) return false;
    const auto entry = contacts->blockedUntil.find(pairKey(ship, other));
    return entry != contacts->blockedUntil.end() && peers().netGetTime() < entry->second;
}

void netPairEventMark(const Ship* ship, const Ship* other) {
    if (netGameActive() && ship && other && netIsRemoteObject(ship) != netIsRemoteObject(other))
        contacts->blockedUntil[pairKey(ship, other)] = peers().netGetTime() + blockMs;
}

void netPairEventClearAll() { contacts->blockedUntil.clear(); }

void netResetPendingEvents() { contacts->pending = {}; }

void netPairEventSet(Ship* ship, Ship* other, float damage) {
    if (ship && other && !netPairEventQuery(ship, other)) record(ship, other).damage = damage;
}

void netSetPendingContactPush(Ship* ship, Ship* other, const DVector& velocityChange,
                              const DVector& spin) {
    if (ship && other) record(ship, other).push = {velocityChange, spin};
}

void netFlushPendingContact(Ship* ship, Ship* other) {
    const PendingContact& pending = contacts->pending;
    if (!pending.set) return;
    Outgoing(NetMessage::shipContact)
        .int32(pending.shipId)
        .int32(pending.otherId)
        .real(pending.damage)
        .vector(vec3dToFloats(pending.push.velocityChange))
        .vector(vec3dToFloats(pending.push.spin))
        .toSlot(netIdOwnerSlot(pending.shipId));
    netPairEventMark(ship, other);
}

void netOnContact(Incoming& in) {
    Ship* const ship = in.ship();
    Ship* const other = in.ship();
    const float damage = in.real();
    const Impulse push{DVector(in.vector()), DVector(in.vector())};
    if (!in.sound() || !netOwnsShip(ship) || netPairEventQuery(ship, other)) return;

    netPairEventMark(ship, other);
    damageStatsSetSource(other, true);
    const auto left = static_cast<float>(gddsAbsorbDamage(ship, damage));
    if (left > 0) shipDamageHull(ship, left);
    if (shipIsValid(ship)) shipApplyContactPush(ship, push);
}

void netSendShipSound(Ship* ship, Ship* other, int sound) {
    Outgoing(NetMessage::shipSound).ship(ship).ship(other).int32(sound).toAll();
}

void netOnShipSound(Incoming& in) {
    Ship* const ship = in.ship();
    const Ship* const other = in.ship();
    const int sound = in.int32();
    if (in.sound() && ship && !netPairEventQuery(ship, other)) shipPlayNetSound(ship, sound);
}
