#include "game/ship/systems/activation.h"

#include "game/core/missionhold.h"
#include "game/script/calls.h"
#include "game/ship/flight/target.h"
#include "game/ship/handles.h"
#include "game/ship/life/commlist.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/messages.h"

#include <algorithm>
#include <utility>

namespace {

void cancelActivation(Resource& resource) {
    if (resource.activationEvent) eventDelete(std::exchange(resource.activationEvent, {}));
}

// A system that was switched off since the last power pass still counts as online. Before it can
// be switched on again, it goes the way that the pass would have taken it.
void completeSwitchingOff(Resource& resource) {
    if (resource.has(ResourceFlag::switchedOn) || !resource.has(ResourceFlag::online)) return;
    resourceGoOffline(&resource);
    resourceDisengage(&resource);
}

// While shields are suppressed they stay down; the wish is kept for when that ends.
bool refuseSuppressed(Resource& resource) {
    if (!resource.ship || !shipsGetShieldSuppressor()) return false;
    Resource* const shields = resource.ship->shields;
    if (&resource == shields) shields->flags.set(ResourceFlag::wasOnline);
    return resourceIsWithin(&resource, shields);
}

void requestEngagement(Resource& resource) {
    if (!resource.has(ResourceFlag2::engaged))
        resource.flags2.set({ResourceFlag2::engageWanted, ResourceFlag2::engageRequested});
}

void askForPower(Resource& resource, bool engage) {
    if (!resource.has(ResourceFlag::online)) {
        resourceSwitchOn(&resource);
        resource.flags2.set(ResourceFlag2::activating);
    }
    if (engage) requestEngagement(resource);
}

void startActivation(Resource& resource, bool engage) {
    if (resource.activateTime <= 0) return askForPower(resource, engage);
    resourceSayMessage(&resource, M_DEFAULT_ACTIVATE);
    if (engage) cancelActivation(resource);
    if (resource.activationEvent) return;
    resource.activationEvent = eventAdd(
        [waiting = Ref<Resource>(&resource), engage] {
            if (!waiting) return;
            waiting->activationEvent = {};
            if (!refuseSuppressed(*waiting)) askForPower(*waiting, engage);
        },
        resource.activateTime);
}

template <class Visit>
void forEachWeapon(Resource* arc, Visit visit) {
    for (const auto& child : arc->children) {
        if (child->has(ResourceFlag::damageArea)) continue;
        visit(child.get());
        forEachWeapon(child.get(), visit);
    }
}

void switchWeaponsOff(Resource* arc) { forEachWeapon(arc, resourceDeactivate); }

bool switchWeaponsOn(Resource* arc, ResourceProblems problems) {
    if (!problems) forEachWeapon(arc, resourceActivate);
    return !problems;
}

}  // namespace

void resourceActivate(Resource* resource) {
    if (!resource) return;
    completeSwitchingOff(*resource);
    if (resource->has(ResourceFlag::online) || refuseSuppressed(*resource)) return;
    const bool accepted = resourceRunActivateScript(resource, ScriptStage::ask);
    if (resource->onActivate && !resource->onActivate(resource, accepted)) return;
    if (accepted) startActivation(*resource, false);
}

void resourceDeactivate(Resource* resource) {
    if (!resource) return;
    if (resource->onDeactivate) resource->onDeactivate(resource);
    resourceSwitchOff(resource);
    resource->flags.clear(ResourceFlag::wasOnline);
    resource->flags2.clear(ResourceFlag2::engageWanted);
}

void resourceShutDown(Resource* resource) {
    if (!resource) return;
    resourceDeactivate(resource);
    resource->flags.set(ResourceFlag::wasOnline);
}

bool resourceEngage(Resource* resource) {
    if (!resource) return false;
    completeSwitchingOff(*resource);
    if (resource->has(ResourceFlag::online) && resource->has(ResourceFlag2::engaged)) return true;
    if (refuseSuppressed(*resource)) return false;
    const bool accepted = resourceRunUseScript(resource, ScriptStage::ask);
    if (resource->onEngage && !resource->onEngage(resource, accepted)) return false;
    if (!accepted) return false;
    if (resource->has(ResourceFlag::online))
        requestEngagement(*resource);
    else
        startActivation(*resource, true);
    return false;
}

