// The ship's record: plain data, by topic. The list of ships is in ship.h.
//
// A fresh record is all zero; shipCreate (lifecycle.h) writes the defaults. Fields that begin with
// a capital letter are read from the key of that name in the ship's definition (docs/ships.md).
// What another module hangs on a ship is a shared_ptr to a record that only that module defines.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "game/core/events.h"
#include "game/names.h"
#include "game/script/procref.h"
#include "math/dvector.h"
#include "math/location.h"
#include "math/vector.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class RShipAI;
struct AmfpEmitter;
struct AttachNode;
struct BoardingParty;
struct ConditionBlock;
struct DebrisSet;
struct ExplosionGraphic;
struct GddsField;
struct MessageRecord;
struct NavObjectiveList;
struct ObjectiveList;
struct PeopleGroup;
struct PhaserType;
struct Scene;
struct SensorStatic;
struct ShieldMesh;
struct ShipRadar;
struct ShipScreens;
struct TractorLink;
struct WarpDestination;
struct WeaponGroup;

// Scripts and peers see the bits of both words.
enum class ShipState : uint32_t {
    cloaked = 0x4,
    decloaking = 0x8,
    decloaked = 0x10,
    destroyed = 0x80,  // by its final blast
    disabled = 0x100,
    exploding = 0x200,
    cloaking = 0x400,
    systemDestructionPending = 0x1000,
    interfacePushed = 0x4000,
    dead = 0x8000,
    probeLaunchRequested = 0x10000,
    deleted = 0x20000,
    invulnerable = 0x40000,
    identified = 0x100000,  // by the player's sensors
    friendly = 0x200000,
    hidden = 0x400000,
    warpEntering = 0x800000,  // it turns and speeds up
    warpLeaving = 0x1000000,
    retired = 0x2000000,  // the next list update deletes it
    absent = 0x4000000,   // neither drawn nor in the collision pass
    warping = 0x8000000,
    unscannable = 0x10000000,
    noCollisions = 0x40000000,
    crewLost = 0x80000000,  // to a failed life support
};
constexpr Flags<ShipState> shipWarpStates{ShipState::warpEntering, ShipState::warpLeaving,
                                          ShipState::warping};
constexpr Flags<ShipState> shipCloakStates{ShipState::cloaked, ShipState::decloaking,
                                           ShipState::cloaking};

enum class ShipState2 : uint32_t {
    coreBreach = 0x1,
    inStatisticalBattle = 0x2,
    nebulaEffect = 0x4,
    caged = 0x20,   // held in a web
    caging = 0x40,  // holds another in its web
    aiTickOnly = 0x80,
    pursuedInWarp = 0x100,
    gunnery = 0x1000,  // steering turns the guns, not the ship
    celestialBody = 0x2000,
    warpAiTick = 0x4000,
    hulk = 0x8000,
    unboardable = 0x10000,
    engineHeard = 0x20000,
    recentlyWarped = 0x40000,
    silent = 0x80000,
    carriedFighter = 0x100000,
    aiAllocatedPower = 0x200000,  // in this frame
    warpFlight = 0x400000,
    coreEjected = 0x800000,
    resyncWanted = 0x2000000,  // the peers have to hear of its shields and cloak
    canShootWhileCloaked = 0x4000000,
};

enum class AiFlag : uint32_t { AI_ON = 0x1, AI_FLYS_SHIP = 0x2 };

// The stations that may have a legendary officer.
enum class Officer : uint32_t {
    captain = 0x1,
    engineering = 0x2,
    helm = 0x4,
    weapons = 0x8,
    science = 0x10,
    security = 0x20,
    communications = 0x40,
    medical = 0x80,
    library = 0x100,
};

// --- Identity

