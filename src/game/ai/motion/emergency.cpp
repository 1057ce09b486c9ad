#include "game/ai/motion/emergency.h"

#include "base/state.h"
#include "game/ai/core/random.h"
#include "game/ai/motion/agentmotion.h"
#include "game/ai/motion/flightrules.h"
#include "game/ai/motion/limits.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/turning.h"
#include "game/ship/flight/commands.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/ship.h"
#include "game/sound/sfx.h"
#include "game/sound/soundlib.h"
#include "math/rotation.h"

#include <algorithm>

namespace {

constexpr double recoverySeconds = 3;
constexpr double riskPerSecond = 0.01;

// --- On the player's bridge

struct BridgeSound {
    int slot;
    std::string_view name;
    bool loops = false;
};
constexpr BridgeSound turnStart{SoundSlot::turnStart, "BRIDGE_ETURN_START"};
constexpr BridgeSound stopStart{SoundSlot::stopStart, "BRIDGE_ESTOP_START"};
constexpr BridgeSound reverseStart{SoundSlot::reverseStart, "BRIDGE_EREVERSE_START"};
constexpr BridgeSound reverseEnd{SoundSlot::reverseEnd, "BRIDGE_EREVERSE_END"};
constexpr BridgeSound breakdownStart{SoundSlot::breakdownStart, "BRIDGE_BREAKDOWN_START"};
constexpr BridgeSound breakdownLoop{SoundSlot::breakdownLoop, "BRIDGE_BREAKDOWN_LOOP", true};
constexpr BridgeSound breakdownEnd{SoundSlot::breakdownEnd, "BRIDGE_BREAKDOWN_END"};

struct Breakdown {
    TimedEvent end;
};
MissionState<Breakdown> playerBreakdown;

bool isPlaying(const BridgeSound& sound) { return soundIsGoingOn(sfxSlot(sound.slot).sound.get()); }

void play(const BridgeSound& sound) {
    const unsigned mode = soundLoadedWhole | (sound.loops ? unsigned{soundLoopForever} : 0u);
    sfxPlayInSlot(sfxSlot(sound.slot), sfxIdFromName(sound.name), mode, sound16Bit, sfxEffect, 0, 0,
                  false);
}

void fadeOut(const BridgeSound& sound) {
    constexpr int fadeTime = 100;
    if (isPlaying(sound)) sfxStop(sfxSlot(sound.slot).sound.get(), fadeTime);
}

// Once in a manoeuvre, whose end rearms the sound.
void announce(const Ship* ship, const BridgeSound& sound) {
    if (ship == shipGetPlayer() && std::exchange(sfxSlot(sound.slot).flags, 1u) == 0) play(sound);
}
void rearm(const Ship* ship, const BridgeSound& sound) {
    if (ship == shipGetPlayer()) sfxSlot(sound.slot).flags = 0;
}

void soundBreakdown(double seconds) {
    if (!isPlaying(breakdownLoop)) {
        for (const BridgeSound& sound : {turnStart, stopStart, reverseStart, reverseEnd})
            fadeOut(sound);
        play(breakdownStart);
        play(breakdownLoop);
    }
    constexpr double longest = 1e6;  // so that the milliseconds fit an int
    eventDelete(playerBreakdown->end);
    playerBreakdown->end = eventAdd(shipBreakdownEndEvent, int(std::min(seconds, longest)) * 1000);
}

// --- Manoeuvres

void addRisk(Ship* ship, double perSecond, double dt) {
    breakdownAddProbability(ship, float(1 - std::pow(1 - perSecond, dt)));
}

struct HardBraking {
    MotionState state;
    double speedBefore = 0, speed = 0;
};

// The same for every ship, whatever its thrust.
HardBraking brakeHard(Ship* ship, const MotionState& now, double wanted, double dt) {
    constexpr double rate = 500;
    const double top = shipGetMaxImpulseSpeed(ship);
    FlightStep step = flightCoast(ship, now, top, dt);
    const double before = step.forwardSpeed(dt);
    const double speed = flightReachableSpeed(before, wanted, {-top, top, rate, rate}, dt);
    step.setForwardSpeed(speed, dt);
    addRisk(ship, riskPerSecond, dt);
    return {flightFinish(now, step, dt), before, speed};
}

// 0 at the normal limit, 1 at the doubled one.
double overuse(double rate, double normal, double full) {
    if (full == normal) return std::abs(rate) >= normal ? 1 : 0;
    return std::min((std::abs(rate) - normal) / (full - normal), 1.0);
}

}  // namespace

bool shipIsBrokenDown(const Ship* ship) {
    const AgentMotion* agent = shipFindAgentMotion(ship);
    return agent && agent->breakdownCountdown != 0;
}

