#include "game/station/frame/systems.h"

#include "game/screen/namedwindows.h"
#include "game/ship/record.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/resource.h"

namespace {

std::vector<Resource*> visibleOf(const ResourceList& systems) {
    std::vector<Resource*> visible;
    for (const auto& system : systems)
        if (!system->has(ResourceFlag::hidden)) visible.push_back(system.get());
    return visible;
}

}  // namespace

std::vector<Resource*> stationCollectVisible(const Ship* ship) {
    return ship ? visibleOf(ship->resources) : std::vector<Resource*>();
}

std::vector<Resource*> resourceCollectChildren(const Resource* resource) {
    return resource ? visibleOf(resource->children) : std::vector<Resource*>();
}

int resourceEfficiencyColor(const Resource* resource) {
    const float efficiency = resourceGetEfficiency(resource);
    return nwinColorIndex(efficiency < 0.75f, efficiency >= 0.5f, 0);
}

void resourceSwitchByPowerLow(Resource* resource, float power) {
    resourceGetPowerLow(resource) > power ? resourceTurnOff(resource) : resourceTurnOn(resource);
}
