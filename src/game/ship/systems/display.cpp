#include "game/ship/systems/display.h"

#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"

#include <algorithm>
#include <climits>

namespace {

bool isSystem(const std::unique_ptr<Resource>& node) {
    return !node->has(ResourceFlag::damageArea);
}

// A system with children is in the state of the best of them.
bool showsAs(const Resource* resource, ResourceFlag flag) {
    if (!resource) return false;
    if (resource->children.empty()) return resource->has(flag);
    return std::ranges::any_of(resource->children,
                               [flag](auto& child) { return isSystem(child) && child->has(flag); });
}

const Resource* firstLeaf(const Resource* resource) {
    const auto child = std::ranges::find_if(resource->children, isSystem);
    return child == resource->children.end() ? resource : firstLeaf(child->get());
}

template <class Range>
int placeIn(const Range& range, const Resource* resource) {
    const auto found = std::ranges::find_if(
        range, [resource](const auto& node) { return std::to_address(node) == resource; });
    return found == range.end() ? -1 : static_cast<int>(found - range.begin());
}

}  // namespace

int resourceOutputPercent(const Resource* resource) {
    if (!resourceHasOnlineChild(resource)) return 0;
    double fraction = resource->output;
    const double low = resourceGetOutputLow(resource);
    if (resource != resource->ship->ecm && low != 0) fraction /= low;
    return static_cast<int>(std::clamp(fraction * 100, 0.0, double{INT_MAX}));
}

bool resourceHasActiveChild(const Resource* resource) {
    return showsAs(resource, ResourceFlag::switchedOn);
}

bool resourceHasOnlineChild(const Resource* resource) {
    return showsAs(resource, ResourceFlag::online);
}

int resourcePowerLevelStep(const Resource* resource) {
    const float power = resourceGetReceivedPower(resource), low = resourceGetPowerLow(resource);
    if (power < low || power <= 0) return 0;
    const float range = resourceGetPowerHigh(resource) - low;
    int step = 1;
    for (const float limit : {0.24f, 0.49f, 0.74f, 0.99f}) {
        if (power <= low + limit * range) break;
        ++step;
    }
    return step;
}

int resourceDisplayIndex(const Resource* resource) {
    if (!resource) return -1;
    if (resourceIsWithin(resource, resource->ship->shields))
        return resource->parent ? placeIn(resource->parent->children, resource) : -1;
    const WeaponMount* mount = firstLeaf(resource)->mount;
    return mount && mount->group ? placeIn(mount->group->arcSystems, resource) : -1;
}
