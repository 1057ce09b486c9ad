#include "game/world/galaxy/sysbodies.h"

#include "base/random.h"
#include "base/text.h"
#include "engine3d/object.h"
#include "game/core/clock.h"
#include "game/core/files.h"
#include "game/picture/icons.h"
#include "game/world/galaxy/loading.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/sectors.h"
#include "game/world/galaxy/sysindex.h"
#include "game/world/objects.h"
#include "math/orbits.h"

#include <algorithm>
#include <numbers>

namespace {

constexpr int bodyOdds = 96, steepOdds = 15;  // in 256
constexpr float outermostOrbit = systemHalfWidth - 10000;
constexpr int iconRate = 7;

bool chance(int odds) { return (randNext() & 255) < odds; }

float randomTilt() {
    return static_cast<float>((17.5 - randNext() * 33.0 / 32767) * std::numbers::pi / 180);
}

SysBody bodyOfClass(ObjectType type, int classCode, int parent) {
    SysBody body;
    body.type = type;
    body.classCode = classCode;
    body.parent = parent;
    if (const ObjectDefinition* const definition = bodyClassObjectNames(classCode)) {
        body.definition = definition->name;
        body.name = body.displayName = definition->displayName;
    }
    return body;
}

std::vector<SysBody> generateSystem(int seed) {
    const auto star = galaxyGenerateStar(seed);
    if (!star) return {};
    std::vector<SysBody> bodies{bodyOfClass(ObjectType::sun, *star, -1)};
    if (bodies[0].name.empty()) return {};
    systemGeneratePlanets(bodies, 0, starClassOf(*star).childSlots);
    return bodies;
}

// Moons come last: one may stand before its belt in the list.
void placeOnOrbits(std::vector<SysBody>& bodies) {
    const int date = clockGetStarDate();
    for (const ObjectType type : {ObjectType::planet, ObjectType::belt, ObjectType::moon}) {
        for (SysBody& body : bodies) {
            if (body.type != type) continue;
            const Vector centre =
                body.parent < 0 ? Vector() : bodies[static_cast<size_t>(body.parent)].position;
            const SysOrbit& orbit = body.orbit;
            if (orbit.a == 0 && orbit.b == 0) continue;
            body.position = BodyOrbitPosition(centre, orbit.firstAngle, orbit.secondAngle, orbit.a,
                                              orbit.b, 0, orbit.period, date);
        }
    }
}

std::string iconPattern(int classCode) {
    const int texture = bodyClassUnpack(classCode).texture;
    const std::string stem = texture < sunTextureCount
                                 ? textFormat("%02dsun", texture + 1)
                                 : textFormat("%02dplt", texture - sunTextureCount + 1);
    return fileExists(mainResolvePath(stem + "000.icn")) ? stem + "%03d.icn" : "def%04d.gfx";
}

const WorldObject* bodyObject(int number) {
    if (number == 0) return objmgrFindNextOfType(nullptr, ObjectType::sun);
    for (const WorldObject* one = nullptr; (one = objmgrFindNextOfType(one, ObjectType::planet));)
        if (one->userData && one->userData->slot == number) return one;
    return nullptr;
}

struct Planet {
    int classCode;
    Vector position;
};

std::optional<Planet> findPlanet(const Location& location, int number) {
    if (spaceIsCurrentLocation(location)) {
        const WorldObject* const object = bodyObject(number);
        if (!object) return {};
        return Planet{object->userData ? object->userData->classCode : 0, object->object->position};
    }
    const auto bodies = systemLoadBodies(location);
    if (number < 0 || number >= std::ssize(bodies)) return {};
    const SysBody& body = bodies[static_cast<size_t>(number)];
    return Planet{body.classCode, body.position};
}

}  // namespace

SysOrbit bodyRandomOrbit(float radius, PeriodRange period) {
    SysOrbit orbit;
    orbit.firstAngle = randomTilt();
    orbit.secondAngle = randomTilt();
    if (chance(steepOdds)) {
        orbit.firstAngle *= 5;
        orbit.secondAngle *= -5;
    }
    orbit.a = static_cast<float>(radius * 1.4225 / 2);
    orbit.b = static_cast<float>(radius * 0.65);
    orbit.focusOffset = radius - orbit.a;
    orbit.period =
        static_cast<float>((randNext() * period.spread / 32767 + period.least) * period.unit);
    return orbit;
}

void systemGenerateOrbitBodies(std::vector<SysBody>& bodies, int parent, ObjectType type,
                               float innerRadius, float outerRadius, int slots) {
    if (outerRadius <= innerRadius) return;
    for (int slot = 0; slot < slots; ++slot) {
        if (!chance(bodyOdds)) continue;
        const float step = (outerRadius - innerRadius) / static_cast<float>(slots);
        SysBody& body = bodies.emplace_back(bodyOfClass(type, bodyRandomClass(type), parent));
        body.orbit = bodyRandomOrbit(innerRadius + static_cast<float>(slot) * step);
    }
}

void systemGeneratePlanets(std::vector<SysBody>& bodies, int sun, int slots) {
    const float radius = starClassGetBodyRadius(bodies[static_cast<size_t>(sun)].classCode);
    const int first = static_cast<int>(bodies.size());
    systemGenerateOrbitBodies(bodies, sun, ObjectType::planet, 50 * radius, outermostOrbit, slots);
    const int end = static_cast<int>(bodies.size());
    for (int planet = first; planet < end; ++planet) systemGenerateMoons(bodies, planet);
}

void systemGenerateMoons(std::vector<SysBody>& bodies, int planet) {
    const StarClass& kind = starClassOf(bodies[static_cast<size_t>(planet)].classCode);
    systemGenerateOrbitBodies(bodies, planet, ObjectType::moon, 5 * kind.radius, 15 * kind.radius,
                              kind.childSlots);
}

std::vector<SysBody> systemLoadBodies(const Location& location) {
    const SysIndexEntry* const written = sysIndexFind(location);
    auto bodies =
        written ? systemReadSys(written->fileName) : generateSystem(galaxyCoordinateSeed(location));
    placeOnOrbits(bodies);
    return bodies;
}

float systemBodiesExtent(const Location& location) {
    float extent = 0;
    for (const SysBody& body : systemLoadBodies(location)) {
        const float a = body.orbit.a, b = body.orbit.b;
        const float offCentre = std::sqrt(std::max(a * a - b * b, 0.0f));
        extent = std::max(extent, a + offCentre + starClassGetBodyRadius(body.classCode));
    }
    return extent;
}

void IconDeleter::operator()(SpriteInstance* icon) const { iconFree(icon); }

std::vector<BodyIcon> systemLoadBodyIcons(std::span<const SysBody> bodies) {
    std::vector<BodyIcon> icons;
    for (const SysBody& body : bodies) {
        icons.emplace_back(iconLoad(spriteLoop, iconPattern(body.classCode), body.position, 1));
        if (icons.back()) spriteSetRate(*icons.back(), iconRate);
    }
    return icons;
}

const StarClass* spaceGetPlanetInfo(const Location& location, int number) {
    const auto planet = findPlanet(location, number);
    return planet ? &starClassOf(planet->classCode) : nullptr;
}

std::optional<Vector> spaceGetPlanetPosition(const Location& location, int number) {
    if (systemRecordAt(location)) {
        spaceLoadExtrasAt(location);
        return systemBodyArrivalPoint(location, number);
    }
    const auto planet = findPlanet(location, number);
    return planet ? std::optional(planet->position) : std::nullopt;
}

double GetMass(const WorldObject* object) {
    return object->userData ? bodyClassMass(object->type, object->userData->classCode) : 0;
}
