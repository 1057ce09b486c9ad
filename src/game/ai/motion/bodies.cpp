#include "game/ai/motion/bodies.h"

#include "base/text.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/debug.h"
#include "game/ship/ship.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/world/galaxy/starsystem.h"
#include "math/interpolate.h"
#include "math/orbits.h"
#include "math/rotation.h"

namespace {

template <class Test>
const SystemBody* findBody(const StarSystem* system, Test test) {
    if (!system) return nullptr;
    const auto found = std::ranges::find_if(system->bodies, test);
    return found == system->bodies.end() ? nullptr : &*found;
}

const SystemBody* terrainOf(const Ship* object, BodyType type) {
    return findBody(shipStarSystemRecord(object), [&](const SystemBody& body) {
        return body.type == type && textEqualNoCase(body.parentName, object->name);
    });
}

int lastBodyOf(const StarSystem& system, std::initializer_list<BodyType> types) {
    int index = system.bodyCount() - 1;
    while (index >= 0 && std::ranges::find(types, system.body(index)->type) == types.end()) --index;
    return index;
}

BodyShell shellOf(const SystemBody* body) {
    if (!body) return {};
    const Vector& radii = body->shell.radii;
    return {body, max3(radii.x, radii.y, radii.z)};
}

BodyBelt beltOf(const SystemBody* body, double tilt) {
    return {body, vec3dUnitInYZPlane(tilt), body->belt.height, body->belt.innerRadius,
            body->belt.outerRadius};
}

// The point is in the object's frame, in whose x-z plane its belt lies.
bool isInTerrain(const Ship* object, const DVector& point, bool holeIsFree) {
    if (const SystemBody* shell = terrainObjectAtmosphere(object)) {
        const Vector& radii = shell->shell.radii;
        if (vec3dLength({point.x / radii.x, point.y / radii.y, point.z / radii.z}) < 1) return true;
    }
    const BodyBelt belt = terrainObjectBeltBody(object);
    const double radius = std::hypot(point.x, point.z);
    return belt.body && std::abs(point.y) <= belt.height / 2 && radius <= belt.outer &&
           (radius >= belt.inner || !holeIsFree);
}

// A ship in warp is where it will arrive.
bool occupies(const Ship* other, const StarSystem* system, const DVector& point, double room,
              bool holeIsFree) {
    constexpr double bodyClearance = 5000;
    if (other == shipGetCameraShip() || other->flags.has(ShipState::hidden)) return false;
    const bool inWarp = ShipIsWarpingWithDrive(other);
    if ((inWarp ? shipWarpDestinationSystem(other) : shipStarSystemRecord(other)) != system)
        return false;
    const DVector offset = point - (inWarp ? DVector(other->warpArrival) : shipPosition(other));
    if (other->flags2.has(ShipState2::celestialBody)) {
        if (isInTerrain(other, mat3dTransMulVec(shipOrientation(other), offset), holeIsFree))
            return true;
        room += bodyClearance;
    }
    return room + other->radius > vec3dLength(offset);
}

}  // namespace

StarSystem* shipStarSystemRecord(const Ship* ship) {
    return shipIsValid(ship) ? systemRecordAt(ship->location) : nullptr;
}

StarSystem* shipCurrentStarSystem(const Ship* ship) { return shipStarSystemRecord(ship); }

StarSystem* shipWarpDestinationSystem(const Ship* ship) {
    if (!shipIsValid(ship) || !ship->destination) return nullptr;
    return systemRecordAt(ship->destination->location);
}

const SystemBody* systemFindBodyByName(const StarSystem* system, std::string_view name) {
    return findBody(system,
                    [&](const SystemBody& body) { return textEqualNoCase(body.name, name); });
}

int bodyIndexInSystem(const Ship* object) {
    const StarSystem* system = shipStarSystemRecord(object);
    const SystemBody* found = findBody(
        system, [&](const SystemBody& body) { return body.isShipBacked() && body.ship == object; });
    return found ? int(found - system->bodies.data()) : -1;
}

