#include "game/zrnet/sync/ownership.h"

#include "base/state.h"
#include "base/text.h"
#include "engine3d/object.h"
#include "game/ai/agent/motionsync.h"
#include "game/ai/motion/queries.h"
#include "game/ai/order/commands.h"
#include "game/core/netstate.h"
#include "game/resource/marines.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/death.h"
#include "game/ship/life/player.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/classes.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/curves.h"
#include "game/zrnet/callbacks.h"
#include "game/zrnet/chat.h"
#include "game/zrnet/link/session.h"
#include "game/zrnet/lobby/slots.h"
#include "game/zrnet/sync/boarding.h"
#include "game/zrnet/sync/motion.h"
#include "game/zrnet/sync/shipstate.h"
#include "game/zrnet/sync/status.h"
#include "game/zrnet/sync/wire.h"

#include <algorithm>
#include <map>
#include <vector>

namespace {

constexpr int mostShipsOfAPeer = 1024;
constexpr uint32_t childBits = 0x00FF0000;
constexpr size_t mostChildren = 255;

struct Ownership {
    std::map<int, int> formerIds;  // of the ships that this machine has taken over, by their own
};
MissionState<Ownership> ownership;

bool isAPeers(int shipId) { return shipId != 0 && netIdOwnerSlot(shipId) != netGetOwnSlot(); }

// --- A new ship

struct Description {
    std::string className, name;
    int id = 0;
    Vector position;
    ShipFlagWords words;
    Location location;
    int team = 0;
    float jamming = 0;
    uint64_t checksum = 0;
    std::vector<std::string> destroyed;
};

Outgoing netWriteShipState(const Ship* ship) {
    Outgoing out(NetMessage::shipCreated);
    out.text(ship->displayName).text(ship->name).ship(ship).vector(ship->object->position);
    netWriteShipFlags(out, {ship->flags, ship->flags2});
    out.location(ship->location).int32(ship->team).real(resourceGetReceivedPower(ship->jamming));
    out.int64(ship->definitionChecksum);
    for (const auto& system : ship->resources)
        if (system->has(ResourceFlag::destroyed)) out.text(system->name);
    out.text("");
    return out;
}

Description readDescription(Incoming& in) {
    Description told{in.text(),     in.text(),  in.int32(), in.vector(), netReadShipFlags(in),
                     in.location(), in.int32(), in.real(),  in.int64(),  {}};
    for (std::string name = in.text(); !name.empty(); name = in.text())
        told.destroyed.push_back(name);
    return told;
}

int countShipsOf(int slot) {
    int count = 0;
    for (const Ship& ship : ships()) count += shipGetOwnerSlot(&ship) == slot;
    return count;
}

// It goes with the next update of the list, but its id is free at once. Runs scripts.
void discard(Ship* copy) {
    BoardingPartiesLoseHome(copy);  // while the others can still be told
    for (const Ref<Ship>& fighter : std::vector(copy->fighters))
        if (fighter) discard(fighter.get());
    shipSetId(copy, 0);
    shipRetire(copy);
}

// A fighter is here already when its carrier came first, and so may be a ship of the slot's last
// player.
Ship* copyFor(const Description& told) {
    const std::string file = shipClassGetFileName(told.className);
    if (file.empty()) return nullptr;
    if (Ship* const known = shipFindById(told.id)) {
        if (textEqualNoCase(known->fileName, file) && shipIsInPlay(known) &&
            !known->flags2.has(ShipState2::hulk)) {
            shipPlaceAt(known, told.position);
            if (known->ai) shipResetMotionSync(known);
            if (known->flags.hasAny(shipCloakStates)) shipDecloakImmediately(known);
            return known;
        }
        discard(known);
    }
    if (countShipsOf(netIdOwnerSlot(told.id)) >= mostShipsOfAPeer) return nullptr;
    const auto [x, y, z] = told.position;
    Ship* const ship = loadShipSystems(file, false, x, y, z);
    if (ship) shipSetId(ship, told.id);
    return ship;
}

// Runs scripts.
void destroySystems(Ship* ship, const std::vector<std::string>& names) {
    for (const std::string& name : names) {
        const auto found = std::ranges::find_if(ship->resources, [&name](const auto& system) {
            return textEqualNoCase(system->name, name);
        });
        if (found != ship->resources.end()) resourceDestroy(found->get(), false);
    }
}

// --- A new owner

// Whoever has missed one still has the ship as its last owner's, though it may have died since.
void tellHandOversAgain(int slot) {
    for (const auto& [id, formerId] : ownership->formerIds) {
        const Ship* const ship = shipFindById(id);
        if (ship && shipIsInPlay(ship)) {
            Outgoing(NetMessage::shipTakenOver).int32(formerId).ship(ship).toSlot(slot);
        } else {
            Outgoing out(NetMessage::shipFlags);
            netWriteShipFlags(out.int32(formerId).flag(true), {ShipState::retired, {}});
            out.toSlot(slot);
        }
    }
}

// Its last owner hasn't heard of it yet. A fighter goes with its carrier.
bool isTakenOver(int formerId) {
    const int carrier = formerId & ~static_cast<int>(childBits);
    return std::ranges::any_of(ownership->formerIds, [&](const auto& entry) {
        return entry.second == formerId || entry.second == carrier;
    });
}

// Whatever knows the ship by its id follows.
void changeId(Ship* ship, int id) {
    const bool wasOwn = netOwnsShip(ship);
    for (int slot = 0; ship->netId != 0 && slot < slotCount; ++slot)
        if (playerSlot(slot).shipNetId == ship->netId) playerSlot(slot).shipNetId = id;
    shipSetIdNet(ship, id);
    if (wasOwn && !shipIsLocal(ship)) shipClearAIFlags(ship, {AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP});
}

// The target's new owner has to be asked for its systems.
void renewTargetLinks() {
    for (Ship& ship : ships()) shipSendTarget(&ship);
}

// This machine has only had a copy so far.
void beginToDrive(Ship* ship) {
    netForgetPeersBoarders(ship);
    shipMarkSystemsUnsent(ship);
    for (const auto& party : ship->boardingParties) MarinesScheduleBattle(ship, party.get());
}

void sendOwnShips(int slot) {
    std::vector<Ship*> own;
    for (Ship& ship : ships())
        if (netOwnsShip(&ship) && shipIsInPlay(&ship)) own.push_back(&ship);
    // A fighter that came before its carrier would get a twin with it.
    std::stable_partition(own.begin(), own.end(), [](const Ship* ship) {
        return (static_cast<uint32_t>(ship->netId) & childBits) == 0;
    });
    for (const Ship* ship : own) netWriteShipState(ship).toSlot(slot);
    // Only its motion tells where a ship points, and one at rest is silent for 20 seconds.
    for (Ship* ship : own)
        if (!ship->flags.has(ShipState::hidden)) netSendShipMotion(ship, false);
    netMarkAllSystemsUnsent();
}

int setSlotShip(const Ship* ship, bool held) {
    const int slot = slotOfShip(ship);
    if (slot == noSlot) return noSlot;
    if (!held) playerSlot(slot).shipNetId = 0;
    playerSlot(slot).shipHeld = held;
    netSendSlotInfo(slot);
    return slot;
}

}  // namespace

