#include "game/ai/power/usable.h"

#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/generators.h"

bool resourceBelowLimit(const Resource* resource) {
    return resource && !resource->has(ResourceFlag::destroyed) &&
           resourceGetCondition(resource) < resource->outputParams.dhigh;
}

bool resourceBelowLimitAndOn(const Resource* resource) {
    return resourceBelowLimit(resource) && resourceIsOnline(resource);
}

bool resourceActivationPendingOrOn(const Resource* resource) {
    return resource && (resource->activationEvent || resource->has(ResourceFlag::switchedOn));
}

double resourceCombinedLevel(const Resource* resource) {
    if (!resource) return 0;
    const double capacity = resourceGetMaxCharge(resource);
    return resourceGetChargedOutput(resource) +
           (capacity > 0 ? resourceGetCharge(resource) / capacity : 0) + resource->efficiency;
}

double shipPowerFraction(const Ship* ship) {
    const double full = ship->totalMaxPower > 0 ? shipTotalMaxPower(ship) : 0;
    if (!(full > 0)) return 0;
    double output = 0;
    for (const auto& generator : ship->generators)
        if (generator) output += generatorCurrentOutput(&*generator);
    return output / full;
}
