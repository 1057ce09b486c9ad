// The bodies of a star system as the AI, the orders and the scripts ask for them.
//
// An "object" here is the ship record that stands for a sun, a planet or a moon.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

#include <optional>
#include <string_view>

struct Location;
struct SystemBody;

// Null for a ship that is not valid.
StarSystem* shipStarSystemRecord(const Ship* ship);
StarSystem* shipCurrentStarSystem(const Ship* ship);
StarSystem* shipWarpDestinationSystem(const Ship* ship);

const SystemBody* systemFindBodyByName(const StarSystem* system, std::string_view name);
int bodyIndexInSystem(const Ship* object);  // -1: none
// The last planet, else the last sun or moon, else -1.
int GetNumberOfOutermostPlanetInSystem(const Location& location);
const SystemBody* GetNameOfCelestialBodyInSystem(const Location& location, int index);
std::optional<DVector> GetPositionOfCelestialBodyInSystem(const StarSystem* system, int index,
                                                          double time);
struct BodyPlace {
    DVector position;
    DMatrix spin;
};
std::optional<BodyPlace> systemBodyPositionAndSpin(const StarSystem* system, int index,
                                                   double time);

// The gas around a body; all zero without any.
struct BodyShell {
    const SystemBody* body = nullptr;
    double radius = 0;  // the largest of its three
};
const SystemBody* terrainObjectAtmosphere(const Ship* object);
BodyShell terrainObjectAtmosphereBody(const Ship* object);
BodyShell systemPlanetAtmosphereBody(const StarSystem* system, int index);

// The rocks around a body; all zero without any.
struct BodyBelt {
    const SystemBody* body = nullptr;
    DVector axis;
    double height = 0, inner = 0, outer = 0;
};
BodyBelt terrainObjectBeltBody(const Ship* object);
BodyBelt systemPlanetBeltBody(const StarSystem* system, int index);

// Who leaves no room for the ship at the point: another ship, a body with its shell and belt, or
// the ship itself when it is nearer than keepAway. Null: the point is free.
Ship* shipPointObstructed(const Ship* ship, const StarSystem* system, const DVector& point,
                          bool holeIsFree, double keepAway);
