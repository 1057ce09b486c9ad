#include "game/ship/load/shieldmesh.h"

#include "base/log.h"
#include "base/reader.h"
#include "engine3d/camera.h"
#include "engine3d/poly.h"
#include "game/core/files.h"
#include "game/core/frametime.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/ship/load/definitionline.h"
#include "game/ship/ship.h"
#include "game/ship/show/effects.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/messages.h"

#include <algorithm>

namespace {

// --- Loading

bool readTable(ByteReader& reader, int points, ShieldPointTable& table) {
    table.assign(static_cast<size_t>(points), {});
    for (auto& entry : table) {
        const uint32_t count = reader.u32be();
        if (reader.failed() || count > reader.remaining() / 2) return false;
        for (uint32_t i = 0; i < count; ++i)
            if (const uint16_t point = reader.u16be(); point < points) entry.push_back(point);
    }
    return true;
}

void prepareForGlow(Object3D& object) {
    for (Polygon& polygon : object.polygons) {
        polygon.flags.set({PolygonFlag::transparent, PolygonFlag::excluded});
        polygon.kind = kindTranslucent;
    }
    std::ranges::fill(object.vertexColours, Vector{1, 1, 1});
    object.pointWeights.assign(static_cast<size_t>(object.points.size()), 0);
}

// --- Glow

constexpr float freshStrength = 3, strengthLostPerSecond = 2.5f;
constexpr double reachSquared = 5000;  // at the scale 1
constexpr double fading = 0.125, brightest = 0.5;

// False when it leaves no point lit.
bool spread(Object3D& object, const ShieldGlow& hit, double reach, double seconds) {
    const Vector centre = object.polygons[hit.polygon].centre;
    const double strength = hit.strength, atRim = std::min(strength * 0.25, 1.0);
    bool glows = false;
    for (int i = 0; i < object.points.size(); ++i) {
        const double away = vectorLengthSquared(object.points[i] - centre) / reach;
        const double gain =
            std::clamp(atRim * away * away - strength * (away * away - 1), 0.0, 1.0);
        float& weight = object.pointWeights[static_cast<size_t>(i)];
        const double lit = weight + (gain - fading) * seconds;
        glows |= lit >= 0;
        weight = static_cast<float>(std::clamp(lit, 0.0, brightest));
    }
    return glows;
}

bool isLit(const Object3D& object, const Polygon& polygon) {
    for (int k = 0; k < polygon.vertexCount; ++k)
        if (object.pointWeights[static_cast<size_t>(object.pointIndex(polygon, k))] != 0)
            return true;
    return false;
}

// --- Switching

template <void (*operation)(Resource*)>
void forFacings(Resource* shields) {
    resourceForEach(shields->children, [](Resource& node) {
        if (!node.has(ResourceFlag::damageArea)) operation(&node);
    });
}

bool raiseFacings(Resource* shields, ResourceProblems problems) {
    if (!problems) forFacings<resourceActivate>(shields);
    return !problems;
}

void askForPowerAgain(Resource* node) {
    node->flags2.set(ResourceFlag2::activating);
    resourceSwitchOn(node);
}

void shieldPowerLost(Resource* node) {
    node->flags.clear(ResourceFlag::switchedOn);
    node->flags2.clear(ResourceFlag2::engageWanted);
    if (node->activateTime < 1) return askForPowerAgain(node);

    if (shipGetPlayer()) resourceSayMessage(node, M_DEFAULT_ACTIVATE);
    if (node->activationEvent) return;
    const auto comeBack = [waiting = Ref(node)] {
        if (!waiting) return;
        waiting->activationEvent = {};
        if (!resourceIsOnline(waiting.get())) askForPowerAgain(waiting.get());
    };
    node->activationEvent = eventAdd(comeBack, node->activateTime);
}

}  // namespace

std::shared_ptr<ShieldMesh> shieldLoadMesh(std::string_view path, float x, float y, float z) {
    auto mesh = std::make_shared<ShieldMesh>();
    mesh->object.reset(objectLoad(path, x, y, z));
    if (!mesh->object) {
        logMissing("shield", path);
        return nullptr;
    }
    const std::string tables = std::string(path.substr(0, path.rfind('.'))) + ".sld";
    const auto file = fileLoadWhole(tables);
    if (!file) {
        logMissing("shield", tables);
        return nullptr;
    }
    if (!shieldReadTables(*mesh, *file, mesh->object->points.size())) {
        logDataFault(tables, 0, {},
                     "damaged, or number of points in obj not same as in shield file");
        return nullptr;
    }
    prepareForGlow(*mesh->object);
    return mesh;
}

