#include "game/world/galaxy/loading.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "engine3d/camera.h"
#include "engine3d/light.h"
#include "game/ai/motion/bodies.h"
#include "game/ai/order/motionorders.h"
#include "game/core/clock.h"
#include "game/core/frametime.h"
#include "game/core/teams.h"
#include "game/ship/flight/place.h"
#include "game/ship/life/services.h"
#include "game/ship/load/classes.h"
#include "game/ship/load/model.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/world/galaxy/encounters.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/sysfile.h"
#include "game/world/galaxy/sysindex.h"
#include "game/world/gascloud.h"
#include "game/world/objects.h"
#include "game/world/spaceview.h"
#include "math/rotation.h"

#include <algorithm>
#include <utility>

namespace {

struct Travel {
    ProcRef defaultEnter, defaultLeave;
    bool inLeaveScript = false;
    unsigned loadsBegun = 0;
};
ProgramState<Travel> travel;

// --- Scripts ------------------------------------------------------------------------------------

ProcRef scriptAt(const Location& location, bool entering) {
    const auto of = [entering](const auto& system) {
        return entering ? system.enterScript : system.leaveScript;
    };
    ProcRef own;
    if (const StarSystem* const system = systemRecordAt(location))
        own = of(*system);
    else if (const SysIndexEntry* const entry = sysIndexFind(location))
        own = of(*entry);
    return own ? own : entering ? travel->defaultEnter : travel->defaultLeave;
}

void runLeaveScript() {
    if (std::exchange(travel->inLeaveScript, true)) return;
    if (const ProcRef script = scriptAt(spaceGetStoredLocation(), false)) script.interrupt();
    travel->inLeaveScript = false;
}

// --- Bodies -------------------------------------------------------------------------------------

void fault(const StarSystem& system, const SystemBody& body, std::string_view what) {
    logDataFault(system.name, 0, body.name, what);
}

// The 3D object that a belt or a shell surrounds; null when there is none.
Object3D* resolveParent(StarSystem& system, SystemBody& body) {
    const auto parent = std::ranges::find_if(system.bodies, [&body](const SystemBody& other) {
        return textEqualNoCase(other.name, body.parentName);
    });
    if (parent == system.bodies.end() || !parent->ship) {
        fault(system, body, "Unable to find parent " + body.parentName + ".");
        return nullptr;
    }
    body.parent = &*parent;
    return parent->ship->object;
}

void loadShell(StarSystem& system, SystemBody& body) {
    if (Object3D* const parent = resolveParent(system, body))
        atmosphereCreate(parent, body.shell, system.location, body.scale);
}

void loadBelt(StarSystem& system, SystemBody& body) {
    Object3D* const parent = resolveParent(system, body);
    if (!parent || beltCreateForBody(parent, body.belt, system.location)) return;
    fault(system, body, "Unable to make track");
}

void loadNebula(const StarSystem& system, SystemBody& body) {
    const Vector& angles = body.nebula.orientation;
    Matrix x, y, z, orientation;
    matrixRotationX(x, angles.y);
    matrixRotationY(y, angles.x);
    matrixRotationZ(z, angles.z);
    matrixMultiply(x, y, orientation);
    matrixMultiply(orientation, z, orientation);
    gasCloudCreate(body.nebula.model, body.nebula.position, body.nebula.radius, orientation,
                   system.location);
    body.nebula.created = true;
}

void loadWallpaper(SystemBody& body) {
    Object3D* const object = body.wallpaper.object = objectLoad(body.wallpaper.file, 0, 0, 0);
    if (object)
        matrixTurnAxis2Toward(object->orientation, body.wallpaper.direction, object->orientation);
}

void putInOrbit(const StarSystem& system, int index, int date) {
    const SystemBody& body = *system.body(index);
    const SystemBody* const parent = system.body(systemFindParentBody(&system, index));
    if (!parent || (body.major == 0 && body.minor == 0)) return;
    if (!parent->ship) return fault(system, body, "Parent body does not exist for orbit!");
    Ship* const ship = body.ship.get();
    shipPlaceAt(ship, systemOrbitPosition(body, parent->ship->object->position, date));
    shipOrderShipOrbitShip(ship, parent->ship.get(), body.majorAngle, body.minorAngle, body.major,
                           body.minor, 0, body.period, body.rotationAngle, body.rotationPeriod);
}

bool loadShip(const StarSystem& system, SystemBody& body) {
    Ship* const ship = systemLoadShip(body.fileName, body.coordinates);
    if (!ship) return false;
    ship->location = locationMasked(system.location);
    ship->galaxyPosition = locationCombine(ship->location);
    ship->flags2.set(ShipState2::celestialBody);
    shipSetTeam(ship, teamGetNeutral());
    ship->name = body.name;
    body.ship = ship;
    shipSetScale(ship, body.scale);
    bodyPlaceLights(body);
    return true;
}

void loadBody(StarSystem& system, int index, int date) {
    SystemBody& body = system.bodies[static_cast<size_t>(index)];
    switch (body.type) {
        case BodyType::shell:
            return loadShell(system, body);
        case BodyType::belt:
            return loadBelt(system, body);
        case BodyType::nebula:
            return loadNebula(system, body);
        case BodyType::wallpaper:
            return loadWallpaper(body);
        default:
            if (!body.ship && loadShip(system, body)) putInOrbit(system, index, date);
    }
}

void unloadBody(SystemBody& body) {
    body.nebula.created = false;
    objectFreeTree(std::exchange(body.wallpaper.object, nullptr));
    body.parent = nullptr;
    body.ship.reset();
}

}  // namespace

