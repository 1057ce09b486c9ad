// Finding a system in a ship's tree. All searches go in pre-order: a node, then all below it, then
// its next sibling. Names count in any letter case.
#pragma once

#include "game/names.h"

#include <functional>
#include <string_view>

using ResourceTest = std::function<bool(const Resource&)>;

Resource* resourceMatchName(Resource* resource, std::string_view name);  // it, or null
Resource* resourceFindInTree(Resource* root, const ResourceTest& test);
Resource* shipFindResourceWith(const Ship* ship, const ResourceTest& test);
Resource* shipFindResource(const Ship* ship, std::string_view name);

// The same, for systems that have a parent.
using ResourcePairTest = std::function<bool(const Resource&, const Resource& parent)>;
Resource* resourceFindPairInTree(Resource* root, const ResourcePairTest& test);
Resource* shipFindResourcePair(const Ship* ship, const ResourcePairTest& test);
Resource* shipFindResourceByParent(const Ship* ship, std::string_view name,
                                   std::string_view parentName);

// The node or leaf at this place. The counter starts at 0 and runs on from one root to the next.
Resource* resourceFindByIndex(Resource* root, int index, int& counter);
Resource* resourceFindLeafByIndex(Resource* root, int index, int& counter);

// The n-th weapon of the first group, of "Photons" and of the fifth group. When there is none, the
// first gives null and the other two their group's system.
Resource* shipFindWeaponResource(const Ship* ship, int index);
Resource* shipFindWeaponResource2(const Ship* ship, int index);
Resource* shipFindWeaponResource5(const Ship* ship, int index);
