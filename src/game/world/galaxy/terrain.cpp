#include "game/world/galaxy/terrain.h"

#include "base/random.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/light.h"
#include "game/ai/motion/queries.h"
#include "game/core/bridge.h"
#include "game/core/frametime.h"
#include "game/core/netstate.h"
#include "game/core/teams.h"
#include "game/script/calls.h"
#include "game/ship/flight/collide.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/life/eventcallbacks.h"
#include "game/ship/life/staffing.h"
#include "game/ship/load/shieldmesh.h"
#include "game/ship/ship.h"
#include "game/ship/shipsounds.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/lookup.h"
#include "game/weapon/rayhit.h"
#include "game/weapon/shipshape.h"
#include "game/world/galaxy/loading.h"
#include "game/world/galaxy/locations.h"
#include "game/world/gascloud.h"

#include <algorithm>
#include <numbers>
#include <utility>

namespace {

constexpr double cloudDepth = 0.95;

// The names of the bodies that a ship is in, for the ships that have been in any.
struct Visit {
    Ref<Ship> ship;
    Location place;
    std::vector<std::string> bodies;
};
struct Visits {
    std::vector<Visit> known;
};
MissionState<Visits> visits;

template <class Enum>
uint32_t bitOf(Enum number) {
    return 1u << static_cast<int>(number);
}

// --- Depth --------------------------------------------------------------------------------------

const Object3D* parentObject(const SystemBody& body) {
    return body.parent && body.parent->ship ? body.parent->ship->object : nullptr;
}

double depthInBelt(const BeltShape& belt, const Object3D* parent, const Vector& point) {
    Vector local;
    worldToObject(local, parent, point);
    const double halfWidth = (double(belt.outerRadius) - belt.innerRadius) / 2;
    if (halfWidth <= 0 || belt.height <= 0) return 0;
    const double u = (std::hypot(double(local.x), local.z) - belt.innerRadius) / halfWidth - 1;
    const double v = local.y / (belt.height / 2.0);
    return std::abs(u) <= 1 && std::abs(v) <= 1 ? 1 - (u * u + v * v) / 2 : 0;
}

double depthInCloud(const SystemBody& body, const Ship& ship) {
    const Object3D* const cloud = atmosphereGetObject();
    if (!cloud || !spaceIsCurrentLocation(ship.location)) return 0;
    const Vector offset = ship.object->position - body.nebula.position;
    const double distance = vectorLength(offset);
    const bool inside = vectorDot(offset, cloud->orientation.column(2)) > 0 &&
                        distance < cloud->radius && distance > atmosphereDepthAtCamera();
    return inside ? cloudDepth : 0;
}

// --- Effects ------------------------------------------------------------------------------------

bool isExempt(const Ship* ship) {
    return ship->flags.has(ShipState::hidden) || ship->flags2.has(ShipState2::celestialBody);
}

double strengthOf(const TerrainEffect& effect, double depth) {
    return effect.base + (effect.maximum - effect.base) * depth;
}

// Calls visit(effect, depth) for the effects of this kind around a ship of the current location.
template <class Visit>
void forEachEffectOn(const Ship* ship, TerrainKind kind, Visit visit) {
    const StarSystem* const system =
        ship && spaceIsCurrentLocation(ship->location) ? systemRecordAt(ship->location) : nullptr;
    if (!system) return;
    for (const SystemBody& body : system->bodies) {
        for (const TerrainEffect& effect : body.effects) {
            if (effect.kind != kind) continue;
            if (const double depth = bodyInsideFraction(ship, body); depth > 0)
                visit(effect, depth);
        }
    }
}

bool isNamedOrBelow(const Resource* resource, std::string_view name) {
    while (resource && !textEqualNoCase(resource->name, name)) resource = resource->parent;
    return resource != nullptr;
}

bool failsNow(const TerrainEffect& effect) {
    return randFloat(1) < mathRepeatProbability(effect.base, mainGetFrameTime());
}

void rollFailure(Ship* ship, const TerrainEffect& effect) {
    const Ref<Resource> resource = shipFindResource(ship, effect.name);
    if (!resourceIsOnline(resource.get()) || !failsNow(effect)) return;
    resourceDeactivate(resource.get());
    if (effect.extra > 0) resourceDamage(resource.get(), DamageKind::internal, effect.extra);
}

double hullPoints(const Ship* ship) {
    return ship->hull && ship->hull->damageModifier != 0 ? 1 / ship->hull->damageModifier : 10;
}

// Grit hits the ship somewhere on its front, the harder the faster it flies.
void buffet(Ship* ship, double strength) {
    Vector heading = ship->object->orientation * ship->object->localVelocity;
    if (vectorNormalize(heading) == 0) return;
    Vector aside;
    vectorAnyPerpendicular(heading, aside);
    aside *= randFloat(ship->radius);
    vectorRotateAxis(aside, heading, randFloat(2 * std::numbers::pi_v<float>));

    const double damage = strength * hullPoints(ship) * mainGetFrameTime() * std::abs(ship->speed);
    const bool shielded = resourceIsOnline(ship->shields) && ship->shield;
    const HullForRays hull(ship);
    weaponBeamHitShip(ship, shielded ? ship->shield->object.get() : ship->object,
                      {.shooter = shipGetCameraShip(),
                       .origin = ship->object->position + heading * ship->radius + aside,
                       .direction = -heading,
                       .range = 4 * ship->radius,
                       .damage = static_cast<float>(damage),
                       .kind = DamageKind::grit,
                       .hullKind = DamageKind::internal,
                       .flags = RayFlag::quiet});
}

bool anyFacingIsDown(const Ship* ship) {
    return std::ranges::any_of(shipShieldFacings(ship), [](const Resource* facing) {
        return resourceGetAvailableCharge(facing) == 0;
    });
}

// Returns whether those aboard can hear it.
bool applyEffect(Ship* ship, const TerrainEffect& effect, double depth) {
    const double strength = strengthOf(effect, depth), seconds = mainGetFrameTime();
    switch (effect.kind) {
        case TerrainKind::Turbulence:
            shipAISetTerrainValue(ship, strength);
            return true;
        case TerrainKind::Radiation:
            shipDamageCrew(ship,
                           float(seconds * effect.base + (effect.maximum - effect.base) * depth));
            return anyFacingIsDown(ship);
        case TerrainKind::Damage:
            resourceDamage(ship->hull, DamageKind::impact,
                           float(strength * seconds * seconds * hullPoints(ship)));
            return true;
        case TerrainKind::BreakdownChance:
            breakdownAddProbability(ship, float(mathRepeatProbability(strength, seconds)));
            return true;
        case TerrainKind::Interference:
            resourceAddInterference(shipFindResource(ship, effect.name), float(strength));
            return true;
        case TerrainKind::Failure:
            rollFailure(ship, effect);
            return true;
        case TerrainKind::Temperature:
            shipTerrainDamage(ship, float(strength));
            return true;
        case TerrainKind::Movement:
            if (ship->impulse) buffet(ship, effect.base + (effect.extra - effect.base) * depth);
            return ship->impulse != nullptr;
        case TerrainKind::Static:
            if (ship == shipGetPlayer()) bridge().hudSetScreenStaticLevel(float(strength));
            return true;
        default:
            return false;  // somebody else asks for it
    }
}

struct Heard {
    uint32_t effects = 0, bodies = 0;
    std::vector<std::string> names{};
};

Heard applyTerrain(Ship* ship, const StarSystem& system) {
    Heard heard;
    for (const SystemBody& body : system.bodies) {
        const double depth = bodyInsideFraction(ship, body);
        if (depth <= 0) continue;
        heard.names.push_back(body.name);
        ship->terrain |= bitOf(body.type) | bitOf(body.subtype);
        heard.bodies |= body.type == BodyType::shell ? bitOf(body.subtype) : bitOf(body.type);
        for (const TerrainEffect& effect : body.effects)
            if (shipIsValid(ship) && applyEffect(ship, effect, depth))
                heard.effects |= bitOf(effect.kind);
    }
    return heard;
}

// Tells the script of each name that is in the first list only.
void tellChanges(const Ship* ship, ShipAiEvent event, const std::vector<std::string>& names,
                 const std::vector<std::string>& others) {
    for (const std::string& name : names) {
        if (!shipIsValid(ship) || std::ranges::find(others, name) != others.end()) continue;
        const ProcRef callback = shipGetEventCallback(ship, event);
        const ScriptArg argument{std::string_view(name)};
        if (callback)
            interpretCallProcedure(callback.program(), callback.procedure(), {&argument, 1});
    }
}

void noteSurroundings(Ship* ship, const std::vector<std::string>& now) {
    if (!shipIsValid(ship)) return;
    auto& known = visits->known;
    std::erase_if(known, [](const Visit& visit) { return !visit.ship; });
    auto visit = std::ranges::find(known, ship, [](const Visit& one) { return one.ship.get(); });
    if (visit == known.end()) {
        if (now.empty()) return;
        visit = known.insert(visit, Visit{ship, {}, {}});
    }
    visit->place = ship->location;
    if (visit->bodies == now) return;
    const auto before = std::exchange(visit->bodies, now);
    tellChanges(ship, ShipAiEvent::terrainExited, before, now);
    tellChanges(ship, ShipAiEvent::terrainEntered, now, before);
}

// Nobody looks after a ship far from the player: it stays where it was until it leaves the system.
void noteDeparture(Ship* ship) {
    const auto visit =
        std::ranges::find(visits->known, ship, [](const Visit& one) { return one.ship.get(); });
    if (visit != visits->known.end() && visit->place != ship->location) noteSurroundings(ship, {});
}

}  // namespace

