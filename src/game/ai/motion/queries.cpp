#include "game/ai/motion/queries.h"

#include "game/ai/agent/motionsync.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/motion/shaking.h"
#include "game/core/debug.h"
#include "game/core/peers.h"
#include "game/ship/ship.h"

#include <algorithm>

namespace {

bool isFailing(const Resource& resource, float efficiency) {
    return resource.has(ResourceFlag::DeathCondition) && resource.efficiency <= efficiency;
}

int indexAmong(const ResourceList& list, const Resource* resource) {
    const auto found = std::ranges::find(list, resource, &std::unique_ptr<Resource>::get);
    return found == list.end() ? -1 : int(found - list.begin());
}

}  // namespace

bool shipIsGoneOrHulked(const Ship* ship) {
    return !shipIsValid(ship) || ship->flags2.has(ShipState2::hulk);
}

bool shipIsAIFlown(const Ship* ship) {
    return ship != shipGetPlayer() && ship->aiFlags.has(AiFlag::AI_FLYS_SHIP);
}

bool shipIsDriven(const Ship* ship) {
    return ship == shipGetPlayer() || ship->aiFlags.has(AiFlag::AI_FLYS_SHIP) ||
           (ship->ai && ship->ai->motionSync);
}

bool shipIsControlledAndFree(const Ship* ship) {
    return shipIsDriven(ship) && !ship->flags.has(ShipState::disabled);
}

bool shipHasFailingVitalSystem(const Ship* ship) {
    for (const auto& system : ship->resources) {
        if (isFailing(*system, 0.1f)) return true;
        for (const auto& child : system->children)
            if (isFailing(*child, 0.15f)) return true;
    }
    return false;
}

bool shipHasStopped(const Ship* ship) {
    constexpr double still = 0.00001;
    const auto& positions = ship->positionHistory;
    const auto& orientations = ship->orientationHistory;
    return vec3dLength(positions[2] - positions[1] - shipShaking(ship).move) < still &&
           vectorDistance(orientations[2].column(2), orientations[1].column(2)) < still;
}

bool shipOutweighs(const Ship* ship, const Ship* other) {
    return ship->hull && ship->hull->efficiency > 0.5f && 5.0 * other->Mass < ship->Mass;
}

double shipMass(const Ship* ship) { return ship->Mass > 0 ? ship->Mass : 1e-30; }

bool ShipResourceIndices(const Ship* ship, const Resource* resource, std::span<int> indices,
                         int& depth) {
    std::ranges::fill(indices, -1);
    depth = 0;
    for (const Resource* node = resource; node; node = node->parent) ++depth;
    if (depth > std::ssize(indices)) {
        debugPrint("Resource (%s) depth (%d) too great for ShipResourceIndices!\n",
                   resource->name.c_str(), depth);
        return false;
    }
    size_t level = size_t(depth);
    for (const Resource* node = resource; node; node = node->parent) {
        const int index = indexAmong(node->parent ? node->parent->children : ship->resources, node);
        if (index < 0) {
            debugPrint("Something wrong getting indices for resource %s\n", node->name.c_str());
            return false;
        }
        indices[--level] = index;
    }
    return true;
}

int shipShieldIndex(const Ship* ship, const Resource* shield) {
    if (!shield) return -1;
    const auto& table = ship->shieldSurfaceSystems;
    const auto found = std::ranges::find(table, shield);
    if (found != table.end()) return int(found - table.begin());
    debugPrint("Shield not found for ship %s\n", ship->name.c_str());
    return -1;
}

void shipSetAIFlags(Ship* ship, Flags<AiFlag> flags) { ship->aiFlags.set(flags); }

Flags<AiFlag> shipClearAIFlags(Ship* ship, Flags<AiFlag> flags) {
    ship->aiFlags.clear(flags);
    return ship->aiFlags;
}

void shipAIPrintActivePlan(Ship* ship) {
    if (const RPlan* root = ship->ai ? ship->ai->planner.root() : nullptr) root->PrintActivePart();
}

void shipMove(Ship* ship) { GetOrMakeShipAI(ship)->MoveShip(); }

void shipNetForcePositionUpdate(Ship* ship) {
    peers().netSendShipMotion(ship, false);
    if (ship->ai && ship->ai->motionSync) shipMotionSyncRebase(*ship->ai->motionSync, ship);
}

void shipAISetTerrainValue(Ship* ship, double value) {
    if (ship) shipAgentMotion(ship).terrainValue = value;
}

double shipAIGetTerrainValue(const Ship* ship) {
    const AgentMotion* agent = shipFindAgentMotion(ship);
    // The ambience asks after the motion step.
    return agent ? std::max(agent->terrainValue, agent->feltTurbulence) : 0;
}
