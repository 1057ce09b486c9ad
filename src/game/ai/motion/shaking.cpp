#include "game/ai/motion/shaking.h"

#include "game/ai/core/random.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/effects/tractor.h"
#include "math/rotation.h"

#include <algorithm>
#include <numbers>

namespace {

using std::numbers::pi;

struct Cause {
    DVector axis;  // the ship swings across it
    double amplitude = 0;
    bool gusty = false;
};

double drawFrequency() { return 3 + 4 * RandomUniform(); }

void beginShake(Shake& shake, const Cause& cause) {
    const DVector first = vec3dAnyPerpendicular(cause.axis), second = vec3Cross(cause.axis, first);
    const double angle = RandomUniform() * 2 * pi;
    const double speed = 4 * drawFrequency() * cause.amplitude;
    shake = {{}, (first * std::cos(angle) + second * std::sin(angle)) * speed, {}, cause.amplitude};
}

void makeGust(double& frequency, double& amplitude) {
    constexpr double chance = 0.1, wild = 1000;
    if (RandomUniform() >= chance) return;
    frequency *= 1 + 0.5 * RandomUniform();
    amplitude *= 1 + 2 * RandomUniform();
    if (amplitude > wild) amplitude *= RandomUniform();
}

// Back across the axis, a little aslant, and so that an offset along the axis is taken back.
void swingBack(Shake& shake, const Cause& cause) {
    const DVector& axis = cause.axis;
    const DVector outward = vec3dPerpendicularToward(axis, shake.offset);
    const double slant = (2 * RandomUniform() - 1) * pi / 9;
    const DVector across = vec3Cross(axis, outward) * std::sin(slant) - outward * std::cos(slant);
    double frequency = drawFrequency();
    shake.amplitude = cause.amplitude;
    if (cause.gusty) makeGust(frequency, shake.amplitude);
    const double tilt =
        std::atan2(vec3Dot(axis, shake.offset), vec3Dot(shake.offset, outward) + shake.amplitude);
    shake.velocity =
        (across * std::cos(tilt) - axis * std::sin(tilt)) * (4 * frequency * shake.amplitude);
}

void stepShake(Ship* ship, Shake& shake, AgentMode running, const std::optional<Cause>& cause,
               double dt) {
    constexpr double settled = 0.001, returnSpeed = 100;
    AgentMotion& agent = shipAgentMotion(ship);
    const bool wasRunning = agent.mode.has(running);
    const DVector before = wasRunning ? shake.velocity : DVector{};
    const double offset = vec3dLength(shake.offset);
    if (!cause) {
        if (!wasRunning) return;
        if (offset < settled && vec3dLength(before) < settled) {
            shake = {};
            return agent.mode.clear(running);
        }
        shake.velocity = vec3Normalized(shake.offset) * -std::min(offset / dt, returnSpeed);
    } else if (!wasRunning) {
        beginShake(shake, *cause);
        agent.mode.set(running);
    } else if (offset > shake.amplitude) {
        swingBack(shake, *cause);
    }
    shake.move = shake.velocity * dt;
    shake.offset += shake.move;
    agent.externalForce += (shake.velocity - before) * (ship->Mass / dt);
}

std::optional<Cause> shakingBeam(const Ship* ship) {
    const Ship* holder = ship->tractorHolder.get();
    const TractorLink* link = holder ? shipGetTractorLink(holder) : nullptr;
    if (!link || !link->mount || !link->mount->group->flags.has(WeaponFlag::turbulence)) return {};
    const double sluggishness = std::log(std::max<double>(ship->Mass, std::numbers::e));
    return Cause{shipVectorTo(ship, holder),
                 2.5 * resourceGetOutput(link->mount->system) / sluggishness};
}

}  // namespace

void shipTurbulenceShake(Ship* ship, double dt) {
    if (ship == shipGetCameraShip()) return;
    AgentMotion& agent = shipAgentMotion(ship);
    const double strength = agent.feltTurbulence = std::exchange(agent.terrainValue, 0);
    std::optional<Cause> cause;
    if (strength > 0) cause = Cause{shipAxisZ(ship), strength, true};
    stepShake(ship, agent.turbulence, AgentMode::turbulenceShake, cause, dt);
}

void shipTractorBeamShake(Ship* ship, double dt) {
    stepShake(ship, shipAgentMotion(ship).beamShake, AgentMode::beamShake, shakingBeam(ship), dt);
}

Shake shipShaking(const Ship* ship) {
    const AgentMotion* agent = shipFindAgentMotion(ship);
    if (!agent) return {};
    const Shake &air = agent->turbulence, &beam = agent->beamShake;
    return {air.offset + beam.offset, air.velocity + beam.velocity, air.move + beam.move,
            air.amplitude + beam.amplitude};
}