Ship* systemLoadShip(std::string_view className, const Vector& position) {
    if (shipClassFindByFile(className))
        return loadShipSystems(className, false, position.x, position.y, position.z);
    if (!className.empty()) logMissing("ship class", className);
    return nullptr;
}

void bodyPlaceLights(const SystemBody& body) {
    if (!body.ship) return;
    for (Light* light : body.ship->object->lights)
        light->location = locationMasked(body.ship->location);
}

void spaceLoadSystem(const Location& asked) {
    const Location location = asked;  // it may be a ship's own, which a script can change
    const unsigned thisLoad = ++travel->loadsBegun;
    if (spaceIsCurrentLocation(location)) return spaceStoreLocation(location);

    spaceSetBackdropMode(0);
    runLeaveScript();
    if (travel->loadsBegun != thisLoad) return;  // the script has sent the player elsewhere
    spaceStoreLocation(location);
    spaceLoadExtrasAt(spaceGetStoredLocation());
    if (const ProcRef script = scriptAt(location, true)) script.interrupt();
    mainResetFrameTime();
}

bool spaceSetPositionByName(std::string_view system) {
    const auto location = spaceGetPositionByName(system);
    if (location) spaceLoadSystem(*location);
    return location.has_value();
}

void spaceResetLocation() {
    spaceForgetLocation();
    spaceLoadSystem({});
}

void spaceClearLocation() {
    spaceForgetLocation();
    cameraSetBackground(0);
    lightSetAmbientColour(0, 0, 0);
}

void spaceLoadExtrasAt(const Location& location) {
    if (const int index = systemIndexAtSector(location); index >= 0) systemLoadExtras(index);
}

void spaceLoadSystemRelative(const Location::Triple& offset, Location& location) {
    if (offset == Location::Triple{}) return;
    location = locationMoved(location, offset);
    spaceLoadExtrasAt(location);
}

void systemLoadExtras(int index) {
    StarSystem& system = starSystems()[static_cast<size_t>(index)];
    if (std::exchange(system.extrasLoaded, true)) return;
    const int date = clockGetStarDate();
    const auto outermost = GetPositionOfCelestialBodyInSystem(
        &system, GetNumberOfOutermostPlanetInSystem(system.location), date);
    for (int body = 0; body < system.bodyCount(); ++body) loadBody(system, body, date);
    encounterRoll(system, outermost.value_or(DVector()));
}

void spaceUnloadSystem() {
    gasCloudsFreeAll();
    beltFreeAll();
    atmosphereFree();
    for (StarSystem& system : starSystems()) {
        for (SystemBody& body : system.bodies) unloadBody(body);
        system.extrasLoaded = false;
    }
}

void spaceForgetShip(Ship* ship) {
    if (!ship->flags2.has(ShipState2::celestialBody)) return;
    beltForgetBody(ship->object);
    atmosphereForgetBody(ship->object);
    for (StarSystem& system : starSystems())
        for (SystemBody& body : system.bodies)
            if (body.ship == ship) body.ship.reset();
}

void spaceSetSystemEnterScript(std::string_view name, ProcRef script) {
    if (StarSystem* const system = systemFindByName(name))
        system->enterScript = script;
    else if (SysIndexEntry* const entry = sysIndexFindName(name))
        entry->enterScript = script;
}

void spaceSetSystemLeaveScript(std::string_view name, ProcRef script) {
    if (StarSystem* const system = systemFindByName(name))
        system->leaveScript = script;
    else if (SysIndexEntry* const entry = sysIndexFindName(name))
        entry->leaveScript = script;
}

void spaceSetDefaultEnterScript(ProcRef script) { travel->defaultEnter = std::move(script); }
void spaceSetDefaultLeaveScript(ProcRef script) { travel->defaultLeave = std::move(script); }

void systemSetEncountersAllowed(const Ship* ship, bool allowed) {
    if (StarSystem* const system = systemRecordAt(ship->location)) system->encountersOff = !allowed;
}

int spaceGetSunPlanetCount() {
    const WorldObject* const sun = objmgrFindNextOfType(nullptr, ObjectType::sun);
    return sun && sun->userData ? static_cast<int>(sun->userData->children.size()) : 0;
}