struct ShipIdentity {
    std::string name;                        // at most 31 characters; see shipSetName
    std::optional<std::string> indexString;  // the scripts' tag; outlives the ship's deletion
    std::string cargoText;
    std::string className;    // the "Class" text, for display
    std::string displayName;  // the "Name" text, by which scripts know the class
    std::string folderName;   // below "ships"
    std::string fileName;     // of the definition, without extension
    uint64_t definitionChecksum = 0;
    Flags<ShipState> flags;
    Flags<ShipState2> flags2;
    int team = 0;  // outlives the ship's deletion
    int raceLetter = 0;
    int netId = 0;         // the top byte is the owner's slot; 0: none
    uint64_t serial = 0;   // no other ship of this run has it
    Ref<Ship> parentShip;  // that launched this probe or ejected this core
    double lastUpdateTime = 0;
};

// --- Model

struct AnimationSequence {
    std::string name;
    std::string file;  // a scene file, or the name of another sequence
    int next = -1;     // index of the sequence that follows it; -1: none
    int mode = 1;      // -1: it plays backwards
};

struct DetailLevel {
    std::string prefix;  // of its scene files, such as "high/"
    float distance = 0;
    bool viewerOriented = false;
    Scene* scene = nullptr;  // owned
};

struct ScreenBox {
    int left = 0, right = 0, top = 0, bottom = 0;
};

struct ShipModel {
    Object3D* object = nullptr;       // owned; its place is the ship's
    Scene* scene = nullptr;           // of the detail level that is shown
    std::vector<DetailLevel> scenes;  // nearest first
    std::vector<AnimationSequence> sequences;
    std::string texturePath;
    float Scale = 0, radius = 0;
    float modelScale = 0;  // that its scenes have by now
    float AnimSpeed = 0, maxAnimationRate = 0;
    Vector eyePoint;
    SpriteInstance* sprite = nullptr;  // its icon; owned
    std::shared_ptr<DebrisSet> debrisSet;
    ScreenBox screenBox;  // where it was last drawn

    std::shared_ptr<ShieldMesh> shield;
    std::vector<Resource*> shieldSurfaceSystems;  // by surface of the mesh; an entry may be null
    std::vector<int> shieldPolygonSurface;        // by polygon of the mesh
};

// --- Motion

struct NearbyRock {
    Vector position, velocity;
    float radius = 0;
};

enum class ManeuverMode { evasive, pursue, maintain, orbit };

struct ShipMotion {
    Location location;
    DVector exactPosition;             // read it by shipPosition
    Vector angularVelocity, velocity;  // as commanded, in the ship's frame
    Vector currentAngularVelocity;     // in the ship's frame
    std::array<Vector, 2> integratorRates{};
    float speed = 0;
    Vector MaxAngularVelocity, MaxAngularAcceleration, MaxAcceleration;
    // The end of the speed gauge, and "full speed" in orders. It limits only what has no drive.
    float MaxVelocity = 0;
    float Mass = 0, Diameter = 0, CollisionDamageScale = 0;
    double GravitationalConstant = 0, GravitationalRange = 0;
    float emergencyTurnTime = 0;  // seconds left
    ManeuverMode maneuverMode{};
    bool netMotionFlag = false, netMotionRequest = false;  // the peers are told when they differ

    // Two frames ago, one frame ago, now; and the two steps between them.
    std::array<DVector, 3> positionHistory{};
    std::array<Matrix, 3> orientationHistory{};
    int previousFrameMs = 0, lastFrameMs = 0;

    uint32_t terrain = 0;  // 1 << kind and 1 << subtype of each body that the ship is in
    float rockWatchRadius = 0;
    std::vector<NearbyRock> nearbyRocks;
    int nearbyRocksFrame = 0;

    std::shared_ptr<AttachNode> attachNode;  // as a wingman
    std::vector<Ref<Ship>> wingmen;          // as a leader
};

// --- Systems

struct Generator {
    std::string name;
    float ratedOutput = 0;
    float output = 0;
    Resource* resource = nullptr;                        // whose condition it shares; may be null
    float outputFactor = 1;                              // a brown-out lowers it
    std::array<float, 3> difficultyFactors{0.9f, 1, 3};  // for ships that the AI flies
};

struct DamageArea {
    std::vector<Resource*> resources;  // an entry may be null
};

