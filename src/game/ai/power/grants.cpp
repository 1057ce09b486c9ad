#include "game/ai/power/grants.h"

#include "game/ai/power/usable.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/power.h"

#include <algorithm>
#include <vector>

namespace {

bool refuse(Resource* resource, const PowerBudget& budget) {
    if (budget.enforce) resourceSetPowerRequest(resource, 0);
    return false;
}

// One that is off waits for some more than its minimum, or it would flicker whenever another system
// takes a little more or less.
double powerToRun(const Resource* resource) {
    constexpr double spare = 10;
    return resourceLeastPower(resource) + (resourceIsOnline(resource) ? 0 : spare);
}

// It is on, could work, and has had no grant since the last reset.
bool waitsForMinimum(const Resource* resource) {
    return resource->powerLowPriority == lowestPowerPriority &&
           resourceActivationPendingOrOn(resource) && resourceBelowLimit(resource) &&
           !resourceBlockedByCloak(resource);
}

// A target below the minimum gives power back, but never more than the minimum has cost.
void grantAboveMinimum(Resource* resource, PowerBudget& budget, double target, double available) {
    const double least = resourceLeastPower(resource);
    const double extra = std::min(available, std::max(target, 0.0) - least);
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
    if (resource && waitsForMinimum(resource))
        budget.reserved = std::max(budget.reserved - powerToRun(resource), 0.0);
    if (!resourceBelowLimit(resource) || (budget.enforce && powerToRun(resource) > budget.left))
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
    grantAboveMinimum(resource, budget, target, budget.left);
    return true;
}

bool powerGrantExtra(Resource* resource, PowerBudget& budget, double target) {
    if (!resourceBelowLimit(resource) || resourceBlockedByCloak(resource) || !budget.enforce ||
        budget.left <= budget.reserved)
        return false;
    grantAboveMinimum(resource, budget, target, budget.left - budget.reserved);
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

double shipPowerToRun(const Ship* ship) {
    double sum = 0;
    resourceForEach(ship->resources, [&](const Resource& system) {
        if (waitsForMinimum(&system)) sum += powerToRun(&system);
    });
    return sum;
}

void shipServeUngranted(Ship* ship, PowerBudget& budget) {
    std::vector<Resource*> waiting, running;
    resourceForEach(ship->resources, [&](Resource& system) {
        if (resourceLeastPower(&system) > 0 && waitsForMinimum(&system)) waiting.push_back(&system);
    });
    std::ranges::stable_sort(waiting, {}, resourceLeastPower);
    for (Resource* system : waiting) {
        if (powerToRun(system) > budget.left) {
            refuse(system, budget);
            continue;
        }
        budget.left -= resourceLeastPower(system);
        running.push_back(system);
    }
    for (Resource* system : running) {
        const double least = resourceLeastPower(system), asked = resourceGetWantedPower(system);
        const double more = std::clamp(asked - least, 0.0, budget.left);
        if (least + more != asked) resourceSetPowerRequest(system, least + more);
        budget.left -= more;
    }
}
