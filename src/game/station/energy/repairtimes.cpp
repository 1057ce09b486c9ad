#include "game/station/energy/repairtimes.h"

#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/ship/life/player.h"
#include "game/ship/record.h"
#include "game/ship/systems/resource.h"
#include "game/station/frame/systems.h"

#include <algorithm>

namespace {

constexpr float fastest = 500;  // ms
constexpr int restoreSteps = 4, resetSteps = 3;

struct Place {
    bool locked = false;
    std::optional<float> savedTime;
};

struct Allocation {
    std::vector<Ref<Resource>> tracked;
    std::vector<Place> places;  // at least as many
    bool saved = false, hold = false;
    int restoreCountdown = 0, resetCountdown = 0;
};
ProgramState<Allocation> state;

float slowest(const Resource& system) { return 3 * system.defaultRepairRate; }

void list(const Ship* ship) {
    state->tracked.clear();
    for (Resource* const system : stationCollectVisible(ship))
        if (resourceIsRepairTracked(system)) state->tracked.emplace_back(system);
    state->places.resize(std::max(state->places.size(), state->tracked.size()));
}

template <class Visit>
void forEachListed(Visit visit) {
    for (size_t i = 0; i < state->tracked.size(); ++i)
        if (state->tracked[i]) visit(*state->tracked[i], state->places[i]);
}

Place* placeOf(const Resource* resource) {
    Place* found = nullptr;
    forEachListed([&](const Resource& system, Place& place) {
        if (&system == resource) found = &place;
    });
    return found;
}

std::vector<Resource*> unlockedBut(const Resource* excepted) {
    std::vector<Resource*> systems;
    forEachListed([&](Resource& system, const Place& place) {
        if (!place.locked && &system != excepted) systems.push_back(&system);
    });
    return systems;
}

// Adds the time to the others in equal parts. Returns the parts of those that reached a limit, or
// nothing when they have no room for it together.
std::optional<float> repairAllocSpread(const Resource* moved, float time) {
    const std::vector<Resource*> others = unlockedBut(moved);
    float room = 0;
    for (const Resource* const other : others)
        room += (time > 0 ? slowest(*other) : fastest) - other->repairRate;
    if (!(time > 0 && room > time) && !(time < 0 && room < time)) return {};

    const float part = time / float(others.size());
    float unplaced = 0;
    for (Resource* const other : others) {
        const float wanted = other->repairRate + part;
        other->repairRate = wanted < fastest ? fastest : std::min(wanted, slowest(*other));
        if (other->repairRate != wanted) unplaced += part;
        for (Resource* const child : resourceCollectChildren(other))
            child->repairRate = other->repairRate;
    }
    return unplaced;
}

void returnToBaseTimes() {
    forEachListed([](Resource& system, Place& place) {
        place.locked = false;
        system.repairRate = system.defaultRepairRate;
    });
    repairAllocNormalize();
}

}  // namespace

bool resourceIsRepairTracked(const Resource* resource) {
    return resource && (textEqualNoCase(resource->name, "shields") ||
                        resource->has(ResourceFlag::damagePainted) ||
                        std::ranges::any_of(resource->children, [](const auto& child) {
                            return resourceIsRepairTracked(child.get());
                        }));
}

void repairAllocInit(const Ship* ship) {
    debugPrint("initing DC\n");
    list(ship);
}

void repairAllocExit() {
    debugPrint("exiting DC\n");
    state->tracked.clear();
}

void repairAllocStep() {
    if (state->restoreCountdown > 0 && --state->restoreCountdown == 0) state->hold = false;
    if (state->resetCountdown > 0) {
        --state->resetCountdown;
        returnToBaseTimes();
    }
    forEachListed([](Resource& system, Place& place) {
        if (!system.has(ResourceFlag::destroyed)) return;
        place.locked = false;
        if (system.repairRate != fastest) repairAllocSliderChanged(&system, 0);
    });
}

void repairAllocReset() { state->resetCountdown = resetSteps; }

void repairAllocSliderChanged(Resource* resource, float fraction) {
    const Place* const place = placeOf(resource);
    if (!place || place->locked) return;
    if (resource->has(ResourceFlag::destroyed)) fraction = 0;
    const float target = (slowest(*resource) - fastest) * (1 - fraction) + fastest;
    if (const auto unplaced = repairAllocSpread(resource, resource->repairRate - target))
        resource->repairRate = target - *unplaced;
    repairAllocNormalize();
}

void repairAllocSetFraction(Resource* resource, float fraction) {
    if (!resource) return;
    if (!state->tracked.empty()) return repairAllocSliderChanged(resource, fraction);
    list(resource->ship);
    repairAllocSliderChanged(resource, fraction);
    state->tracked.clear();
}

void repairAllocSetLocked(const Resource* resource, bool locked) {
    if (Place* const place = placeOf(resource)) place->locked = locked;
}

bool repairAllocIsLocked(std::string_view name) {
    bool locked = false;
    forEachListed([&](const Resource& system, const Place& place) {
        locked = locked || (place.locked && textEqualNoCase(system.name, name));
    });
    return locked;
}

void repairAllocNormalize() {
    state->saved = true;
    float missing = 0;
    forEachListed([&](const Resource& system, const Place&) {
        missing += system.defaultRepairRate - system.repairRate;
    });
    if (const std::vector<Resource*> free = unlockedBut(nullptr); !free.empty()) {
        Resource* const taker = missing > 0 ? std::ranges::min(free, {}, &Resource::repairRate)
                                            : std::ranges::max(free, {}, &Resource::repairRate);
        taker->repairRate += missing;
    }
    if (state->hold) return;
    forEachListed(
        [](const Resource& system, Place& place) { place.savedTime = system.repairRate; });
}

void engineeringResetRepairAllocation() {
    std::ranges::fill(state->places, Place{});
    state->saved = false;
}

void engineeringHoldRepairTimes() { state->hold = true; }

void engineerRestoreDCValues(Ship* ship) {
    if (!ship || shipIsExternalCamera(ship) || !state->saved) return;
    state->restoreCountdown = restoreSteps;
    state->hold = true;
    if (state->tracked.empty()) list(ship);
    if (state->tracked.empty()) {
        debugPrint("engineerRestoreDCValues: no resources for ship:%s\n!", ship->name.c_str());
        return;
    }
    forEachListed([](Resource& system, const Place& place) {
        system.repairRate = place.savedTime.value_or(system.repairRate);
    });
    repairAllocNormalize();
    state->tracked.clear();
}