void netSendShipState(Ship* ship) {
    if (!netOwnsShip(ship)) return;
    netWriteShipState(ship).toAll();
    netOnShipCountChanged();  // it had no id yet when it was counted
}

void netSendOwnShipsTo(int slot) {
    // A latecomer may use the ids of the slot's last player again.
    std::erase_if(ownership->formerIds,
                  [slot](const auto& entry) { return netIdOwnerSlot(entry.second) == slot; });
    sendOwnShips(slot);
}

// Some of his ships may have died unheard, so all copies go, and he sends what he has.
void netRenewShips(int slot) {
    for (Ship& ship : ships())
        if (ship.netId != 0 && netIdOwnerSlot(ship.netId) == slot) discard(&ship);
    tellHandOversAgain(slot);
    sendOwnShips(slot);
    for (int own = 0; own < slotCount; ++own)
        if (netIdOwnerSlot(playerSlot(own).shipNetId) == netGetOwnSlot() &&
            slotIsControlledHere(own))
            netSendSlotInfo(own);
}

void netOnShipState(Incoming& in) {
    const Description told = readDescription(in);
    Ship* const ship =
        in.sound() && isAPeers(told.id) && !isTakenOver(told.id) ? copyFor(told) : nullptr;
    if (!ship) return;
    if (ship->definitionChecksum != told.checksum)
        chatSendAll(
            textFormat("%s (%s) data mismatch.", told.name.c_str(), told.className.c_str()));

    destroySystems(ship, told.destroyed);
    if (!shipIsValid(ship)) return;
    if (ship->jamming) ship->jamming->receivedPower = told.jamming;
    shipSetName(ship, told.name);
    netTakeShipFlags(ship, told.words);
    if (ship->flags.has(ShipState::cloaked) && ship->cloak) shipCloakImmediately(ship);
    shipSetSide(ship, told.team);
    shipSetLocation(ship, told.location);
    netInitChildShips(ship);
    netOnShipCountChanged();
}

