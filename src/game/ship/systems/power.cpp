#include "game/ship/systems/power.h"

#include "base/state.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/generators.h"
#include "game/world/galaxy/terrain.h"

#include <algorithm>
#include <array>
#include <tuple>
#include <utility>
#include <vector>

namespace {

struct Request {
    float amount;
    Resource* resource;
    bool isMinimum;  // with less of it the system doesn't work at all, and it stands alone
};

// Kept from pass to pass for its memory only. No script runs between filling and serving it.
struct Buckets {
    std::array<std::vector<Request>, lowestPowerPriority + 1> byPriority;
};
ProgramState<Buckets> buckets;

int clampPriority(int priority) { return std::clamp(priority, 0, lowestPowerPriority); }

bool asksForPower(const Resource& resource) {
    return resource.has(ResourceFlag::switchedOn) || resource.activationEvent;
}

// --- Handing the power out

void queueRequest(int priority, const Request& request) {
    buckets->byPriority[static_cast<size_t>(clampPriority(priority))].push_back(request);
}

void OrganizePowerRequestsViaBucketsAux(Resource& resource) {
    resource.receivedPower = 0;
    const float wanted = resourceGetWantedPower(&resource);
    if (wanted <= 0) return;
    const float low = resourceGetPowerLow(&resource);
    // The shields of a ship stand or fall together: marines wait for that.
    const bool isShield = resource.parent && resource.parent == resource.ship->shields;
    queueRequest(resource.powerLowPriority,
                 {std::min(wanted, low), &resource, wanted >= low && !isShield});
    if (wanted > low)
        queueRequest(resource.abovePowerLowPriority, {wanted - low, &resource, false});
}

// Whether a system would get less than it needs to work if all got this fraction.
bool leavesOneDark(const std::vector<Request>& bucket, double fraction) {
    return std::ranges::any_of(bucket, [&](const Request& minimum) {
        double asked = 0;
        for (const Request& request : bucket)
            if (request.resource == minimum.resource) asked += static_cast<double>(request.amount);
        return minimum.isMinimum && asked * fraction < static_cast<double>(minimum.amount);
    });
}

// When power runs short, all requests of a bucket get the same fraction. But if that is too little
// for some to work, they would all fail for want of a little: then the minimums come first, the
// smallest before the others, as far as they can be met. Repairs go before them all: without them
// the generators would never give more. Returns what is left.
double serveBucket(std::vector<Request>& bucket, double available) {
    // Requests that add up to all there is may exceed it by their rounding. Nobody fails for that.
    constexpr double rounding = 0.001;
    double asked = 0;
    for (const Request& request : bucket) asked += static_cast<double>(request.amount);
    const bool isEnough = asked <= available + rounding;
    if (!isEnough && leavesOneDark(bucket, available / asked)) {
        std::ranges::stable_sort(bucket, {}, [](const Request& request) {
            const bool repairs = request.resource == request.resource->ship->damageControl;
            return std::tuple(!request.isMinimum, !repairs, request.amount);
        });
        for (Request& request : bucket) {
            const double amount = static_cast<double>(request.amount);
            if (!request.isMinimum || amount > available) break;
            request.resource->receivedPower += std::exchange(request.amount, 0.0f);
            available -= amount;
            asked -= amount;
        }
    }
    const double fraction = isEnough ? 1 : available / asked;
    for (const Request& request : bucket)
        request.resource->receivedPower +=
            static_cast<float>(static_cast<double>(request.amount) * fraction);
    return isEnough ? std::max(available - asked, 0.0) : 0;
}

void powerDistributeBuckets(Ship& ship) {
    double available = shipTotalPowerOutput(&ship);
    for (auto& bucket : buckets->byPriority) {
        if (bucket.empty()) continue;
        if (available > 0) available = serveBucket(bucket, available);
        bucket.clear();
    }
    ship.unallocatedPower = static_cast<float>(available);
}

// The priority system and its children go first for the length of a scope. They end with both
// priorities at the upper part's.
class ServedFirst {
public:
    explicit ServedFirst(Resource* resource) {
        if (!resource) return;
        promote(*resource);
        for (const auto& child : resource->children) promote(*child);
    }
    ~ServedFirst() {
        for (const auto& [resource, least, above] : before_) {
            resourceSetPowerLowPriority(resource, least);
            resourceSetAbovePowerLowPriority(resource, above);
        }
    }
    ServedFirst(const ServedFirst&) = delete;

private:
    void promote(Resource& resource) {
        before_.push_back({&resource, resource.powerLowPriority, resource.abovePowerLowPriority});
        resourceSetPriorities(&resource, 0);
    }