// The systems that code knows by name. Any of them may be null.
struct ShipSlots {
    std::array<Resource*, 5> weaponSystems{};  // named as the weapon groups
    Resource *photons = nullptr, *impulse = nullptr, *auxiliary = nullptr, *warp = nullptr;
    Resource *sensors = nullptr, *scanners = nullptr, *ecm = nullptr, *jamming = nullptr;
    Resource *communications = nullptr, *comm = nullptr;
    Resource *lifeSupport = nullptr, *hull = nullptr, *bridge = nullptr;
    Resource *transporter = nullptr, *tractorBeam = nullptr, *probe = nullptr, *cloak = nullptr;
    Resource *security = nullptr, *damageControl = nullptr, *medical = nullptr;
    Resource *shuttle = nullptr, *workbees = nullptr, *planetTargets = nullptr;
    Resource* shields = nullptr;
    Resource *ShieldFore = nullptr, *ShieldAft = nullptr, *ShieldStarboard = nullptr;
    Resource *ShieldPort = nullptr, *ShieldTop = nullptr, *ShieldBottom = nullptr;
};

struct ShipSystems {
    std::vector<std::unique_ptr<Resource>> resources;      // the top level of the tree
    std::array<std::optional<Generator>, 3> generators{};  // of Warp, Impulse and Auxiliary
    float totalMaxPower = 0, unallocatedPower = 0;
    Resource* priorityResource = nullptr;
    bool firstPowerPassDone = false;
    int alertState = 0, alertLevel = 0;  // asked for in this frame, and shown: 0 green to 2 red

    std::vector<DamageArea> damageAreas;  // area n is the element n - 1
    std::vector<Resource*> damageAreaNodes;
    std::vector<Resource*> hullDamageReceivers;
    float ArmorRating = 0, HitPoints = 0, HullClass = 0;
    float repairSpeedFactorBase = 0, repairSpeedFactor = 0, repairSpeedFactor2 = 0;
    float sensorBoost = 0;  // a ship that was just hit is easier to see
    float breakdownChance = 0;
    TimedEvent lifeSupportEvent, brownOutEvent;

    int ProbeCount = 0, ShuttleCount = 0, MaxMines = 0;
    std::string ProbeName;
};

// --- Weapons

constexpr int weaponGroupCount = 5;  // primary, secondary, heavy, heavy2, special
constexpr int weaponArcCount = 4;    // fore, aft, port, starboard
constexpr int unlimitedAmmunition = 0x7fffffff;

enum class WeaponFlag : uint32_t {
    shieldWeapon = 0x1,
    brownOut = 0x2,
    radiation = 0x4,
    breakdownStress = 0x8,
    notBolt = 0x10,
    seeking = 0x20,
    beam = 0x80,  // this and the next four are the kinds
    projectile = 0x100,
    tractor = 0x200,
    gdds = 0x400,
    amfp = 0x800,
    dissipating = 0x1000,
    boreSight = 0x2000,
    bleedThrough = 0x4000,
    submunitions = 0x8000,
    turbulence = 0x10000,
    pulses = 0x20000,
    cage = 0x40000,
};

enum class MountFlag : uint32_t {
    noAimPoint = 0x1,
    fieldOff = 0x2,       // the last GDDS firing turned the field off
    useFieldState = 0x4,  // on or off is taken from fieldOff
    skipChargeTest = 0x8,
    replayed = 0x10,  // a peer's firing
};

// A hardpoint of the model. Mounts don't move in memory once the ship is loaded.
struct WeaponMount {
    // Of the last firing.
    Flags<MountFlag> flags;
    Vector fireDirection, aimPoint;  // in the world
    double shotSpeed = 0;
    int flightTime = 0;

    Vector position, direction;  // in the frame of the object
    Ref<Object3D> object;        // the part of the model that carries it; null: the ship's own
    float arc = 0, arcCos = 0;   // half the angle of its cone
    std::string name;
    Resource* system = nullptr;    // null when the ship has none of that name: it never fires
    WeaponGroup* group = nullptr;  // set for every mount of a loaded ship
    int index = 0;                 // in its group
};

