#include "game/ship/systems/handlers.h"

#include "base/text.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/script/calls.h"
#include "game/ship/flight/target.h"
#include "game/ship/handles.h"
#include "game/ship/life/commlist.h"
#include "game/ship/life/services.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/lifesupport.h"
#include "game/ship/systems/messages.h"
#include "game/ship/systems/repair.h"
#include "game/ship/systems/sensors.h"
#include "game/sound/uisounds.h"
#include "game/weapon/effects/warpdrive.h"

#include <algorithm>

namespace {

constexpr bool refused = true, done = false;

// --- Switching on at load

bool isCloakedOrCloaking(const Resource* resource) {
    return resource->ship->flags.hasAny({ShipState::cloaked, ShipState::cloaking});
}

bool actNothing(Resource*, bool) { return done; }

bool actScriptOnly(Resource* resource, bool on) {
    return !resourceRunActivateScript(resource, on ? ScriptStage::ask : ScriptStage::off);
}

bool actDefault(Resource* resource, bool on) {
    if (actScriptOnly(resource, on)) return refused;
    if (on) resourceDropChargeIfIdle(resource);
    return done;
}

bool actWarp(Resource* warp, bool on) {
    if (actDefault(warp, on)) return refused;
    if (!on) return done;
    const float factor = warp->warpFactor;
    warp->warpFactor = factor == 0 ? 1 : std::min(factor, shipMaxWarpFactor(warp->ship));
    return done;
}

bool actChildren(Resource* resource, bool on) {
    bool anyRefused = false;
    for (const auto& child : resource->children)
        if (child->activateHandler && child->activateHandler(child.get(), on)) anyRefused = true;
    return anyRefused;
}

bool actShields(Resource* shields, bool on) {
    if ((on && shipsGetShieldSuppressor()) || isCloakedOrCloaking(shields)) return refused;
    if (shields->children.empty()) return done;
    return actScriptOnly(shields, on) || actChildren(shields, on);
}

bool actWeapons(Resource* weapons, bool on) {
    if (weapons->children.empty()) return done;
    return actScriptOnly(weapons, on) || isCloakedOrCloaking(weapons) || actChildren(weapons, on);
}

// --- Damage

void damResNothing(Resource*, DamageKind, float) {}

// True when this damage has put the system out of work.
bool damageKnocksOut(Resource* resource, DamageKind kind, float amount) {
    const bool wasWorking = resource->has(ResourceFlag::working);
    damResDefault(resource, kind, amount);
    return wasWorking && !resource->has(ResourceFlag::working);
}

void damResLife(Resource* lifeSupport, DamageKind kind, float amount) {
    if (!damageKnocksOut(lifeSupport, kind, amount)) return;
    Ship* const ship = lifeSupport->ship;
    shipUpdateLifeSupport(ship);
    const auto saboteurs = std::ranges::find_if(ship->boardingParties, [&](const auto& party) {
        return !party->targets.empty() && textEqualNoCase(party->targets[0], lifeSupport->name);
    });
    if (saboteurs != ship->boardingParties.end()) ship->lifeSupportKiller = (*saboteurs)->home;
}

void damResSensors(Resource* sensors, DamageKind kind, float amount) {
    if (damageKnocksOut(sensors, kind, amount)) shipUpdateSensorDropout(sensors->ship);
}

// --- Use

// Of a ship or of a world object.
int targetHandle(const Ship* ship) {
    if (const Ship* target = shipTargetShip(ship))
        return static_cast<int>(interpretGetShipHandle(target));
    const WorldObject* object = shipTargetWorldObject(ship);
    return object ? static_cast<int>(interpretGetObjectHandle(object)) : 0;
}

bool useNever(Resource*) { return refused; }
bool useDefault(Resource* resource) { return resourceUseCommon(resource, 0, false); }
bool useAndDrain(Resource* resource) { return resourceUseCommon(resource, 0, true); }

bool useOnTarget(Resource* resource) {
    return resourceUseCommon(resource, targetHandle(resource->ship), false);
}

bool useWeapon(Resource* weapon) {
    return weapon->has(ResourceFlag::charging) || useOnTarget(weapon);
}

bool useSensors(Resource* sensors) {
    uiPlayBeepMenu();
    return useOnTarget(sensors);
}

bool useComm(Resource* comm) {
    const auto selection = static_cast<int>(shipGetCommSelectionHandle(comm->ship));
    if (!resourceUseCommon(comm, selection, true)) return done;
    if (comm->commList) comm->commList->selection = {};
    return refused;
}

bool useWarp(Resource* warp) {
    const Ship* ship = warp->ship;
    if (ship->tractorHolder || ship->flags.has(ShipState::disabled)) return refused;
    // Scripts refer to a destination by the number in the handle of its ship.
    const uint32_t reference = ship->destination ? interpretGetShipHandle(ship) & ~TAG_SHIP : 0;
    return resourceUseCommon(warp, static_cast<int>(reference), true);
}

bool useTractor(Resource* tractor) {
    if (!shipTargetShip(tractor->ship)) return refused;
    const Ship* player = shipGetPlayer();
    if (player && player->cloak && player->flags.has(ShipState::cloaked)) return refused;
    return resourceUseCommon(tractor, targetHandle(tractor->ship), true);
}

bool useProbe(Resource* probe) {
    if (probe->ship->target && useOnTarget(probe)) return refused;
    probe->ship->flags.set(ShipState::probeLaunchRequested);
    return done;
}

// --- Repair

bool repairNever(Resource*) { return false; }

// --- The tables. A handler's name is its prefix and one of these.

struct Handlers {
    std::string_view name;
    ActivateHandler act = actDefault;
    UseHandler use = useAndDrain;
    DamageHandler damRes = damResDefault;
    RepairHandler repair = repairDefault;
};

constexpr Handlers defaults{.name = "", .use = useDefault};

constexpr Handlers handlerTable[] = {
    {.name = "Aux", .use = useDefault},
    {.name = "Life", .damRes = damResLife, .repair = repairLife},
    {.name = "Shields", .act = actShields, .damRes = damResShields, .repair = repairShields},
    {.name = "Photons", .act = actWeapons, .use = useWeapon},
    {.name = "Phasers", .act = actWeapons, .use = useWeapon},
    {.name = "Impulse"},
    {.name = "Sensors", .use = useSensors, .damRes = damResSensors},
    {.name = "Comm", .use = useComm},
    {.name = "Warp", .act = actWarp, .use = useWarp},
    {.name = "Hull", .use = useDefault, .damRes = damResHull},
    {.name = "Tractor", .use = useTractor},
    {.name = "Cloak", .act = actNothing},
    {.name = "Probe", .use = useProbe},
    {.name = "Disabler"},
    {.name = "Trans", .use = useNever},
    {.name = "Marines", .use = useMarines, .repair = repairNever},
    {.name = "Medical", .act = actScriptOnly, .use = useNever, .repair = repairNever},
    {.name = "Special", .act = actScriptOnly, .use = useWeapon},
    {.name = "Damage", .act = actNothing, .use = useDefault, .damRes = damResNothing},
    {.name = "Shuttle"},
    {.name = "ECM"},
    {.name = "Jamming"},
    {.name = "Bridge"},
};

const Handlers& find(std::string_view prefix, std::string_view name) {
    if (!textStartsNoCase(name, prefix)) return defaults;
    for (const Handlers& row : handlerTable)
        if (textEqualNoCase(row.name, name.substr(prefix.size()))) return row;
    return defaults;
}

// One weapon that is off isn't worth a word while a neighbour is online.
bool hasOnlineNeighbour(Resource* resource) {
    return resource->parent &&
           std::ranges::any_of(resourceGetSpeaker(resource)->children,
                               [](const auto& child) { return resourceIsOnline(child.get()); });
}

}  // namespace

