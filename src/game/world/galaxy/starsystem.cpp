#include "game/world/galaxy/starsystem.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/ship/ship.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/sysindex.h"
#include "math/orbits.h"

#include <algorithm>

namespace {

constexpr int sectorsAcross = 4, systemsAcross = 32;
constexpr int orbitSamples = 30;
constexpr float arrivalRadii = 10;

struct Systems {
    std::vector<StarSystem> all;
    std::vector<int> grid;  // indexes, or -1
};
ProgramState<Systems> systems;

int* cellOf(const Location& location) {
    const int sector = location.sector[0], x = location.system[0], y = location.system[1];
    const auto within = [](int number, int across) { return number >= 0 && number < across; };
    if (systems->grid.empty() || !within(sector, sectorsAcross) || !within(x, systemsAcross) ||
        !within(y, systemsAcross))
        return nullptr;
    return &systems->grid[static_cast<size_t>((sector * systemsAcross + x) * systemsAcross + y)];
}

float extentOf(const SystemBody& body) {
    float extent = 0;
    for (int i = 0; i < orbitSamples; ++i) {
        const Vector at = systemOrbitPosition(body, {}, double(body.period) * i / orbitSamples);
        extent = std::max({extent, std::abs(at.x), std::abs(at.y), std::abs(at.z)});
    }
    return extent;
}

}  // namespace

Vector systemOrbitPosition(const SystemBody& body, const Vector& centre, double time) {
    return BodyOrbitPosition(centre, body.majorAngle, body.minorAngle, body.major, body.minor, 0,
                             body.period, time);
}

void systemsAllocate(size_t count) {
    systems->all.assign(count, {});
    systems->grid.assign(sectorsAcross * systemsAcross * systemsAcross, -1);
}

void systemClaimPlace(const Location& location, int index) {
    if (int* const cell = cellOf(location)) *cell = index;
}

void systemsFree() { *systems = {}; }

std::span<StarSystem> starSystems() { return systems->all; }

int systemIndexAtSector(const Location& location) {
    const int* const cell = cellOf(location);
    return cell ? *cell : -1;
}

int systemIndexHere() { return systemIndexAtSector(spaceGetStoredLocation()); }

StarSystem* systemRecordAt(const Location& location) {
    const int index = systemIndexAtSector(location);
    return index < 0 ? nullptr : &systems->all[static_cast<size_t>(index)];
}

StarSystem* systemFindByName(std::string_view name) {
    for (StarSystem& system : systems->all)
        if (!name.empty() && textEqualNoCase(system.name, name)) return &system;
    return nullptr;
}

int systemFindBodyIndex(std::string_view systemName, std::string_view body) {
    const StarSystem* const system = systemFindByName(systemName);
    for (int i = 0; system && !body.empty() && i < system->bodyCount(); ++i)
        if (textEqualNoCase(system->body(i)->name, body)) return i;
    return -1;
}

int systemFindParentBody(const StarSystem* system, int index) {
    const SystemBody* const body = system ? system->body(index) : nullptr;
    if (!body || (body->type != BodyType::moon && body->type != BodyType::planet)) return -1;
    const BodyType wanted = body->type == BodyType::moon ? BodyType::planet : BodyType::sun;
    while (index >= 0 && system->body(index)->type != wanted) --index;
    return index;
}

const SystemBody* shipGetBody(const Ship* ship) {
    if (!ship || !ship->flags2.has(ShipState2::celestialBody)) return nullptr;
    for (const StarSystem& system : systems->all)
        for (const SystemBody& body : system.bodies)
            if (body.ship == ship) return &body;
    return nullptr;
}

double GetDiameterOfCelestialBodyInSystem(const Location& location, int index) {
    const StarSystem* const system = systemRecordAt(location);
    const SystemBody* const body = system ? system->body(index) : nullptr;
    return body ? body->scale * 1000.0 : 0;
}

std::optional<Vector> systemBodyArrivalPoint(const Location& location, int index) {
    const StarSystem* const system = systemRecordAt(location);
    if (!system) return {};
    const SystemBody* const body = system->body(index == -1 ? system->bodyCount() - 1 : index);
    if (!body || !body->ship) return {};
    return body->ship->object->position - Vector{0, 0, arrivalRadii * body->ship->radius};
}

Vector spaceGetZRBodyPosition(const Location& location, int index) {
    if (!spaceIsCurrentLocation(location)) return {};
    return systemBodyArrivalPoint(location, index).value_or(Vector());
}

float systemOrbitExtent(const Location& location) {
    const StarSystem* const system = systemRecordAt(location);
    float extent = 0;
    for (int i = 0; system && i < system->bodyCount(); ++i) {
        if (systemFindParentBody(system, i) != 0) continue;
        const SystemBody& planet = *system->body(i);
        if (planet.major == 0 && planet.minor == 0) return 0;
        extent = std::max(extent, extentOf(planet));
    }
    return extent;
}

std::optional<Location> spaceGetSystemLocation(std::string_view name) {
    const StarSystem* const system = systemFindByName(name);
    return system ? std::optional(system->location) : std::nullopt;
}

std::optional<Location> spaceGetPositionByName(std::string_view name) {
    if (const auto location = spaceGetSystemLocation(name)) return location;
    const SysIndexEntry* const entry = sysIndexFindName(name);
    return entry ? std::optional(locationMasked(entry->location)) : std::nullopt;
}

std::string spaceGetSystemName(const Location& location) {
    const auto found = std::ranges::find(systems->all, location, &StarSystem::location);
    return found == systems->all.end() ? "Unknown" : found->name;
}

std::vector<std::string> spaceListSystemsHere() {
    std::vector<std::string> names;
    for (const StarSystem& system : systems->all)
        if (system.mapAllowance != 0 &&
            spaceIsCurrentQuadSect(system.location.quadrant, system.location.sector))
            names.push_back(system.name);
    std::ranges::sort(names, TextLessNoCase());
    return names;
}

std::vector<std::string> spaceListBodyNames(const Location& location) {
    std::vector<std::string> names;
    if (const StarSystem* const system = systemRecordAt(location))
        for (const SystemBody& body : system->bodies)
            if (body.type >= BodyType::sun && body.type <= BodyType::nebula)
                names.push_back(body.name);
    return names;
}

void spaceSetSystemAllowance(std::string_view name, int value) {
    if (StarSystem* const system = systemFindByName(name)) system->mapAllowance = value;
}

void spaceSetDefaultWarpLocation(std::string_view name, std::string_view body,
                                 const Vector& offset) {
    StarSystem* const system = systemFindByName(name);
    if (!system) return logLine("COULDN'T FIND SYSTEM FOR DEFAULT WARP LOCATION!!!");
    system->defaultWarpBody = systemFindBodyIndex(name, body);
    system->defaultWarpOffset = offset;
}