using WeaponFireRoutine = bool (*)(WeaponMount* mount, bool testOnly);

struct WeaponGroup {
    std::string name;          // also that of its system
    std::string weaponObject;  // beam type, shot graphic or tractor beam model
    Ship* ship = nullptr;
    std::array<Resource*, weaponArcCount> arcSystems{};  // its banks
    float damage = 0;
    Flags<WeaponFlag> flags;
    Object3D* tractorBeam = nullptr;  // owned
    WeaponFireRoutine fire = nullptr;
    int flightTime = 0;  // ms to cover its range
    float arc = 0, arcCos = 0;
    float startSpeed = 0, topSpeed = 0, acceleration = 0, turnRate = 0, turnAcceleration = 0;
    float range = 0;
    float param11 = 0;  // the inaccuracy of the AI's aim
    Vector color;       // red, green, blue: 0 to 1
    int sound = -1;
    int category = -1;  // which line the crew says when it is ready
    int ammunition = 0, maxAmmunition = 0;
    std::vector<WeaponMount> mounts;
    const PhaserType* phaserType = nullptr;
};

struct GunneryAxis {
    float angle = 0, rate = 0, commandedRate = 0;
};

enum class GunnerMode { fireAtWill, targetOnly, ceaseFire };

struct FighterBay {
    Vector start, direction;  // two points in the frame of the object
    Ref<Object3D> object;
    double lastLaunchTime = 0;
};

struct ShipWeapons {
    std::array<WeaponGroup, weaponGroupCount> weaponGroups;
    GunneryAxis gunneryYaw, gunneryPitch;
    Vector aimDirection;  // in the ship's frame
    float MaxGunneryAngle = 0, minGunneryAngle = 0;
    GunnerMode gunnerMode{};
    std::shared_ptr<GddsField> gdds;
    std::shared_ptr<AmfpEmitter> amfp;

    std::vector<Ref<Ship>> fighters;
    std::vector<FighterBay> fighterBays;
};

struct ShipTractor {
    std::shared_ptr<TractorLink> tractorLink;
    Ref<Ship> tractoredShip, tractorHolder;  // whom it holds, and who holds it
    Vector tractorStart;
    Vector towOffset;  // where it carries the held ship through a warp, in its own frame
    float tractorDistance = 0;
    float webTime = 0;                      // seconds in a cage
    Ref<Ship> webWeaver;                    // who has caged it
    Object3D* TractorBeamObject = nullptr;  // owned
    int TractorBeamSoundSet = 0;
    WeaponGroup* tractorWeaponGroup = nullptr;
};

// --- Targeting

enum class TargetType { none, ship, object };

struct TargetRecord {
    TargetType type{};
    Ref<Ship> ship;           // of the type ship
    Ref<WorldObject> object;  // of the type object
    int rangeFlags = 0;
    float distanceSq = 0;  // between the surfaces
    bool locked = false;
    double setTime = 0;   // real seconds
    double lockTime = 0;  // the brackets close in from here on; 0: at once
};

enum class SubtargetKind { SUB_RESOURCE = 1, SUB_OBJECT = 3 };

struct Subtarget {
    SubtargetKind kind = SubtargetKind::SUB_RESOURCE;
    Ref<Resource> resource;  // of the targeted ship
    int point = 0;           // index of a target point of the targeted object
};

enum class TargetingMode { all, enemies, friends, recentlyWarped, celestial, neutrals };

struct ShipTargeting {
    std::optional<TargetRecord> target, savedTarget;
    std::optional<Subtarget> subtarget, savedSubtarget;
    Ref<Ship> lockedTarget, lastSubtargetShip;
    Ref<Resource> lastSubtargetResource;
    TargetingMode targetingMode{};
    double targetClearTime = 0;  // real seconds
    int scanMode = 0;
};

// --- Crew

