#include "game/ship/systems/repair.h"

#include "game/core/clock.h"
#include "game/ship/lifecycle.h"
#include "game/ship/record.h"
#include "game/ship/statusrules.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/generators.h"
#include "game/ship/systems/messages.h"

#include <algorithm>
#include <utility>

namespace {

constexpr float handlerStep = 0.01f;  // points

bool isRepairable(const Resource& resource) {
    return resource.efficiency > 0 && resource.efficiency < resource.maxEfficiency;
}

void mend(Resource& resource, double points) {
    const float before = resource.efficiency;
    const double gain = points * resourceRepairGain(&resource);
    resource.efficiency =
        std::min(static_cast<float>(static_cast<double>(before) + gain), resource.maxEfficiency);
    if (resource.efficiency != before) sfxResourceStatus(&resource, before, resource.efficiency);
}

// It went down against the captain's will, or hangs on something that runs; and there is power.
bool mayComeBack(const Resource& resource) {
    return resourceHasLiveAncestor(&resource) &&
           static_cast<double>(resourceGetPowerLow(&resource)) <=
               shipTotalPowerOutput(resource.ship);
}

void bringBack(Resource* resource) {
    resourceSetWorking(resource);
    if (!resource->has(ResourceFlag::working)) return;
    {
        const ShipLoadingScope silence;
        resourceActivate(resource);
    }
    const bool online = resource->has(ResourceFlag::online);
    resource->flags.set(ResourceFlag::wasOnline, !online);
    if (online) resourceSayMessage(resource, M_DEFAULT_ONLINE);
}

bool isStepDue(Resource& resource) {
    const float speed = resource.ship->repairSpeedFactor;
    if (speed == 0) return false;
    const auto now = static_cast<double>(clockGetGameTimeLong());
    const double left =
        static_cast<double>(resource.repairRate / speed) - (now - resource.lastRepair);
    if (left > 0) {
        resource.repairTime = static_cast<float>(left);
        return false;
    }
    resource.lastRepair = now;
    return true;
}

}  // namespace

double resourceRepairGain(const Resource* resource) {
    constexpr double hullWork = 0.15;  // plates take longer than what lies behind them
    const double gain = resource->damageModifier;
    return resource == resource->ship->hull ? gain * hullWork : gain;
}

float resourceSumRepairPriority(const ResourceList& nodes) {
    float sum = 0;
    for (size_t i = nodes.size(); i-- > 0;) {
        const auto& node = nodes[i];
        if (isRepairable(*node)) sum += node->repairPriority;
        sum += resourceSumRepairPriority(node->children);
    }
    return sum;
}

void resourceRepairSubtree(Resource* resource, double rate, double seconds, double scale) {
    if (!resource || rate <= 0 || seconds <= 0) return;
    for (const auto& child : resource->children)
        resourceRepairSubtree(child.get(), rate, seconds, scale);
    if (!isRepairable(*resource)) return;
    const double points = static_cast<double>(resource->repairPriority) * rate * seconds * scale;
    mend(*resource, points);
    for (const auto& child : resource->children)
        if (child->efficiency > 0)
            mend(*child, static_cast<double>(child->damageParams.repairFromParent) * points);
}

void resourceRepairList(const ResourceList& nodes, double rate, double seconds, double scale) {
    for (size_t i = nodes.size(); i-- > 0;) {
        const auto& node = nodes[i];
        resourceRepairSubtree(node.get(), rate, seconds, scale);
        resourceRepairList(node->children, rate, seconds, scale);
    }
}

bool resourceRepair(Resource* resource, float amount) {
    if (!resource) return false;
    const bool comesBack =
        !resource->flags.hasAll({ResourceFlag::online, ResourceFlag::switchedOn}) &&
        mayComeBack(*resource);
    const float before = resource->efficiency;
    resource->efficiency = std::max(before + amount * resource->damageModifier, 0.f);
    if (resource->efficiency != before) sfxResourceStatus(resource, before, resource->efficiency);
    if (comesBack) bringBack(resource);
    if (resource->efficiency == 1 && !resource->has(ResourceFlag::destroyed))
        resourceSayMessage(resource, M_DEFAULT_REPAIRED);
    return resource->efficiency >= 1;
}

bool resourceHasLiveAncestor(const Resource* resource) {
    if (!resource) return false;
    return resource->has(ResourceFlag::wasOnline) || resourceIsOnline(resource->parent) ||
           resourceHasLiveAncestor(resource->parent);
}

bool repairDefault(Resource* resource) {
    return isStepDue(*resource) && !resource->has(ResourceFlag::destroyed) &&
           resourceRepair(resource, handlerStep);
}

bool repairLife(Resource* lifeSupport) {
    const bool wasOffline = !resourceIsOnline(lifeSupport);
    const bool whole = repairDefault(lifeSupport);
    if (wasOffline && resourceIsOnline(lifeSupport))
        eventDelete(std::exchange(lifeSupport->ship->lifeSupportEvent, {}));
    return whole;
}

bool repairShields(Resource* shields) {
    if (shields->ship->repairSpeedFactor == 0) return false;
    size_t wholeFacings = 0;
    if (shields->has(ResourceFlag::working))
        for (const auto& facing : shields->children)
            if (facing->efficiency == 1 || repairDefault(facing.get())) ++wholeFacings;
    if (!isStepDue(*shields)) return false;
    if (shields->efficiency < 1) {
        const float gain = shields->repairRate / 1e6f * shields->damageModifier;
        shields->efficiency = std::clamp(shields->efficiency + gain, 0.f, 1.f);
    }
    if (!shields->has(ResourceFlag::working) && mayComeBack(*shields)) resourceActivate(shields);
    return shields->efficiency >= 1 && wholeFacings == shields->children.size();
}