double bodyInsideFraction(const Ship* ship, const SystemBody& body) {
    if (!ship->object) return 0;
    if (body.type == BodyType::nebula) return depthInCloud(body, *ship);
    const Object3D* const parent = parentObject(body);
    if (!parent) return 0;
    const Vector& point = ship->object->position;
    if (body.type == BodyType::belt) return depthInBelt(body.belt, parent, point);
    return std::max(1 - ellipsoidReach(parent, body.shell, point), 0.0);
}

void systemApplyEnvironment() {
    lightUpdateActive();
    const Ship* const player = shipGetPlayer();
    const StarSystem* const system = player ? systemRecordAt(player->location) : nullptr;
    if (!system) return;
    for (const SystemBody& body : system->bodies) {
        for (const TerrainEffect& effect : body.effects)
            if (effect.kind == TerrainKind::Jamming) teamAddEnvironmentJamming(effect.base);
        bodyPlaceLights(body);
    }
}

void spaceUpdateShipTerrain(Ship* ship) {
    ship->terrain = 0;
    if (isExempt(ship) || ship == shipGetCameraShip() || netIsRemoteObject(ship)) return;
    shipAISetTerrainValue(ship, 0);
    if (!netGameActive() && !spaceIsCurrentLocation(ship->location)) return noteDeparture(ship);

    const bool isPlayer = ship == shipGetPlayer();
    if (isPlayer) bridge().hudSetScreenStaticLevel(0);
    const StarSystem* const system = systemRecordAt(ship->location);
    const Heard heard = system ? applyTerrain(ship, *system) : Heard();
    if (isPlayer) sfxSetTerrain(heard.effects, heard.bodies);
    noteSurroundings(ship, heard.names);
}

