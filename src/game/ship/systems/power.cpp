#include "game/ship/systems/power.h"

#include "base/state.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/generators.h"
#include "game/world/galaxy/terrain.h"

#include <algorithm>
#include <array>
#include <span>
#include <tuple>
#include <utility>
#include <vector>

namespace {

struct Request {
    Resource* resource;
    double amount;
    double minimum;  // with less of it the system doesn't work at all; 0 if it can't anyway

    bool isShield() const {
        return resource->parent && resource->parent == resource->ship->shields;
    }
};
using Bucket = std::vector<Request>;

// Kept from pass to pass for its memory only. No script runs between filling and serving it.
struct Buckets {
    std::array<Bucket, lowestPowerPriority + 1> byPriority;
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
    const double wanted = resourceGetWantedPower(&resource), low = resourceGetPowerLow(&resource);
    if (wanted <= 0) return;
    const double minimum = wanted < low ? 0 : low;
    const int first = resource.powerLowPriority, then = resource.abovePowerLowPriority;
    if (first == then || wanted <= low) return queueRequest(first, {&resource, wanted, minimum});
    queueRequest(first, {&resource, low, minimum});
    queueRequest(then, {&resource, wanted - low, 0});
}

double sumOf(std::span<const Request> requests, double Request::*part) {
    double sum = 0;
    for (const Request& request : requests) sum += request.*part;
    return sum;
}

void give(const Request& request, double power) {
    request.resource->receivedPower += static_cast<float>(power);
}

// Repairs come first, since without them hurt generators would never give more, and then the air.
// Of the others, whoever needs least is served first. The shields of a ship stand or fall together,
// as marines wait for that, and those that fall leave their power to the others. Returns what is
// left.
double serveMinimums(Bucket& bucket, double available) {
    std::ranges::stable_sort(bucket, {}, [](const Request& request) {
        const Ship& ship = *request.resource->ship;
        return std::tuple(request.isShield(), request.resource != ship.damageControl,
                          request.resource != ship.lifeSupport, request.minimum);
    });
    const auto serve = [&](Request& request) {
        give(request, request.minimum);
        available -= request.minimum;
        request.amount -= std::exchange(request.minimum, 0);
    };
    const auto shields = std::ranges::find_if(bucket, &Request::isShield);
    for (Request& request : std::span(bucket.begin(), shields))
        if (request.minimum <= available) serve(request);
    if (sumOf({shields, bucket.end()}, &Request::minimum) > available)
        bucket.erase(shields, bucket.end());
    else
        std::for_each(shields, bucket.end(), serve);
    return available;
}

// When power runs short, all requests of a bucket get the same fraction, unless that is too little
// for one to work: then the minimums come first. Returns what is left.
double serveBucket(Bucket& bucket, double available) {
    // Requests that add up to all there is may exceed it by their rounding. Nobody fails for that.
    constexpr double rounding = 0.001;
    const auto shareOut = [&] {
        const double asked = sumOf(bucket, &Request::amount);
        return asked <= available + rounding ? 1 : available / asked;
    };
    double fraction = shareOut();
    if (std::ranges::any_of(bucket, [&](const Request& request) {
            return request.amount * fraction < request.minimum;
        })) {
        available = serveMinimums(bucket, available);
        fraction = shareOut();
    }
    for (const Request& request : bucket) give(request, request.amount * fraction);
    return fraction < 1 ? 0 : std::max(available - sumOf(bucket, &Request::amount), 0.0);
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

// The priority system and its children go first for the length of a scope.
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

bool resourceCouldRun(Resource* resource) {
    if (!resource || resource->has(ResourceFlag::destroyed)) return false;
    Ship& ship = *resource->ship;
    // The next pass is tried out, and all that it changes put back.
    std::vector<std::pair<Resource*, float>> received;
    resourceForEach(ship.resources,
                    [&](Resource& node) { received.emplace_back(&node, node.receivedPower); });
    const float unallocated = ship.unallocatedPower, request = resource->powerRequest;
    const auto flags = resource->flags;
    const float least = resourceGetPowerLow(resource);
    resource->flags.set(ResourceFlag::switchedOn);
    setRequest(resource, least, false);
    {
        const ServedFirst servedFirst(resource->parent ? resource->parent : resource);
        resourceForEach(ship.resources, OrganizePowerRequestsViaBucketsAux);
        powerDistributeBuckets(ship);
    }
    const bool could = resource->receivedPower >= least;
    for (const auto& [node, power] : received) node->receivedPower = power;
    ship.unallocatedPower = unallocated;
    resource->powerRequest = request;
    resource->flags = flags;
    return could;
}

void resourceSettleEngagement(Resource* resource) {
    if (!resource || !resource->has(ResourceFlag2::engageRequested)) return;
    settleEngagement(*resource, {.enough = true, .newly = false, .terrainOk = true});
    resource->flags2.clear(ResourceFlag2::engageRequested);
}