void shipBreakdown(Ship* ship, double seconds) {
    DVector axis;
    for (int i = 0; i < 3; ++i) axis[i] = RandomUniform();
    const double strength = RandomUniform() + 1;
    const double turnRate = 0.5 * (ship->MaxAngularVelocity.x + ship->MaxAngularVelocity.y);

    AgentMotion& agent = shipAgentMotion(ship);
    agent.spinKick += vec3Normalized(axis) * (strength * turnRate);
    agent.breakdownCountdown = std::max(recoverySeconds, seconds);
    if (ship == shipGetPlayer()) soundBreakdown(agent.breakdownCountdown);
}

void shipBreakdownFor(Ship* ship, double seconds) { shipBreakdown(ship, seconds); }

void shipBreakdownEndEvent() {
    playerBreakdown->end = {};
    fadeOut(breakdownLoop);
    play(breakdownEnd);
}

void shipCancelBreakdownSounds() {
    eventDelete(std::exchange(playerBreakdown->end, {}));
    fadeOut(breakdownLoop);
    for (const BridgeSound& sound : {turnStart, stopStart, reverseStart, reverseEnd})
        sfxSlot(sound.slot).flags = 0;
}

bool shipIsRecovering(const Ship* ship) {
    return shipIsBrokenDown(ship) && shipIsControlledAndFree(ship) &&
           shipFindAgentMotion(ship)->breakdownCountdown < recoverySeconds;
}

DVector shipBreakdownRecoveryTurn(const Ship* ship, const MotionState& now, double dt) {
    constexpr double haste = 1.2;
    const DVector forward = vec3Normalized(now.orientation.column(2));
    DVector travel = now.orientation * now.velocity, target = forward;
    if (dvectorNormalize(travel) > 0)
        target = turnDirectionToward(forward, travel, dt, haste * shipMaxTurnRate(ship),
                                     haste * shipMaxTurnAcceleration(ship));

    DVector axis = vec3Cross(forward, target);
    if (dvectorNormalize(axis) == 0) axis = now.orientation.column(1);
    const DVector wanted = axis * (SafeAcos(vec3Dot(forward, target)) / dt);
    return flightReachableSpin(now.angularVelocity, mat3dTransMulVec(now.orientation, wanted),
                               shipMaxAngularVelocity(ship), shipMaxAngularAcceleration(ship), dt);
}

MotionState shipEmergencyStopRule(Ship* ship, const MotionState& now, double dt) {
    constexpr double longest = 4;
    AgentMotion& agent = shipAgentMotion(ship);
    announce(ship, stopStart);
    const HardBraking braking = brakeHard(ship, now, 0, dt);
    agent.emergencyStopCountdown -= dt;
    if (braking.speed != 0 && agent.emergencyStopCountdown >= -longest) {
        ship->velocity.z = 0;
        return braking.state;
    }
    rearm(ship, stopStart);
    agent.emergencyStopCountdown = 0;
    agent.mode.clear(AgentMode::emergencyStop);
    return braking.state;
}

MotionState shipEmergencyReverseRule(Ship* ship, const MotionState& now, double dt) {
    constexpr double longest = 5;
    AgentMotion& agent = shipAgentMotion(ship);
    const double wanted = agent.reverseSpeed;
    announce(ship, reverseStart);
    const HardBraking braking = brakeHard(ship, now, wanted, dt);
    agent.emergencyReverseCountdown -= dt;
    const bool reached =
        (wanted <= 0 && braking.speed <= wanted) || (wanted >= 0 && braking.speed >= wanted);
    if (!reached && agent.emergencyReverseCountdown >= -longest) {
        if (braking.speedBefore <= 0) announce(ship, reverseEnd);
        ship->velocity.z = float(wanted);
        return braking.state;
    }
    rearm(ship, reverseStart);
    rearm(ship, reverseEnd);
    agent.emergencyReverseCountdown = 0;
    agent.mode.clear(AgentMode::emergencyReverse);
    return braking.state;
}

void shipEmergencyTurnEffects(Ship* ship) {
    if (ship->emergencyTurnTime <= 0) return rearm(ship, turnStart);
    // The stored rates are floats, and a rate at its limit has to compare as equal.
    const Vector normal = vec3dToFloats(shipAngularVelocityLimitsIgnoringEmergencyTurns(ship));
    const Vector full = vec3dToFloats(shipMaxAngularVelocity(ship));
    const Vector& rate = ship->currentAngularVelocity;
    const double worst =
        std::max(overuse(rate.x, normal.x, full.x), overuse(rate.y, normal.y, full.y));
    if (worst <= 0) return;
    announce(ship, turnStart);
    addRisk(ship, riskPerSecond * worst, motionFrameTime());
}
