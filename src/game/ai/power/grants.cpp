#include "game/ai/power/grants.h"

#include <algorithm>

#include "game/ai/power/usable.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/power.h"

namespace {

bool refuse(Resource* resource, const PowerBudget& budget) {
    if (budget.enforce) resourceSetPowerRequest(resource, 0);
    return false;
}

// A target below the minimum gives power back, but never more than the minimum has cost.
void grantAboveMinimum(Resource* resource, PowerBudget& budget, double target) {
    const double least = resourceLeastPower(resource);
    const double extra = std::min(budget.left, std::max(target, 0.0) - least);
    budget.left -= extra;
    ++budget.counter;
    if (!budget.enforce) return;
    resourceSetPowerRequest(resource, least + extra);
    resourceSetAbovePowerLowPriority(resource, budget.counter);
}

}  // namespace

double resourceLeastPower(const Resource* resource) {
    return std::max(resourceGetPowerLow(resource), 0.f);
}

bool powerGrantMinimum(Resource* resource, PowerBudget& budget) {
    const double least = resourceLeastPower(resource);
    if (!resourceBelowLimit(resource) || (budget.enforce && least > budget.left))
        return refuse(resource, budget);
    if (!resourceBlockedByCloak(resource)) budget.left -= least;
    budget.counter += 2;
    if (!budget.enforce) return true;

    if (!resource->has(ResourceFlag::damageArea)) {
        resourceSetPowerLowPriority(resource, budget.counter - 1);
        resourceSetAbovePowerLowPriority(resource, budget.counter);
    }
    resourceSetPowerRequest(resource, least);
    if (resourceActivationPendingOrOn(resource)) return true;
    const Ref<Resource> stillThere = resource;
    resourceActivate(resource);
    return stillThere.get() != nullptr;
}

bool powerGrantUpTo(Resource* resource, PowerBudget& budget, double target) {
    if (!resource || resourceBlockedByCloak(resource)) return refuse(resource, budget);
    if (!powerGrantMinimum(resource, budget)) return false;
    grantAboveMinimum(resource, budget, target);
    return true;
}

bool powerGrantExtra(Resource* resource, PowerBudget& budget, double target) {
    if (!resource || resourceBlockedByCloak(resource) || resource->has(ResourceFlag::destroyed) ||
        !budget.enforce || budget.left <= 0)
        return false;
    grantAboveMinimum(resource, budget, target);
    return true;
}

bool powerGrantRest(Resource* resource, PowerBudget& budget) {
    return powerGrantExtra(resource, budget, resourceGetPowerHigh(resource));
}

bool resourceGrantExtraIfFunctional(Resource* resource, PowerBudget& budget) {
    return resourceBelowLimit(resource) && powerGrantRest(resource, budget);
}

void resourceTopUpRequest(Resource* resource, PowerBudget& budget, double target) {
    if (!resourceBelowLimit(resource) || !budget.enforce) return;
    const double cap = std::min<double>(target, resourceGetPowerHigh(resource));
    const double more = std::min(budget.left, cap - resource->powerRequest);
    if (more <= 0) return;
    resourceSetPowerRequest(resource, resource->powerRequest + more);
    budget.left -= more;
}

void resourceTreeResetPriority(Resource* resource) {
    for (const auto& child : resource->children) resourceTreeResetPriority(child.get());
    resourceSetPriorities(resource, lowestPowerPriority);
}

void shipResetPowerPriorities(Ship* ship) {
    shipSetPriorityResource(ship, nullptr);
    ship->flags2.set(ShipState2::aiAllocatedPower);
    for (const auto& system : ship->resources) resourceTreeResetPriority(system.get());
}
