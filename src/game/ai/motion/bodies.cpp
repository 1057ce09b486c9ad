#include "game/ai/motion/bodies.h"

#include "base/notyet.h"

StarSystem* shipStarSystemRecord(const Ship*) {
    NOT_YET();
    return {};
}

StarSystem* shipCurrentStarSystem(const Ship*) {
    NOT_YET();
    return {};
}

StarSystem* shipWarpDestinationSystem(const Ship*) {
    NOT_YET();
    return {};
}

SystemBody* systemFindBodyByName(const StarSystem*, std::string_view) {
    NOT_YET();
    return {};
}

int bodyIndexInSystem(const Ship*) {
    NOT_YET();
    return {};
}

int GetNumberOfOutermostPlanetInSystem(const Location&) {
    NOT_YET();
    return {};
}

SystemBody* GetNameOfCelestialBodyInSystem(const Location&, int) {
    NOT_YET();
    return {};
}

std::optional<DVector> GetPositionOfCelestialBodyInSystem(const StarSystem*, int, double) {
    NOT_YET();
    return {};
}

std::optional<BodyPlace> systemBodyPositionAndSpin(const StarSystem*, int, double) {
    NOT_YET();
    return {};
}

SystemBody* terrainObjectAtmosphere(const Ship*) {
    NOT_YET();
    return {};
}

BodyShell terrainObjectAtmosphereBody(const Ship*) {
    NOT_YET();
    return {};
}

BodyShell systemPlanetAtmosphereBody(const StarSystem*, int) {
    NOT_YET();
    return {};
}

BodyBelt terrainObjectBeltBody(const Ship*) {
    NOT_YET();
    return {};
}

BodyBelt systemPlanetBeltBody(const StarSystem*, int) {
    NOT_YET();
    return {};
}

Ship* shipPointObstructed(const Ship*, const StarSystem*, const DVector&, bool, double) {
    NOT_YET();
    return {};
}
