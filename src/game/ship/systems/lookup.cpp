#include "game/ship/systems/lookup.h"

#include "base/text.h"
#include "game/ship/ship.h"
#include "game/ship/systems/resource.h"

namespace {

ResourceTest withParent(const ResourcePairTest& test) {
    return [&test](const Resource& node) { return node.parent && test(node, *node.parent); };
}

Resource* leafOf(Resource* root, int index) {
    int counter = 0;
    return resourceFindLeafByIndex(root, index, counter);
}

Resource* leafOrRoot(Resource* root, int index) {
    Resource* const leaf = leafOf(root, index);
    return leaf ? leaf : root;
}

}  // namespace

Resource* resourceMatchName(Resource* resource, std::string_view name) {
    return resource && textEqualNoCase(resource->name, name) ? resource : nullptr;
}

Resource* resourceFindInTree(Resource* root, const ResourceTest& test) {
    if (!root || test(*root)) return root;
    for (const auto& child : root->children)
        if (Resource* found = resourceFindInTree(child.get(), test)) return found;
    return nullptr;
}

Resource* shipFindResourceWith(const Ship* ship, const ResourceTest& test) {
    if (!ship) return nullptr;
    for (const auto& root : ship->resources)
        if (Resource* found = resourceFindInTree(root.get(), test)) return found;
    return nullptr;
}

Resource* shipFindResource(const Ship* ship, std::string_view name) {
    return shipFindResourceWith(
        ship, [name](const Resource& node) { return textEqualNoCase(node.name, name); });
}

Resource* resourceFindPairInTree(Resource* root, const ResourcePairTest& test) {
    return resourceFindInTree(root, withParent(test));
}

Resource* shipFindResourcePair(const Ship* ship, const ResourcePairTest& test) {
    return shipFindResourceWith(ship, withParent(test));
}

Resource* shipFindResourceByParent(const Ship* ship, std::string_view name,
                                   std::string_view parentName) {
    return shipFindResourcePair(ship, [&](const Resource& node, const Resource& parent) {
        return textEqualNoCase(node.name, name) && textEqualNoCase(parent.name, parentName);
    });
}

Resource* resourceFindByIndex(Resource* root, int index, int& counter) {
    return resourceFindInTree(root, [&](const Resource&) { return counter++ == index; });
}

Resource* resourceFindLeafByIndex(Resource* root, int index, int& counter) {
    if (!root || root->has(ResourceFlag::damageArea)) return nullptr;
    if (resourceIsLeaf(root)) return counter++ == index ? root : nullptr;
    for (const auto& child : root->children)
        if (Resource* found = resourceFindLeafByIndex(child.get(), index, counter)) return found;
    return nullptr;
}

Resource* shipFindWeaponResource(const Ship* ship, int index) {
    return ship ? leafOf(ship->weaponSystems[0], index) : nullptr;
}

Resource* shipFindWeaponResource2(const Ship* ship, int index) {
    return ship ? leafOrRoot(ship->photons, index) : nullptr;
}

Resource* shipFindWeaponResource5(const Ship* ship, int index) {
    return ship ? leafOrRoot(ship->weaponSystems[4], index) : nullptr;
}