    struct Before {
        Resource* resource;
        int least, above;
    };
    std::vector<Before> before_;
};

// --- What each system makes of its share

struct Supply {
    bool enough;
    bool newly;  // enough, for a system that was offline
    bool terrainOk;
};

ResourceProblems problemsOf(bool powered, bool scriptAccepted, const Supply& supply) {
    ResourceProblems problems;
    problems.set(ResourceProblem::noPower, !powered);
    problems.set(ResourceProblem::scriptRefused, !scriptAccepted);
    problems.set(ResourceProblem::terrainFailure, !supply.terrainOk);
    return problems;
}

// Script and hook are asked in the first pass after switching on, and whenever power arrives.
bool consentsToRun(Resource& resource, const Supply& supply) {
    const bool activating = resource.has(ResourceFlag2::activating);
    if (!activating && !supply.newly) return true;
    const bool accepted = resourceRunActivateScript(&resource, ScriptStage::ask);
    const ResourceProblems problems = problemsOf(supply.enough, accepted, supply);
    if (activating) {
        const auto hook = resource.onActivationResult;
        const bool allowed = !hook || hook(&resource, supply.newly, problems);
        resource.flags.clear(ResourceFlag::wasOnline);
        return allowed && accepted;
    }
    const auto hook =
        resource.has(ResourceFlag::wasOnline) ? resource.onRepowered : resource.onPowered;
    return (!hook || hook(&resource, problems)) && accepted;
}

void settleOnline(Resource& resource, const Supply& supply) {
    if (!resource.has(ResourceFlag::switchedOn)) return resourceGoOffline(&resource);
    if (resource.has(ResourceFlag::online) && !supply.enough &&
        !resource.has(ResourceFlag2::activating)) {
        if (resource.onPowerLost) resource.onPowerLost(&resource);
        return resourceGoOffline(&resource);
    }
    const bool consents = consentsToRun(resource, supply);
    if (!consents || !supply.enough || !supply.terrainOk || !resource.has(ResourceFlag::switchedOn))
        return resourceGoOffline(&resource);
    if (resource.has(ResourceFlag::online)) return;
    resource.flags.set(ResourceFlag::online);
    resourceRunActivateScript(&resource, ScriptStage::on);
}

bool consentsToEngage(Resource& resource, bool online, const Supply& supply) {
    const bool requested = resource.has(ResourceFlag2::engageRequested);
    if (!requested && !supply.newly) return true;
    const bool accepted = resourceRunUseScript(&resource, ScriptStage::ask);
    const auto hook = requested                                    ? resource.onEngageRequest
                      : resource.has(ResourceFlag2::altEngageHook) ? resource.onEngagePoweredAlt
                                                                   : resource.onEngagePowered;
    const bool allowed = !hook || hook(&resource, problemsOf(online, accepted, supply));
    if (requested) resource.flags2.clear(ResourceFlag2::altEngageHook);
    return allowed && accepted;
}

void settleEngagement(Resource& resource, const Supply& supply) {
    if (!resource.has(ResourceFlag2::engageWanted)) {
        resourceDisengage(&resource);
        resource.flags2.clear(ResourceFlag2::altEngageHook);
        return;
    }
    const bool online = resource.has(ResourceFlag::online);
    const bool consents = consentsToEngage(resource, online, supply);
    if (!consents || !online || !supply.terrainOk || !resource.has(ResourceFlag2::engageWanted))
        return resourceDisengage(&resource);
    if (resource.has(ResourceFlag2::engaged)) return;
    resourceRunUseScript(&resource, ScriptStage::on);
    resource.flags2.set(ResourceFlag2::engaged);
}

int alertAskedBy(const Resource& resource) {
    if (!resource.has(ResourceFlag::online)) return 0;
    if (resource.has(ResourceFlag::RedAlert)) return 2;
    return resource.has(ResourceFlag::YellowAlert) ? 1 : 0;
}

void resourceApplyPower(Resource& resource, const PowerFrame& frame) {
    if (resource.flags.hasAll({ResourceFlag::online, ResourceFlag::switchedOn}))
        resource.flags.set(ResourceFlag::wasOnline);
    const bool enough = resource.receivedPower >= resourceGetPowerLow(&resource);
    const Supply supply{.enough = enough,
                        .newly = enough && !resource.has(ResourceFlag::online),
                        .terrainOk = spaceCheckSystemFailure(&resource, true)};
    settleOnline(resource, supply);
    settleEngagement(resource, supply);

    resource.flags2.clear({ResourceFlag2::activating, ResourceFlag2::engageRequested});
    if (resource.onEngagedTick &&
        resource.flags2.hasAny({ResourceFlag2::engaged, ResourceFlag2::engageWanted}))
        resource.onEngagedTick(&resource);
    if (!supply.terrainOk) resourceDeactivate(&resource);
    resource.ship->alertState = std::max(resource.ship->alertState, alertAskedBy(resource));
    resourceUpdateOutput(&resource, frame);
}

void setRequest(Resource* resource, double value, bool isOutput) {
    if (!resource) return;
    resource->powerRequest = static_cast<float>(value);
    resource->flags.set(ResourceFlag::requestIsOutput, isOutput);
}

double between(double low, double high, double fraction) {
    if (fraction < 0) return 0;
    return fraction >= 1 ? high : low + fraction * (high - low);
}

}  // namespace

