#include "game/ship/life/services.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/scene.h"
#include "engine3d/texture.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/core/teams.h"
#include "game/ship/flight/place.h"
#include "game/ship/indexstring.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/classes.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/generators.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/repair.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/terrain.h"
#include "game/world/objects.h"

#include <algorithm>
#include <set>
#include <utility>

namespace {

struct Suppression {
    Ref<WorldObject> suppressor;
    bool inForce = false;  // the body may have gone before it is lifted
};
MissionState<Suppression> suppression;

void gain(Resource& system, float points) {
    system.efficiency =
        std::min(system.efficiency + points * system.damageModifier, system.maxEfficiency);
}

void recharge(const ResourceList& systems) {
    for (const auto& system : systems) {
        recharge(system->children);
        if (system->charge != system->maxCharge) continue;
        const double least =
            resourceMaxChargeForPower(system.get(), resourceGetPowerLow(system.get()));
        system->charge = std::max(system->charge, static_cast<float>(least));
    }
}

bool wantsToComeBack(const Resource* shields) {
    return shields->has(ResourceFlag::wasOnline) || resourceIsOnline(shields->parent) ||
           (shields->parent && resourceHasLiveAncestor(shields->parent));
}

void collectTextures(const Scene& scene, std::set<int>& textures) {
    for (const Object3D* part : scene.objects)
        if (part)
            for (const Polygon& polygon : part->polygons) textures.insert(polygon.textureId);
}

size_t textureBytes(const Ship* ship) {
    std::set<int> textures;
    for (const DetailLevel& level : ship->scenes)
        if (level.scene) collectTextures(*level.scene, textures);
    size_t bytes = 0;
    for (const int id : textures)
        if (const TextureEntry* texture = textureGetEntry(id))
            for (const TextureLevel& level : texture->levels)
                bytes += level.texels.size() * sizeof(uint16_t);
    return bytes;
}

}  // namespace

void shipRepairResourceByName(Ship* ship, std::string_view name, float amount) {
    Resource* const system = shipFindResource(ship, name);
    if (!system || amount < 0 || system->efficiency < 0) return;
    gain(*system, amount);
    for (const auto& child : system->children)
        if (child->efficiency > 0) gain(*child, amount * child->damageParams.repairFromParent);
}

void resourceRepairToPercent(Resource* resource, unsigned percent) {
    if (!resource) return;
    if (resource->has(ResourceFlag::destroyed)) {
        debugPrint("%s is destroyed, can't repair\n", resource->name.c_str());
        return;
    }
    const float wanted = static_cast<float>(std::min(percent, 100u)) / 100;
    resourceRepair(resource, (wanted - resource->efficiency) / resource->damageModifier);
}

void shipRechargeAll(Ship* ship) { recharge(ship->resources); }

void shipsSetShieldSuppressor(WorldObject* object) {
    suppression->suppressor = object;
    const bool wasInForce = std::exchange(suppression->inForce, object != nullptr);
    for (Ship& ship : ships()) {
        if (object && resourceIsOnline(ship.shields))
            resourceShutDown(ship.shields);
        else if (!object && wasInForce && ship.shields && wantsToComeBack(ship.shields))
            resourceActivate(ship.shields);
    }
}

WorldObject* shipsGetShieldSuppressor() { return suppression->suppressor.get(); }

void shipSetWeaponGroupFlag(Ship* ship, int group, bool boreSight) {
    if (group >= 0 && group < weaponGroupCount)
        ship->weaponGroups[static_cast<size_t>(group)].flags.set(WeaponFlag::boreSight, boreSight);
}

Vector weaponPointToWorld(const WeaponMount* mount) {
    return shipModelPointToWorld(mount->group->ship->object, mount->object.get(), mount->position);
}

Vector weaponDirectionToWorld(const WeaponMount* mount) {
    const Object3D* const shipObject = mount->group->ship->object;
    Vector onShip, inWorld;
    objectDirectionToAncestor(onShip, shipObject, mount->direction, mount->object.get());
    objectDirectionToWorld(inWorld, shipObject, onShip);
    return inWorld;
}

float resourceGetParentOutput(const Resource* weapon) {
    const Resource* const bank = weapon->parent;
    if (!bank) {
        debugPrint("Resource %s has no parent, using weaponInfo.\n", weapon->name.c_str());
        return weapon->mount ? weapon->mount->group->damage : 0;
    }
    const double terrain = bank->parent ? spaceGetTerrainEffect(weapon->ship, bank->parent->name,
                                                                TerrainKind::WeaponBonus)
                                        : 0;
    return resourceGetOutput(bank) * static_cast<float>(terrain != 0 ? terrain : 1);
}

double shipGetGeneratorPower(const Ship* ship) { return shipTotalPowerOutput(ship); }
double shipGetGeneratorMaxPower(const Ship* ship) { return shipTotalMaxPower(ship); }

float shipGetHullClass(const Ship* ship) { return ship->HullClass; }
float shipGetMass(const Ship* ship) { return ship->Mass; }
int shipGetRaceLetter(const Ship* ship) { return ship->raceLetter ? ship->raceLetter : 'v'; }
int shipGetTeam(const Ship* ship) { return ship ? ship->team : 0; }

void shipSetTeam(Ship* ship, int team) {
    if (ship) netShipSetSide(ship, team);
}

int shipGetTeamByIndex(std::string_view index) {
    const Ship* const ship = shipFindIndexed(index);
    return ship ? ship->team : -1;
}

bool shipIsFriendlyToPlayer(const Ship* ship) {
    return ship && teamGetRelationship(shipGetTeam(shipGetPlayer()), ship->team) == teamFriend;
}

int shipGetAlertState(const Ship* ship) { return ship->alertState; }
const std::string& shipGetClassName(const Ship* ship) { return ship->className; }

void shipSetHudNameColor(Ship* ship, int color) {
    if (ship) ship->hudNameColor = color;
}

void shipSetHudNameColor2(Ship* ship, int color) {
    if (ship) ship->hudNameColor2 = color;
}

void shipSetCargoText(Ship* ship, std::string_view text) {
    if (ship) ship->cargoText = text;
}

std::string_view shipGetCargoText(const Ship* ship) {
    return ship ? std::string_view(ship->cargoText) : std::string_view();
}

bool shipHasCelestialFlag(const Ship* ship) {
    return ship && ship->flags2.has(ShipState2::celestialBody);
}

void shipsWriteTextureReport() {
    constexpr const char* fileName = "ships\\ships.tex";
    std::string report;
    for (const ShipClass& shipClass : shipClasses()) {
        Ship* const ship = loadShipSystems(shipClass.fileName, 0, 0, 0, 0);
        if (!ship) continue;
        report += textFormat("%s\t%zu\n", ship->name.c_str(), textureBytes(ship));
        shipDelete(ship);
    }
    if (!fileWriteWhole(fileName, bytesOf(report)))
        logLine("Unable to open %s for writing.", fileName);
}
