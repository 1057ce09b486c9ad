// The ship's record and the list of all ships.
//
// Ships stand in the list in the order of their creation, the camera's own at its head. Whoever
// keeps a ship beyond the present call keeps a Ref<Ship>.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "engine3d/object.h"
#include "game/names.h"
#include "game/ship/systems/resource.h"
#include "math/location.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct Scene;

enum class ShipState : uint32_t {
    cloaked = 0x4,
    decloaking = 0x8,
    decloaked = 0x10,
    destroyed = 0x80,  // by its final explosion
    disabled = 0x100,
    exploding = 0x200,
    cloaking = 0x400,
    interfacePushed = 0x4000,
    dead = 0x8000,
    deleted = 0x20000,
    invulnerable = 0x40000,
    identified = 0x100000,
    friendly = 0x200000,
    hidden = 0x400000,
    retired = 0x2000000,
    noCollisions = 0x4000000,
};

enum class ShipState2 : uint32_t {
    coreBreach = 0x1,
    noCollisions = 0x2,
    aiTickOnly = 0x80,
    gunnery = 0x1000,  // steering turns the guns, not the ship
    celestialBody = 0x2000,
    warpAiTick = 0x4000,
    hulk = 0x8000,
    unboardable = 0x10000,
    engineHeard = 0x20000,
    silent = 0x80000,
    noEngine = 0x100000,
};

// One level of the bridge: which screen is up, and the named window that it draws in.
struct InterfaceEntry {
    std::string screen;  // its name; "mainview" is the bridge itself
    int namedWindow = -1;
    int x = 0, y = 0, width = 0, height = 0;
};

struct SensorStatic {
    double until = 0;
};

// The systems that a designer can't tie to polygons of the model.
struct PaintExclusions {
    Resource* family = nullptr;  // with all below it
    std::array<Resource*, 3>
        familiesUnlessMarked{};  // the same, but for systems that are paintable
    std::array<Resource*, 7> single{};
};

struct DamageArea {
    std::vector<Resource*> resources;
};

// Fore, aft, port and starboard.
constexpr int weaponArcCount = 4;

// A hardpoint of the model.
struct WeaponMount {
    Ref<Ship> ship;
    Ref<Object3D> object;  // the part of the model that carries it
    Vector position;       // in that part's frame
};

struct WeaponGroup {
    std::array<Resource*, weaponArcCount> arcSystems{};
    int category = -1;  // which line the crew says when it is ready
};

struct Ship : Referable {
    std::string name, className, displayName;
    std::vector<InterfaceEntry> interfaceStack;
    Object3D* object = nullptr;
    Scene* scene = nullptr;  // its model, as it is shown now
    Flags<ShipState> flags;
    Flags<ShipState2> flags2;
    Location location;
    int team = 0;
    int raceLetter = 0;
    int netId = 0;
    std::vector<std::unique_ptr<Resource>> resources;
    std::vector<Resource*> damageables;  // what a hit that found no area may damage
    Resource* defaultDamage = nullptr;
    PaintExclusions paintExclusions;
    std::vector<DamageArea> damageAreas;  // area n is the element n - 1
    std::array<float, 3> angularVelocity{};
    float aimPitchRate = 0, aimYawRate = 0;
    float speed = 0, MaxVelocity = 0;
    int raceSound = -1;  // the sound id of its engine
    Ref<Ship> linkedShip;
    std::array<WeaponGroup, 5> weaponGroups;
    std::unique_ptr<SensorStatic> sensorStatic;
};

Ship* shipGetNext(const Ship* ship);  // the first for null
Ship* shipGetPlayer();
void shipSwitchPlayer(Ship* ship);   // null: there is none
void shipSetCameraShip(Ship* ship);  // it moves to the head of the list
void shipSetAngularVelocity(Ship* ship, int axis, float rate);
float shipMaxAngularVelocityIgnoringEmergencyTurns(const Ship* ship, int axis);
bool shipIsValid(const Ship* ship);      // it is there, and not deleted
Ship* shipTargetShip(const Ship* ship);  // null when the target is no ship