void resourceSetPowerRequest(Resource* resource, double power) {
    setRequest(resource, power, false);
}

void resourceSetPowerRequestLocked(Resource* resource, double output) {
    setRequest(resource, output, true);
}

void resourceSetPowerFraction(Resource* resource, double fraction) {
    resourceSetPowerRequest(
        resource, between(resourceGetPowerLow(resource), resourceGetPowerHigh(resource), fraction));
}

void resourceSetPowerFromOutputFraction(Resource* resource, double fraction) {
    resourceSetPowerRequestLocked(resource, between(resourceGetOutputLow(resource),
                                                    resourceGetOutputHigh(resource), fraction));
}

float resourceGetPowerRequest(const Resource* resource) {
    return resource ? resource->powerRequest : 0;
}

float resourceGetPowerFraction(const Resource* resource) {
    const float low = resourceGetPowerLow(resource), high = resourceGetPowerHigh(resource);
    if (!resource || !asksForPower(*resource) || resource->powerRequest < low) return -1;
    return high == low ? 0 : (resource->powerRequest - low) / (high - low);
}

float resourceGetWantedPower(const Resource* resource) {
    if (!resource || !asksForPower(*resource) || resource->has(ResourceFlag::destroyed)) return 0;
    if (resourceBlockedByCloak(resource)) return 0;
    float wanted = resource->powerRequest;
    if (resource->has(ResourceFlag::requestIsOutput))
        wanted = static_cast<float>(resourcePowerForOutput(resource, wanted));
    return wanted > 0 ? wanted : 0;
}

void resourceSetPriorities(Resource* resource, int priority) {
    resourceSetPowerLowPriority(resource, priority);
    resourceSetAbovePowerLowPriority(resource, priority);
}

void resourceSetPowerLowPriority(Resource* resource, int priority) {
    if (resource) resource->powerLowPriority = clampPriority(priority);
}

void resourceSetAbovePowerLowPriority(Resource* resource, int priority) {
    if (resource) resource->abovePowerLowPriority = clampPriority(priority);
}

int resourceGetPowerLowPriority(const Resource* resource) {
    return resource ? resource->powerLowPriority : 0;
}

int resourceGetAbovePowerLowPriority(const Resource* resource) {
    return resource ? resource->abovePowerLowPriority : 0;
}

void shipSetPriorityResource(Ship* ship, Resource* resource) {
    if (ship) ship->priorityResource = resource;
}

void shipAllocatePower(Ship* ship) {
    if (ship->flags.has(ShipState::hidden) && ship->flags2.has(ShipState2::carriedFighter)) return;
    const ServedFirst servedFirst(ship->priorityResource);
    resourceForEach(ship->resources, OrganizePowerRequestsViaBucketsAux);
    powerDistributeBuckets(*ship);
    const PowerFrame frame = shipGetPowerFrame(ship);
    resourceForEach(ship->resources, [&frame](Resource& node) { resourceApplyPower(node, frame); });
    ship->firstPowerPassDone = true;
    ship->flags2.clear(ShipState2::aiAllocatedPower);
}

void resourceSettleEngagement(Resource* resource) {
    if (!resource || !resource->has(ResourceFlag2::engageRequested)) return;
    settleEngagement(*resource, {.enough = true, .newly = false, .terrainOk = true});
    resource->flags2.clear(ResourceFlag2::engageRequested);
}
