#include "game/ship/systems/resource.h"

#include "base/notyet.h"
#include "engine3d/scene.h"

#include <algorithm>

Resource::~Resource() {
    if (anim) sceneFree(anim);
    if (activationEvent) eventDelete(activationEvent);
}

std::unique_ptr<Resource> resourceCreate(std::string_view, Flags<ResourceFlag>, float,
                                         ActivateHandler, UseHandler) {
    NOT_YET();
    return {};
}

Resource* resourceAttach(std::unique_ptr<Resource>, Ship*, Resource*) {
    NOT_YET();
    return {};
}

Resource* resourceGetForeChild(const Resource*) {
    NOT_YET();
    return {};
}

Resource* resourceGetAftChild(const Resource*) {
    NOT_YET();
    return {};
}

Resource* resourceGetPortChild(const Resource*) {
    NOT_YET();
    return {};
}

Resource* resourceGetStarboardChild(const Resource*) {
    NOT_YET();
    return {};
}

bool resourceIsLeaf(const Resource*) {
    NOT_YET();
    return {};
}

bool resourceIsWithin(const Resource*, const Resource*) {
    NOT_YET();
    return {};
}

bool resourceIsPhaserKind(const Resource*) {
    NOT_YET();
    return {};
}

bool resourceBlockedByCloak(const Resource*) {
    NOT_YET();
    return {};
}

void resourceResetFrame(Resource*) { NOT_YET(); }

void resourceAddInterference(Resource* resource, float amount) {
    if (resource) resource->interference = std::clamp(resource->interference + amount, 0.f, 1.f);
}

float resourceGetEfficiency(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetCondition(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetEffectiveEfficiency(const Resource*) {
    NOT_YET();
    return {};
}

void resourceSetRepairPriority(Resource*, double) { NOT_YET(); }

float resourceGetRepairPriority(const Resource*) {
    NOT_YET();
    return {};
}
