// The star systems that can be flown in, as their text files describe them (docs/systems.md), and
// the ways to find one. The records live from start-up to shut-down.
#pragma once

#include "base/ref.h"
#include "game/names.h"
#include "game/script/procref.h"
#include "game/world/atmosphere.h"
#include "game/world/belts.h"
#include "math/location.h"
#include "math/vector.h"

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct EncounterGroup;

// A ship's terrain word has the bits 1 << type and 1 << subtype.
enum class BodyType : int {
    unknown = 0,
    sun = 1,
    moon = 2,
    planet = 3,
    belt = 5,
    nebula = 6,
    wallpaper = 7,
    shell = 8,  // around another body; the subtype tells what it is
};
enum class BodySubtype : int {
    none = 0,
    ring = 9,
    corona = 10,
    atmosphere = 11,
    blackHole = 12,
    holeJet = 13,
    gasGiant = 14,
    ionField = 15,
    planetaryBelt = 16,
};

enum class TerrainKind : int {
    Jamming,
    Radiation,
    Damage,
    BreakdownChance,
    Interference,
    Feedback,
    SideEffects,
    Failure,
    Temperature,
    ECM,
    Movement,
    Static,
    Turbulence,
    SensorPenalty,
    WeaponBonus,
};

struct TerrainEffect {
    TerrainKind kind{};
    std::string name;  // of the system or weapon that it applies to
    float base = 0, maximum = 0, extra = 0;
    std::string sideEffectName;
    bool sideEffectFlag = false;
};

struct SystemBody {
    std::string name;
    std::string fileName;  // the ship class that stands for it
    BodyType type{};
    BodySubtype subtype{};
    bool gaseous = false;
    std::vector<TerrainEffect> effects;  // newest first
    std::vector<std::string> extras;     // newest first
    std::vector<std::string> info;
    float scale = 1;  // its diameter in thousands; of a shell, the distance at which it disappears
    float birth = 0, death = -1, mass = 0;
    int population = 0, water = 0, temperature = 0;
    float coronaRadius = 0;
    Vector coronaColor;

    // Suns, planets and moons.
    int classLetter = 0, colorCode = 0;
    Vector coordinates;
    float major = 0, minor = 0, majorAngle = 0, minorAngle = 0, focus = 0, period = 0;
    float rotationPeriod = 0, rotationAngle = 0;
    Ref<Ship> ship;

    // Belts and shells.
    std::string parentName;
    SystemBody* parent = nullptr;  // while the system is loaded
    BeltShape belt;
    AtmosphereShape shell;

    struct {
        std::string model;
        float radius = 0;
        Vector position, orientation;
        bool created = false;
    } nebula;

    struct {
        std::string file;
        Vector direction;
        float distance = 0;
        Object3D* object = nullptr;  // owned, while the system is loaded
    } wallpaper;

    bool isShipBacked() const { return type <= BodyType::planet; }
};

// Beside the races' letters.
enum : int { allegianceNone = 1, allegianceNeutral = 2, allegianceUnknown = 3 };

constexpr int maxSystemBodies = 32;

struct StarSystem {
    std::string name;
    Location location, seenLocation;
    int allegiance = 0;
    std::vector<std::string> info;
    std::vector<SystemBody> bodies;  // in the file's order

    bool hasEncounters = false, encountersOff = false;
    float encounterChance = 0;
    std::vector<const EncounterGroup*> encounterGroups;

    bool extrasLoaded = false;
    int mapAllowance = 0;  // not 0: the maps list it
    int defaultWarpBody = -1;
    Vector defaultWarpOffset;
    ProcRef enterScript, leaveScript;

    int bodyCount() const { return static_cast<int>(bodies.size()); }
    const SystemBody* body(int index) const {  // null when there is none
        return index >= 0 && index < bodyCount() ? &bodies[static_cast<size_t>(index)] : nullptr;
    }
};

// For the installation. A place belongs to the system that claimed it last; only sector x and
// system x and y tell places apart.
void systemsAllocate(size_t count);
void systemClaimPlace(const Location& location, int index);
void systemsFree();

std::span<StarSystem> starSystems();
int systemIndexAtSector(const Location& location);  // -1: none
int systemIndexHere();
StarSystem* systemRecordAt(const Location& location);
StarSystem* systemFindByName(std::string_view name);

int systemFindBodyIndex(std::string_view system, std::string_view body);  // -1: none
int systemFindParentBody(const StarSystem* system, int index);  // a moon's planet, a planet's sun
const SystemBody* shipGetBody(const Ship* ship);                // that the ship stands for, or null
double GetDiameterOfCelestialBodyInSystem(const Location& location, int index);
// Where a ship arrives at the body: ten radii before it. -1 is the last body.
std::optional<Vector> systemBodyArrivalPoint(const Location& location, int index);
Vector spaceGetZRBodyPosition(const Location& location, int index);  // the current location only
Vector systemOrbitPosition(const SystemBody& body, const Vector& centre, double time);
// How far the first sun's planets go on any axis.
float systemOrbitExtent(const Location& location);

std::optional<Location> spaceGetPositionByName(std::string_view system);  // "*.sys" systems too
std::optional<Location> spaceGetSystemLocation(std::string_view system);
std::string spaceGetSystemName(const Location& location);
std::vector<std::string> spaceListSystemsHere();  // those of this sector that the maps list
std::vector<std::string> spaceListBodyNames(const Location& location);

void spaceSetSystemAllowance(std::string_view system, int value);
void spaceSetDefaultWarpLocation(std::string_view system, std::string_view body,
                                 const Vector& offset);