void resourceUse(Resource* resource, int argument) {
    if (!resource) return;
    if (resource->onUse) resource->onUse(resource, argument);
    resource->flags2.clear(ResourceFlag2::engageWanted);
}

void resourceSwitchOn(Resource* resource) {
    if (!resource) return;
    resource->flags.set(ResourceFlag::switchedOn);
    const bool isOutput = resource->has(ResourceFlag::requestIsOutput);
    resource->powerRequest =
        std::max(resource->powerRequest, isOutput ? 0 : resourceGetPowerLow(resource));
}

bool resourceSwitchOff(Resource* resource) {
    if (!resource) return false;
    cancelActivation(*resource);
    resource->flags.clear(ResourceFlag::switchedOn);
    resource->powerRequest = 0;
    return resource->has(ResourceFlag::requestIsOutput);
}

bool resourceScriptAccepts(const ProcRef& script, std::span<const ScriptArg> arguments) {
    if (!script) return true;
    const MissionHold hold;  // the callers go on with the ship
    ScriptArg result;
    interpretCallProcedureResult(script.program(), script.procedure(), &result, arguments);
    return result.argType == ScriptArg::integer && result.number != 0;
}

bool resourceRunActivateScript(Resource* resource, ScriptStage stage) {
    if (!resource->activateScript) return true;
    const ScriptArg arguments[] = {static_cast<int>(stage)};
    return resourceScriptAccepts(resource->activateScript, arguments);
}

bool resourceRunUseScript(Resource* resource, ScriptStage stage) {
    if (!resource->useScript) return true;
    const ScriptArg arguments[] = {resourceTargetHandle(resource), static_cast<int>(stage)};
    return resourceScriptAccepts(resource->useScript, arguments);
}

int resourceTargetHandle(const Resource* resource) {
    const Ship* ship = resource->ship;
    if (!ship) return 0;
    if (resource == ship->comm) return static_cast<int>(shipGetCommSelectionHandle(ship));
    // Its own handle refers to its destination.
    if (resource == ship->warp)
        return ship->destination ? static_cast<int>(interpretGetShipHandle(ship)) : 0;
    const Ship* target = shipTargetShip(ship);
    return target ? static_cast<int>(interpretGetShipHandle(target)) : 0;
}

void shipRunFailureCallback(Resource* resource, int code) {
    if (!resource || !resource->ship || !resource->ship->failureCallback) return;
    const ProcRef callback = resource->ship->failureCallback;
    const ScriptArg arguments[] = {std::string_view(resource->name), code};
    interpretCallProcedure(callback.program(), callback.procedure(), arguments);
}

void resourceGoOffline(Resource* resource) {
    if (!resource->has(ResourceFlag::online)) return;
    resource->flags.clear(ResourceFlag::online);
    resourceRunActivateScript(resource, ScriptStage::off);
}

void resourceDisengage(Resource* resource) {
    if (!resource->has(ResourceFlag2::engaged)) return;
    resourceRunUseScript(resource, ScriptStage::off);
    resource->flags2.clear(ResourceFlag2::engaged);
}

void resourceInstallArcHooks(Resource* arc) {
    arc->onPowerLost = arc->onDeactivate = switchWeaponsOff;
    arc->onPowered = arc->onRepowered = switchWeaponsOn;
    arc->onActivationResult = [](Resource* node, bool, ResourceProblems problems) {
        return switchWeaponsOn(node, problems);
    };
}

void resourceTractorReleaseCheck(Resource* weapon) {
    const Resource* beam = weapon->ship->tractorBeam;
    if (!beam || beam->activationEvent) return;
    if (!beam->flags2.hasAny({ResourceFlag2::engaged, ResourceFlag2::engageWanted}))
        resourceUse(weapon);
}