double spaceGetTerrainEffect(const Ship* ship, std::string_view name, TerrainKind kind) {
    double sum = 0;
    if (!ship || isExempt(ship)) return sum;
    forEachEffectOn(ship, kind, [&](const TerrainEffect& effect, double depth) {
        if (name.empty() || textEqualNoCase(effect.name, name)) sum += strengthOf(effect, depth);
    });
    return sum;
}

void spaceApplyWeaponFeedback(Resource* weapon) {
    if (!weapon) return;
    const Ref<Resource> fired = weapon;
    forEachEffectOn(weapon->ship, TerrainKind::Feedback, [&](const TerrainEffect& effect, double) {
        if (isNamedOrBelow(fired.get(), effect.name))
            resourceDamage(fired->ship->hull, DamageKind::internal, effect.base);
    });
}

bool spaceCheckSystemFailure(Resource* resource, bool damage) {
    if (!resource) return true;
    const TerrainEffect* cause = nullptr;
    forEachEffectOn(resource->ship, TerrainKind::Failure, [&](const TerrainEffect& effect, double) {
        if (!cause && isNamedOrBelow(resource, effect.name) && failsNow(effect)) cause = &effect;
    });
    if (cause && damage && cause->extra > 0 && resource->has(ResourceFlag::switchedOn))
        resourceDamage(resource, DamageKind::internal, cause->extra);
    return !cause;
}

float spaceGetShipRadius(const Ship* ship) {
    const StarSystem* const system =
        ship->flags2.has(ShipState2::celestialBody) ? systemRecordAt(ship->location) : nullptr;
    if (system)
        for (const SystemBody& body : system->bodies)
            if (body.type == BodyType::shell && body.parent && body.parent->ship == ship)
                return body.shell.radii.x;
    return ship->object ? ship->object->radius : 0;
}

bool shipIsInside(const Ship* ship, BodyType type) { return ship->terrain & 1u << int(type); }

bool shipIsInside(const Ship* ship, BodySubtype subtype) {
    return ship->terrain & 1u << int(subtype);
}
