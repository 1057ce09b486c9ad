// A ship's system, a node in the tree of all its systems.
#pragma once

#include "base/ref.h"
#include "game/names.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

struct StatusRule;
struct StatusRules;

struct Resource : Referable {
    std::string name;
    Ship* ship = nullptr;
    Resource* parent = nullptr;
    std::vector<std::unique_ptr<Resource>> children;
    int kind = 0;
    bool paintable = false;  // though it belongs to a family that isn't
    float efficiency = 1, interference = 0, receivedPower = 0;
    float charge = 0, maxCharge = 0;
    bool online = true;
    bool damageArea = false;  // a place of the hull where it can be hit, not a part of it
    std::function<void(Resource& resource, int kind, float amount)> damageHandler;

    // What the crew says of it, see statusrules.h.
    const StatusRules* statusRules = nullptr;
    const StatusRule* statusRuleLast = nullptr;
    double statusRuleTime = 0;
};

void resourceAddInterference(Resource* resource, float amount);
float resourceGetReceivedPower(const Resource* resource);
// The node at this place of the subtree in preorder; the counter starts at 0.
Resource* resourceFindByIndex(Resource* resource, int index, int& counter);
float resourceGetChargeFraction(const Resource* resource);
