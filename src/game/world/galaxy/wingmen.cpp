#include "game/world/galaxy/wingmen.h"

#include "game/ai/motion/queries.h"
#include "game/ai/order/creworders.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"

#include <algorithm>
#include <numbers>

namespace {

void dropDeleted(Ship* leader) {
    std::erase_if(leader->wingmen, [](const Ref<Ship>& ship) { return !ship; });
}

bool isOrLeads(const Ship* ship, const Ship* other) {
    while (other && other != ship) other = shipGetLeader(other);
    return other != nullptr;
}

bool peersListenTo(const Ship* ship) { return netGameActive() && !netIsRemoteObject(ship); }

}  // namespace

void shipAttachToLeader(Ship* leader, Ship* ship) {
    if (!shipIsValid(leader) || !shipIsValid(ship)) return;
    Ship* const above = shipGetLeader(leader);
    Ship* const head = above ? above : leader;
    if (isOrLeads(ship, head)) return;
    shipSetTeam(ship, leader->team);
    if (peersListenTo(head)) peers().netSendAttach(head, ship);
    if (shipGetLeader(ship) == head) return;

    int slot = 0;
    while (shipFindAttachedBySlot(head, slot)) ++slot;
    shipInsertAttached(head, ship, slot);
    shipOrderWingmanRemainInFormation(ship);
}

AttachNode* shipInsertAttached(Ship* leader, Ship* ship, int slot) {
    shipSetTeam(ship, leader->team);
    shipDetachFromLeader(ship, true);
    ship->attachNode = std::make_shared<AttachNode>(AttachNode{leader, {}, slot});
    dropDeleted(leader);
    const auto later = std::ranges::find_if(
        leader->wingmen, [slot](const Ref<Ship>& other) { return other->attachNode->slot > slot; });
    leader->wingmen.insert(later, ship);
    if (!netIsRemoteObject(leader)) shipLayoutAttached(leader);
    return ship->attachNode.get();
}

void shipDetachFromLeader(Ship* ship, bool quiet) {
    if (!ship || !ship->attachNode) return;
    Ship* const leader = shipGetLeader(ship);
    ship->attachNode.reset();
    if (leader) {
        std::erase(leader->wingmen, ship);
        shipLayoutAttached(leader);
    }
    shipClearAIFlags(ship, {AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP});
    if (!quiet && peersListenTo(ship)) peers().netSendDetach(ship);
}

void shipLayoutAttached(Ship* leader) {
    dropDeleted(leader);
    float largest = 0;
    for (const Ref<Ship>& ship : leader->wingmen) largest = std::max(largest, ship->radius);
    const double ring = leader->radius + std::min(2 * largest + 2000, 10 * largest);
    const float behind = largest + leader->radius + 500;
    for (size_t i = 0; i < leader->wingmen.size(); ++i) {
        const double angle = 2 * std::numbers::pi * double(i) / double(leader->wingmen.size());
        leader->wingmen[i]->attachNode->offset = {float(ring * std::cos(angle)),
                                                  float(ring * std::sin(angle)), -behind};
    }
}

Ship* shipGetLeader(const Ship* ship) {
    return ship && ship->attachNode ? ship->attachNode->leader.get() : nullptr;
}

int shipGetAttachSlot(const Ship* ship) { return ship->attachNode ? ship->attachNode->slot : -1; }

Ship* shipFindAttachedBySlot(const Ship* leader, int slot) {
    for (const Ref<Ship>& ship : leader->wingmen)
        if (ship && ship->attachNode->slot == slot) return ship.get();
    return nullptr;
}
