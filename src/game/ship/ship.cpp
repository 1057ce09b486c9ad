#include "game/ship/ship.h"

#include "base/state.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/life/services.h"
#include "game/weapon/effects/pointmgr.h"

namespace {

constexpr uint32_t idCounterMask = 0xFFFF, idOwnerMask = 0xFF000000;

struct ShipList {
    std::vector<std::unique_ptr<Ship>> records;  // live and deleted
    std::vector<Ship*> deleted;
    Ship *head = nullptr, *tail = nullptr;
    Ref<Ship> player, camera;
    uint32_t idCounter = 0;
    uint64_t lastSerial = 0;
};
ProgramState<ShipList> list;

uint32_t ownIdBase() { return static_cast<uint32_t>(netGetOwnSlot()) << 24; }

bool isListed(const Ship* ship) { return (ship->prev ? ship->prev->next : list->head) == ship; }

// A ship that has left the list keeps its prev, which leads back to one that is still in it.
Ship* listedBefore(const Ship* ship) {
    Ship* before = ship->prev;
    while (before && !isListed(before)) before = before->prev;
    return before;
}

}  // namespace

Ship* shipGetNext(const Ship* ship) {
    if (ship && !isListed(ship)) ship = listedBefore(ship);
    return ship ? ship->next : list->head;
}

Ship* shipGetPrev(const Ship* ship) { return ship ? listedBefore(ship) : list->tail; }

Ship* shipGetNextLocal(const Ship* ship) {
    Ship* next = shipGetNext(ship);
    while (next && netIsRemoteObject(next)) next = next->next;
    return next;
}

Ship* shipGetNextLocalWithId(const Ship* ship) {
    Ship* next = shipGetNextLocal(ship);
    while (next && next->netId == 0) next = shipGetNextLocal(next);
    return next;
}

std::span<Ship* const> shipsDeleted() { return list->deleted; }

Ship* shipGetPlayer() { return list->player.get(); }
void shipStorePlayer(Ship* ship) { list->player = ship; }
Ship* shipGetCameraShip() { return list->camera.get(); }

void shipSetCameraShip(Ship* ship) {
    list->camera = ship;
    if (!ship) return;
    shipUnlink(ship);
    ship->prev = nullptr;
    ship->next = list->head;
    (list->head ? list->head->prev : list->tail) = ship;
    list->head = ship;
}

void shipSetFlags(Ship* ship, bool set, Flags<ShipState> flags, Flags<ShipState2> flags2) {
    ship->flags.set(flags, set);
    ship->flags2.set(flags2, set);
    if (flags.has(ShipState::hidden)) {
        if (ship->object) pointmgrShowEmitters(ship->object, !set);
        peers().netOnShipCountChanged();
    }
    peers().netSendShipFlags(ship, set, flags.word(), flags2.word());
}

int shipNewId() {
    for (uint32_t tried = 0; tried <= idCounterMask; ++tried) {
        const auto id = static_cast<int>((++list->idCounter & idCounterMask) + ownIdBase());
        if (id != 0 && !shipFindById(id)) return id;
    }
    return 0;
}

Ship* shipFindById(int id) {
    if (id == 0) return nullptr;
    for (Ship& ship : ships())
        if (ship.netId == id) return &ship;
    return nullptr;
}

void shipSetId(Ship* ship, int id) { ship->netId = id; }
void shipSetIdNet(Ship* ship, int id) { shipSetId(ship, id); }

bool shipIsLocal(const Ship* ship) {
    return ship->netId == 0 || (static_cast<uint32_t>(ship->netId) & idOwnerMask) == ownIdBase();
}

bool netIsRemoteObject(const Ship* ship) { return ship && !shipIsLocal(ship); }

void shipSetSide(Ship* ship, int team) {
    // The player's friends can still be seen when they are cloaked, so some may have to look anew.
    const int before = ship->team;
    for (Ship& other : ships()) {
        if (!other.flags.has(ShipState::cloaked) || !other.cloak) continue;
        const bool wasFriend = shipIsFriendlyToPlayer(&other);
        ship->team = team;
        const bool isFriend = shipIsFriendlyToPlayer(&other);
        ship->team = before;
        if (isFriend == wasFriend) continue;
        shipDecloakImmediately(&other);
        ship->team = team;
        shipCloakImmediately(&other);
        ship->team = before;
    }
    ship->team = team;
}

void netShipSetSide(Ship* ship, int team) {
    shipSetSide(ship, team);
    if (netGameActive()) peers().netSendShipSide(ship, team);
}

void shipSendTarget(Ship* ship) {
    if (!netGameActive() || !shipIsLocal(ship)) return;
    const bool isShip = ship->target && ship->target->type == TargetType::ship;
    peers().netTrackShipTarget(ship, isShip ? ship->target->ship.get() : nullptr);
}

Ship* shipListAppend() {
    Ship* const ship = list->records.emplace_back(std::make_unique<Ship>()).get();
    ship->serial = ++list->lastSerial;
    ship->prev = list->tail;
    (list->tail ? list->tail->next : list->head) = ship;
    list->tail = ship;
    return ship;
}

void shipUnlink(Ship* ship) {
    if (!isListed(ship)) return;
    (ship->prev ? ship->prev->next : list->head) = ship->next;
    (ship->next ? ship->next->prev : list->tail) = ship->prev;
    ship->next = nullptr;
    peers().netOnShipCountChanged();
}

void shipListBury(Ship* ship) {
    Ship cleared;
    cleared.indexString = std::move(ship->indexString);
    cleared.team = ship->team;
    cleared.serial = ship->serial;
    cleared.prev = ship->prev;
    cleared.flags = ShipState::deleted;
    ship->dropRefs();
    *ship = std::move(cleared);
    list->deleted.push_back(ship);
}

void shipListFreeDeleted() {
    list->deleted.clear();
    std::erase_if(list->records, [](const auto& ship) { return !shipIsValid(ship.get()); });
}