ActivateHandler resourceFindActivateHandler(std::string_view name) { return find("act", name).act; }
UseHandler resourceFindUseHandler(std::string_view name) { return find("use", name).use; }
RepairHandler resourceFindRepairHandler(std::string_view name) {
    return find("repair", name).repair;
}

DamageHandler resourceFindDamageHandler(std::string_view name) {
    const Handlers& row = find("damRes", name);
    return &row != &defaults || textEqualNoCase(name, "default") ? row.damRes : nullptr;
}

bool resourceUseCommon(Resource* resource, int targetHandle, bool dropIdleCharge) {
    if (resource->has(ResourceFlag::unusable)) return refused;
    const bool destroyed = resource->has(ResourceFlag::destroyed);
    if (!destroyed && resource->has(ResourceFlag::online)) {
        const ScriptArg arguments[] = {targetHandle};
        if (!resourceScriptAccepts(resource->useScript, arguments)) return refused;
        if (dropIdleCharge) resourceDropChargeIfIdle(resource);
        return done;
    }
    const int row = destroyed                   ? M_DEFAULT_DESTROYED
                    : resource->activationEvent ? M_DEFAULT_ACTIVATE
                                                : M_DEFAULT_NOTON;
    if (row != M_DEFAULT_NOTON || !hasOnlineNeighbour(resource)) resourceSayMessage(resource, row);
    if (row != M_DEFAULT_ACTIVATE) shipRunFailureCallback(resource, row);
    return refused;
}