int GetNumberOfOutermostPlanetInSystem(const Location& location) {
    const StarSystem* system = systemRecordAt(location);
    if (!system) {
        debugPrint("System not found in function GetNumberOfOutermostPlanetInSystem.");
        return -1;
    }
    int index = lastBodyOf(*system, {BodyType::planet});
    if (index < 0) index = lastBodyOf(*system, {BodyType::sun, BodyType::moon});
    if (index < 0) debugPrint("Error - no planet to warp to!\n");
    return index;
}

const SystemBody* GetNameOfCelestialBodyInSystem(const Location& location, int index) {
    const StarSystem* system = systemRecordAt(location);
    if (!system) {
        debugPrint("System not found in function GetNameOfCelestialBodyInSystem.");
        return nullptr;
    }
    const SystemBody* body = system->body(index);
    if (!body) debugPrint("Invalid body handle given to GetNameOfCelestialBodyInSystem\n");
    return body;
}

std::optional<DVector> GetPositionOfCelestialBodyInSystem(const StarSystem* system, int index,
                                                          double time) {
    if (!system) {
        debugPrint("System not found in function GetPositionOfCelestialBodyInSystem.");
        return {};
    }
    const SystemBody* body = system->body(index);
    if (!body) {
        debugPrint("Invalid body handle given to GetPositionOfCelestialBodyInSystem\n");
        return {};
    }
    const int parent = systemFindParentBody(system, index);
    if (parent < 0 || (body->major == 0 && body->minor == 0)) return DVector(body->coordinates);
    const DVector focus = *GetPositionOfCelestialBodyInSystem(system, parent, time);
    return DVector(systemOrbitPosition(*body, vec3dToFloats(focus), time));
}

std::optional<BodyPlace> systemBodyPositionAndSpin(const StarSystem* system, int index,
                                                   double time) {
    const std::optional<DVector> position = GetPositionOfCelestialBodyInSystem(system, index, time);
    if (!position) return {};
    const SystemBody& body = *system->body(index);
    if (body.rotationPeriod <= 0)
        return BodyPlace{*position, InclinedCircularOrbitPosition(body.rotationAngle, 1, 0)};
    return BodyPlace{*position,
                     InclinedCircularOrbitPosition(body.rotationAngle, body.rotationPeriod, time)};
}

const SystemBody* terrainObjectAtmosphere(const Ship* object) {
    return terrainOf(object, BodyType::shell);
}

BodyShell terrainObjectAtmosphereBody(const Ship* object) {
    return shellOf(terrainObjectAtmosphere(object));
}

BodyShell systemPlanetAtmosphereBody(const StarSystem* system, int index) {
    const SystemBody* planet = system ? system->body(index) : nullptr;
    if (!planet) return {};
    return shellOf(findBody(system, [&](const SystemBody& body) {
        return body.type == BodyType::shell &&
               (body.parent == planet || textEqualNoCase(body.parentName, planet->name));
    }));
}

BodyBelt terrainObjectBeltBody(const Ship* object) {
    const SystemBody* belt = terrainOf(object, BodyType::belt);
    return belt ? beltOf(belt, belt->rotationAngle) : BodyBelt{};
}

BodyBelt systemPlanetBeltBody(const StarSystem* system, int index) {
    const SystemBody* planet = system ? system->body(index) : nullptr;
    if (!planet) return {};
    const SystemBody* belt = findBody(system, [&](const SystemBody& body) {
        return body.type == BodyType::belt &&
               (body.parent == planet || textEqualNoCase(body.parentName, planet->name));
    });
    return belt ? beltOf(belt, planet->rotationAngle) : BodyBelt{};
}

Ship* shipPointObstructed(const Ship* ship, const StarSystem* system, const DVector& point,
                          bool holeIsFree, double keepAway) {
    constexpr double margin = 1000;
    for (Ship& other : ships()) {
        if (!other.object) continue;
        const bool obstructs =
            &other == ship ? vec3dLength(point - shipPosition(ship)) < keepAway
                           : occupies(&other, system, point, ship->radius + margin, holeIsFree);
        if (obstructs) return &other;
    }
    return nullptr;
}
