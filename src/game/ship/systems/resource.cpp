#include "game/ship/systems/resource.h"

#include "base/text.h"
#include "engine3d/scene.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/ship/record.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/damage.h"

#include <algorithm>

namespace {

constexpr size_t longestName = 31;

Resource* childByInitial(const Resource* resource, char initial) {
    if (!resource) return nullptr;
    for (const auto& child : resource->children)
        if (!child->name.empty() && textLower(child->name[0]) == initial) return child.get();
    return nullptr;
}

}  // namespace

Resource::~Resource() {
    if (anim) sceneFree(anim);
    if (activationEvent) eventDelete(activationEvent);
    // The rest of the tree is going too: the marines must not raise one of its shields.
    if (marines) marines->home.reset();
}

std::unique_ptr<Resource> resourceCreate(std::string_view name, Flags<ResourceFlag> flags,
                                         float efficiency, ActivateHandler activateHandler,
                                         UseHandler useHandler) {
    auto resource = std::make_unique<Resource>();
    resource->name = name.substr(0, longestName);
    resource->flags = ResourceFlag::created;
    resource->efficiency = efficiency;
    resource->activateHandler = activateHandler;
    resource->useHandler = useHandler;
    if (flags.has(ResourceFlag::online)) {
        resourceActivate(resource.get());
        resource->charge = resource->maxCharge;
    }
    if (flags.has(ResourceFlag::working)) resourceSetWorking(resource.get());
    return resource;
}

Resource* resourceAttach(std::unique_ptr<Resource> resource, Ship* ship, Resource* parent) {
    resource->ship = ship;
    resource->parent = parent;
    return (parent ? parent->children : ship->resources).emplace_back(std::move(resource)).get();
}

Resource* resourceGetForeChild(const Resource* resource) { return childByInitial(resource, 'f'); }
Resource* resourceGetAftChild(const Resource* resource) { return childByInitial(resource, 'a'); }
Resource* resourceGetPortChild(const Resource* resource) { return childByInitial(resource, 'p'); }
Resource* resourceGetStarboardChild(const Resource* resource) {
    return childByInitial(resource, 's');
}

bool resourceIsLeaf(const Resource* resource) {
    const auto isArea = [](const auto& node) { return node->has(ResourceFlag::damageArea); };
    return resource && !isArea(resource) && std::ranges::all_of(resource->children, isArea);
}

bool resourceIsWithin(const Resource* resource, const Resource* root) {
    while (resource && resource != root) resource = resource->parent;
    return resource != nullptr;
}

bool resourceBlockedByCloak(const Resource* resource) {
    if (!resource || !resource->has(ResourceFlag::cloakBlocked)) return false;
    const Ship* ship = resource->ship;
    if (!ship || !ship->cloak) return false;
    return ship->flags.hasAny(shipCloakStates) || ship->cloak->has(ResourceFlag2::engageRequested);
}

void resourceResetFrame(Resource* resource) {
    if (!resource) return;
    resource->interference = 0;
    resource->flags2.clear(ResourceFlag2::sabotaged);
    for (const auto& child : resource->children) resourceResetFrame(child.get());
}

void resourceAddInterference(Resource* resource, float amount) {
    if (resource) resource->interference = std::clamp(resource->interference + amount, 0.f, 1.f);
}

float resourceGetEfficiency(const Resource* resource) {
    return resource ? resource->efficiency : 0;
}

float resourceGetCondition(const Resource* resource) {
    if (!resource) return 1;
    return std::clamp(std::max(resource->interference, 1 - resource->efficiency), 0.f, 1.f);
}

float resourceGetEffectiveEfficiency(const Resource* resource) {
    if (!resource) return 0;
    return std::min(resource->efficiency, 1 - resource->interference) *
           shipGetCrewEfficiency(resource->ship);
}

void resourceSetRepairPriority(Resource* resource, double weight) {
    if (resource) resource->repairPriority = static_cast<float>(weight);
}

float resourceGetRepairPriority(const Resource* resource) {
    return resource ? resource->repairPriority : 0;
}
