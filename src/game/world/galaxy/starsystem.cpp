#include "game/world/galaxy/starsystem.h"

#include "base/notyet.h"

void systemsAllocate(size_t) { NOT_YET(); }

void systemClaimPlace(const Location&, int) { NOT_YET(); }

void systemsFree() { NOT_YET(); }

std::span<StarSystem> starSystems() {
    NOT_YET();
    return {};
}

int systemIndexAtSector(const Location&) {
    NOT_YET();
    return {};
}

int systemIndexHere() {
    NOT_YET();
    return {};
}

StarSystem* systemRecordAt(const Location&) {
    NOT_YET();
    return {};
}

StarSystem* systemFindByName(std::string_view) {
    NOT_YET();
    return {};
}

int systemFindBodyIndex(std::string_view, std::string_view) {
    NOT_YET();
    return {};
}

int systemFindParentBody(const StarSystem*, int) {
    NOT_YET();
    return {};
}

const SystemBody* shipGetBody(const Ship*) {
    NOT_YET();
    return {};
}

double GetDiameterOfCelestialBodyInSystem(const Location&, int) {
    NOT_YET();
    return {};
}

std::optional<Vector> systemBodyArrivalPoint(const Location&, int) {
    NOT_YET();
    return {};
}

Vector spaceGetZRBodyPosition(const Location&, int) {
    NOT_YET();
    return {};
}

float systemOrbitExtent(const Location&) {
    NOT_YET();
    return {};
}

std::optional<Location> spaceGetPositionByName(std::string_view) {
    NOT_YET();
    return {};
}

std::optional<Location> spaceGetSystemLocation(std::string_view) {
    NOT_YET();
    return {};
}

std::string spaceGetSystemName(const Location&) {
    NOT_YET();
    return {};
}

std::vector<std::string> spaceListSystemsHere() {
    NOT_YET();
    return {};
}

std::vector<std::string> spaceListBodyNames(const Location&) {
    NOT_YET();
    return {};
}

void spaceSetSystemAllowance(std::string_view, int) { NOT_YET(); }

void spaceSetDefaultWarpLocation(std::string_view, std::string_view, const Vector&) { NOT_YET(); }