void netInitChildShips(Ship* ship) {
    for (size_t i = 0; i < std::min(ship->fighters.size(), mostChildren); ++i) {
        Ship* const child = ship->fighters[i].get();
        if (!child) continue;
        const uint32_t family = static_cast<uint32_t>(ship->netId) & ~childBits;
        changeId(child, static_cast<int>(family | (i + 1) << 16));
        shipSetSide(child, ship->team);
        shipResetMotionSync(child);
        shipSetLocation(child, ship->location);
    }
}

void netTakeOverShip(Ship* ship) {
    if (!netIsRemoteObject(ship)) return;
    const int oldId = ship->netId;
    changeId(ship, shipNewId());
    ownership->formerIds[ship->netId] = oldId;
    Outgoing(NetMessage::shipTakenOver).int32(oldId).ship(ship).toAll();
    shipResetMotionSync(ship);
    shipNetForcePositionUpdate(ship);
    beginToDrive(ship);
    for (const Ref<Ship>& fighter : ship->fighters)
        if (fighter) beginToDrive(fighter.get());
    netInitChildShips(ship);
    // The orders of those outside have stayed with their last owner. Runs scripts.
    for (const Ref<Ship>& fighter : std::vector(ship->fighters))
        if (!shipIsGoneOrHulked(fighter.get()) && !fighter->flags.has(ShipState::hidden))
            IssueAICommand(fighter.get(), "attack");
    renewTargetLinks();
    netOnShipCountChanged();
}

void netOnShipNewId(Incoming& in) {
    Ship* const ship = in.ship();
    const int id = in.int32();
    if (!in.sound() || !ship || !isAPeers(id) || shipFindById(id)) return;
    shipOnPlayerDied(ship, DeathState::none);  // if it is his; that also frees his slot
    if (!shipIsValid(ship)) return;
    changeId(ship, id);
    netForgetBoardersFrom(ship);
    netRenewBoardingParties(ship);
    netInitChildShips(ship);
    renewTargetLinks();
}

void netSendShipNewId(Ship* previous, Ship* ship) {
    netTakeOverShip(ship);
    const int oldSlot = netSlotReleaseShip(previous);
    const int newSlot = netSlotHoldShip(ship);
    Outgoing(NetMessage::switchShip)
        .int16(oldSlot)
        .ship(previous)
        .int16(newSlot)
        .ship(ship)
        .toAll();
}

void netReleaseShip(Ship* ship) {
    if (netGameActive() && shipIsLocal(ship)) shipAssignPlayer(ship, nullptr);
}

void netOnSwitchShip(Incoming& in) {
    const int oldSlot = in.int16(), oldShipId = in.int32();
    const int newSlot = in.int16(), newShipId = in.int32();
    const auto isSlotOrNone = [](int slot) { return slot == noSlot || slotIsValid(slot); };
    if (in.sound() && netGameActive() && isSlotOrNone(oldSlot) && isSlotOrNone(newSlot))
        netCallSwitchShip(oldSlot, oldShipId, newSlot, newShipId);
}

int netSlotReleaseShip(const Ship* ship) { return setSlotShip(ship, false); }
int netSlotHoldShip(const Ship* ship) { return setSlotShip(ship, true); }

void netSendSlotInfo(int slot) {
    if (!slotIsValid(slot)) return;
    const PlayerSlot& record = playerSlot(slot);
    Outgoing(NetMessage::slotInfo)
        .int16(slot)
        .int32(record.shipNetId)
        .flag(record.shipHeld)
        .toAll();
}

void netOnSlotInfo(Incoming& in) {
    const int slot = in.int16(), shipId = in.int32();
    const bool held = in.flag();
    if (!in.sound() || !slotIsValid(slot)) return;
    playerSlot(slot).shipNetId = shipId;
    playerSlot(slot).shipHeld = held;
}
