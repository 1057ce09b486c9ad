// The bodies that the map shows at a location: those of its "*.sys" file, or generated ones.
//
// Nothing is kept between calls. Generating reseeds the game's generator, so that a location always
// has the same bodies.
#pragma once

#include "game/world/galaxy/bodyclass.h"
#include "game/world/galaxy/sysfile.h"

// Each where the stardate has it on its orbit.
std::vector<SysBody> systemLoadBodies(const Location& location);
float systemBodiesExtent(const Location& location);

struct PeriodRange {
    double least = 100, spread = 1000, unit = 86400;  // days
};
SysOrbit bodyRandomOrbit(float radius, PeriodRange period = {});  // four draws

// Append to the list. Each slot between the two radii gets a body by chance.
void systemGenerateOrbitBodies(std::vector<SysBody>& bodies, int parent, ObjectType type,
                               float innerRadius, float outerRadius, int slots);
void systemGeneratePlanets(std::vector<SysBody>& bodies, int sun, int slots);  // with their moons
void systemGenerateMoons(std::vector<SysBody>& bodies, int planet);

struct IconDeleter {
    void operator()(SpriteInstance* icon) const;
};
using BodyIcon = std::unique_ptr<SpriteInstance, IconDeleter>;
// One for each body; null where not even the default picture is there.
std::vector<BodyIcon> systemLoadBodyIcons(std::span<const SysBody> bodies);

// At the current location the world objects answer: 0 is the sun, any other number a planet's
// slot. Elsewhere, and for the position in a text system, the number is the body's index.
const StarClass* spaceGetPlanetInfo(const Location& location, int number);
std::optional<Vector> spaceGetPlanetPosition(const Location& location, int number);

double GetMass(const WorldObject* object);  // 0 unless it is a sun, planet or moon
inline double bodyGetMassZero(const WorldObject*) { return 0; }
inline double bodyGetDensityZero(const WorldObject*) { return 0; }
