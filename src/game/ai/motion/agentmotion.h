// What a ship's agent remembers for the motion model: the base of RShipAI.
//
// Pushes are gathered during a frame and used up by the next motion step.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "game/names.h"
#include "math/dvector.h"

#include <cstdint>
#include <memory>
#include <vector>

struct ShipMotionSync;

enum class AgentMode : uint64_t {
    fireRefusedCloaked = 0x1,
    attackOrder = 0x2,
    reportNodeUsage = 0x4,  // when the agent is deleted
    attacking = 0x8,        // from here to searchingForCloaked: the family of the running plan
    fleeing = 0x10,
    faking = 0x20,
    loitering = 0x40,
    fightingTractoring = 0x80,
    facingAndShooting = 0x100,
    escorting = 0x200,
    leavingTerrainToWarp = 0x800,
    retrievingFighters = 0x1000,
    searchingForCloaked = 0x2000,
    preferredTarget = 0x4000,
    stayCloaked = 0x8000,
    stayUncloaked = 0x10000,
    collisionAvoidanceOff = 0x20000,
    shotAvoidanceOff = 0x40000,
    exclusiveTarget = 0x80000,
    warpMotion = 0x100000,  // for this frame
    cloakRequested = 0x200000,
    uncloakRequested = 0x400000,
    immovable = 0x800000,
    emergencyStop = 0x1000000,
    emergencyReverse = 0x2000000,
    realPhysics = 0x4000000,  // nothing acts on it
    beamShake = 0x8000000,
    noGravity = 0x10000000,
    tractorImmune = 0x20000000,
    turbulenceShake = 0x40000000,
    followInSystemWarps = 0x80000000,
    planDoneCalled = 0x1'00000000,
    shieldsDownWhileWaiting = 0x2'00000000,
    guidedTorpedo = 0x4'00000000,  // in this frame
    followToOtherSystems = 0x8'00000000,
    noWarpFollowing = 0x10'00000000,
    ramming = 0x20'00000000,  // in this frame
};

enum class PowerMode {
    none,
    flyingAway,
    fightingInPlace,
    goingTowardsEnemy,
    boarding,
    tractoring,
    searchingForCloaked,
    fightingWhileTractoring,
    usingGdds,
    warping,
};

// Where the ship will be if it keeps its motion. Entry i is i + 1 frames ahead.
struct PredictedPath {
    std::vector<DVector> positions, forwardAxes;
    std::vector<double> lengths;  // of the way there

    int count() const { return int(positions.size()); }
};

// A swinging about the ship's undisturbed track.
struct Shake {
    DVector offset, velocity;
    DVector move;  // of the last frame
    double amplitude = 0;
};

struct AgentMotion {
    Ship* ship = nullptr;
    Flags<AgentMode> mode = AgentMode::followInSystemWarps;
    PowerMode powerMode{};
    Ref<Ship> planet, ignoredShip;  // neither is avoided
    Ref<Ship> avoidedShip;          // by a script's order, at this distance
    double avoidDistance = 10000;
    PredictedPath path;
    std::shared_ptr<ShipMotionSync> motionSync;  // in a network game

    DVector externalForce, extraVelocity;  // in the world
    DVector velocityKick, spinKick;        // in the ship's frame; they act on a drifting ship

    // Seconds. An emergency manoeuvre begins when its countdown runs out, and then counts on
    // below 0.
    double breakdownCountdown = 0, emergencyStopCountdown = 0, emergencyReverseCountdown = 0;
    double reverseSpeed = 0;  // that the emergency reverse aims at
    double carriedSpeed = 0;  // so much forward speed follows the nose in a turn
    double backingTime = 0;

    double terrainValue = 0;    // the turbulence that the next motion step uses up
    double feltTurbulence = 0;  // what the last one has used
    Shake turbulence, beamShake;
};

AgentMotion& shipAgentMotion(Ship* ship);                  // may make the agent
const AgentMotion* shipFindAgentMotion(const Ship* ship);  // null without an agent
bool shipHasMode(const Ship* ship, AgentMode mode);        // false without an agent

// Whether it has run out just now. One that is at or below 0 is left alone.
bool CountDown(double& countdown, double dt);
double motionFrameTime();  // the frame's step in seconds, never 0