bool shieldReadTables(ShieldMesh& mesh, std::span<const uint8_t> file, int points) {
    ByteReader reader(file);
    return reader.i16be() == points && !reader.failed() && readTable(reader, points, mesh.tableA) &&
           readTable(reader, points, mesh.tableB);
}

void shipBindShieldSurfaces(Ship* ship) {
    const Object3D& object = *ship->shield->object;
    if (object.surfaces.size() <= 1) return;
    ship->shieldPolygonSurface.assign(static_cast<size_t>(object.polygons.size()), 0);
    for (int i = 0; i < object.surfaces.size(); ++i) {
        const Surface& surface = object.surfaces[i];
        if (!ship->shieldSurfaceSystems.emplace_back(shipFindResource(ship, surface.name)))
            logDataFault(shipFolderPath(ship->folderName, ship->fileName + ".shp"), 0, {},
                         "Couldn't find shield surface " + surface.name);
        for (const int polygon : surface.polygonList)
            ship->shieldPolygonSurface[static_cast<size_t>(polygon)] = i;
    }
}

Resource* shipShieldFacingAt(const Ship* ship, int polygon) {
    if (polygon < 0 || polygon >= std::ssize(ship->shieldPolygonSurface)) return nullptr;
    const int surface = ship->shieldPolygonSurface[static_cast<size_t>(polygon)];
    return ship->shieldSurfaceSystems[static_cast<size_t>(surface)];
}

void shieldSetPosition(ShieldMesh* mesh, const Vector& position) {
    if (mesh) objectSetPositionVector(mesh->object.get(), position);
}

void shieldSetOrientation(ShieldMesh* mesh, const Matrix& orientation) {
    if (mesh) mesh->object->orientation = orientation;
}

void shieldShowHit(Ship* ship, ShieldMesh* mesh, int polygon, int sound, float amount) {
    shieldShowHitLocal(ship, mesh, polygon, sound, amount);
    if (mesh && netGameActive() && shipIsLocal(ship))
        peers().netSendShieldHit(ship, polygon, sound, amount);
}

void shieldShowHitLocal(Ship* ship, ShieldMesh* mesh, int polygon, int sound, float) {
    if (!mesh || polygon < 0 || polygon >= mesh->object->polygons.size()) return;
    auto hit = std::ranges::find(mesh->hits, polygon, &ShieldGlow::polygon);
    if (hit == mesh->hits.end()) hit = mesh->hits.insert(mesh->hits.begin(), {polygon});
    hit->strength = freshStrength;
    if (ship && ship->object) doExplosion(ship->object->position, ship->location, sound);
}

void shieldUpdateHits(ShieldMesh* mesh) {
    if (!mesh) return;
    const double seconds = mainGetFrameTime();
    const double scale = mesh->ship && mesh->ship->Scale != 0 ? mesh->ship->Scale : 1;
    for (auto hit = mesh->hits.begin(); hit != mesh->hits.end();) {
        const bool glows = spread(*mesh->object, *hit, reachSquared * scale * scale, seconds);
        hit->strength =
            std::max(hit->strength - strengthLostPerSecond * static_cast<float>(seconds), 0.f);
        hit = glows ? hit + 1 : mesh->hits.erase(hit);
    }
}

void shieldDraw(ShieldMesh* mesh) {
    if (!mesh || mesh->hits.empty() || !cameraGetCurrent()) return;
    Object3D& object = *mesh->object;
    for (Polygon& polygon : object.polygons)
        polygon.set(PolygonFlag::excluded,
                    polygon.has(PolygonFlag::noNormal) || !isLit(object, polygon));
    polyDrawObject(&object, polyDrawFullBright | polyDrawNoCulling);
}

void shieldInstallHooks(Ship* ship) {
    Resource* const shields = ship->shields;
    if (!shields) return;
    shields->onDeactivate = forFacings<resourceDeactivate>;
    shields->onPowered = shields->onRepowered = raiseFacings;
    shields->onActivationResult = [](Resource* node, bool, ResourceProblems problems) {
        return raiseFacings(node, problems);
    };
    shields->onPowerLost = shieldPowerLost;
    for (Resource* const facing : shipShieldFacings(ship))
        if (facing) facing->onPowerLost = shieldPowerLost;
}