struct ShipCrew {
    std::shared_ptr<PeopleGroup> crew, militia;
    int peopleCapacity = 0, crewComplement = 0, marineComplement = 0;
    Flags<Officer> Legendary;
    float HullHitsHurtsCrewFactor = 0;
    std::vector<std::shared_ptr<BoardingParty>> boardingParties;  // enemies aboard, newest first
    int MarineGroupSize = 0, MaxEnemies = 0;
    float BonusToBoardingPartyDefense = 0, BoardingPartyOffenseMultiplier = 0;
};

// --- Captain

struct ShipCaptain {
    std::shared_ptr<RShipAI> ai;
    Flags<AiFlag> aiFlags;
    std::array<float, 3> Personality{};  // reward weight, harm weight, randomness
    std::shared_ptr<ConditionBlock> fleeConditions, attackConditions;
};

// --- Cloak and warp

struct ShipCloak {
    float CloakTime = 0, DecloakTime = 0;
    float MinTimeInSecToRecloak = 0, MaxAITimeInSecCloaked = 0;
    float uncloakedTime = 0, cloakedTime = 0;
};

struct ShipWarp {
    float MaxRatedWarp = 0, MaxCruisingSpeed = 0;
    Vector galaxyPosition, warpDestination;  // both in galaxy units
    std::shared_ptr<WarpDestination> destination;
    Vector warpArrival;  // in the destination's system
    double warpValue = 0;
};

// --- Death

struct ShipDeath {
    int explosionElapsed = 0, explosionDuration = 0;  // ms
    int explosionHitTimer = 0;  // ms since the last small blast; -1 after the final one
    int explosionSeed = 0;
    float explosionEnergy = 0;
    const ExplosionGraphic *explosionGraphic = nullptr, *coreBreachGraphic = nullptr;
    Ref<Ship> lastAttacker, killer, lifeSupportKiller;
    std::array<TimedEvent, 2> hulkEvents{};

    std::string WarpCore;  // the class that is ejected
    TimedEvent coreBreachEvent;
    double coreBreachTime = 0;
};

// --- What the player and the scripts have of it

// One level of the bridge: which screen is up, and the named window that it draws in.
struct InterfaceEntry {
    std::string screen;  // its name; "mainview" is the bridge itself
    int namedWindow = -1;
    int x = 0, y = 0, width = 0, height = 0;
};

struct ShipDisplay {
    std::vector<InterfaceEntry> interfaceStack;  // the top is the last
    std::shared_ptr<ShipScreens> screens;
    std::shared_ptr<ShipRadar> radar;
    int radarMode = 0;
    std::shared_ptr<SensorStatic> sensorStatic;
    int hudNameColor = 0, hudNameColor2 = 0;

    float cameraAzimuth = 0, cameraElevation = 0, cameraDistance = 0;  // of the external view
};

struct ShipSoundIds {
    int raceSound = -1;                                      // its engine
    std::array<int, 3> tractorSounds{-1, -1, -1};            // engage, sustain, release
    std::array<int, 4> tractorWeaponSounds{-1, -1, -1, -1};  // the same, and damage
    std::vector<int> preloadedSounds, preloadedWeaponSounds;
};

struct ShipScripting {
    ProcRef scanCallback, failureCallback;
    std::array<ProcRef, 3> eventCallbacks{};  // plan done, terrain entered, terrain exited
    std::array<std::shared_ptr<MessageRecord>, 4> messageRecords{};  // death, disabled, two extra
    std::shared_ptr<ObjectiveList> objectives;
    std::shared_ptr<NavObjectiveList> navObjectives;
};

struct Ship : Referable,
              ShipIdentity,
              ShipModel,
              ShipMotion,
              ShipSlots,
              ShipSystems,
              ShipWeapons,
              ShipTractor,
              ShipTargeting,
              ShipCrew,
              ShipCaptain,
              ShipCloak,
              ShipWarp,
              ShipDeath,
              ShipDisplay,
              ShipSoundIds,
              ShipScripting {
    Ship();
    ~Ship();
    Ship& operator=(Ship&&);

    Ship *prev = nullptr, *next = nullptr;  // the list's own: walk with ships()
};
