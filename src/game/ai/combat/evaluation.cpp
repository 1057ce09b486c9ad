#include "game/ai/combat/evaluation.h"

#include "game/ai/agent/shipai.h"
#include "game/ai/core/random.h"
#include "game/ai/motion/queries.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/power/usable.h"
#include "game/core/gamestate.h"
#include "game/core/netstate.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/probes.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/ship.h"
#include "game/ship/systems/curves.h"
#include "game/weapon/aim.h"
#include "game/weapon/arcs.h"
#include "game/world/galaxy/terrain.h"
#include "math/interpolate.h"
#include "math/rotation.h"

namespace {

constexpr double fullCloakPenalty = 5.05;
constexpr double aiEyesight = 30000;  // so far the AI sees uncloaked ships without any scanners
constexpr double identifyingLevel = 0.75, goneLevel = -100;

double certainLevel() { return shipDefaults().MinimumSensorLevelForSeeingShips; }

bool usesCloak(const Ship* ship) { return ship->flags.hasAny(shipCloakStates); }

// What a ship perceives is kept by its agent, and is no change to the ship.
RShipAI* agentOf(const Ship* ship) { return GetOrMakeShipAI(const_cast<Ship*>(ship)); }

double cloakPenalty(const Ship* ship) {
    if (!resourceIsOnline(ship->cloak) || !usesCloak(ship)) return 0;
    if (ship->flags.hasAny({ShipState::cloaked, ShipState::cloaking})) {
        if (ship->cloakedTime >= ship->CloakTime) return fullCloakPenalty;
        return fullCloakPenalty * ship->cloakedTime / ship->CloakTime;
    }
    if (ship->uncloakedTime >= ship->DecloakTime) return 0;
    return fullCloakPenalty * (1 - ship->uncloakedTime / ship->DecloakTime);
}

// All that the scanners' signal has to overcome.
double concealment(const RShipAI& viewer, const Ship* other, bool ignoreCloak) {
    double sum = spaceGetTerrainEffect(viewer.ship, {}, TerrainKind::SensorPenalty) +
                 spaceGetTerrainEffect(other, {}, TerrainKind::ECM);
    if (!viewer.IsFriend(other))
        sum += resourceGetOutput(other->ecm) + (ignoreCloak ? 0 : cloakPenalty(other));
    if (other->tractoredShip || other->tractorHolder)
        sum -= shipDefaults().SensorBoostForSeeingTractoredShips;
    return sum - std::max(0.f, other->sensorBoost);
}

// Else the file's line was rejected, and the quality falls in a straight line.
bool isLogarithmic(const ScannerCurve& curve) {
    return std::isnormal(curve.lnY) && std::isnormal(curve.slope);
}

}  // namespace

// --- The record

CombatEvaluation::CombatEvaluation(RShipAI* viewer, const Ship* other) : viewer_(viewer) {
    if (!shipIsValid(other)) return;
    other_ = other;
    copyTruth(motionFrameTime());
    visible_ = !other->flags.hasAny({ShipState::cloaked, ShipState::hidden});
}

void CombatEvaluation::copyTruth(double dt) {
    const Ship* other = other_.get();
    const ShipMotionState motion = shipGetMotionState(other);
    position_ = shipPosition(other);
    orientation_ = shipOrientation(other);
    worldVelocity_ = motion.worldVelocity;
    localVelocity_ = motion.localVelocity;
    localAcceleration_ = motion.localAcceleration;
    angularVelocity_ = motion.angularVelocity;
    if (shipUpdatedBefore(viewer_->ship, other)) extrapolate(dt);  // it has yet to move
}

void CombatEvaluation::extrapolate(double dt) {
    mat3dMulInPlace(orientation_, mat3dFromRotationVector(angularVelocity_ * dt));
    const double speedBefore = vec3dLength(localVelocity_);
    localVelocity_ += localAcceleration_ * dt;
    if (const double speed = vec3dLength(localVelocity_); speed > speedBefore && other_) {
        const double top = shipGetFullPowerImpulseSpeed(other_.get());
        if (top > 0 && speed > top) localVelocity_ *= std::max(top, speedBefore) / speed;
    }
    worldVelocity_ = orientation_ * localVelocity_;
    position_ += worldVelocity_ * dt;
}

double CombatEvaluation::computeSensorLevel(bool ignoreCloak) const {
    const Ship *viewer = viewer_->ship, *other = other_.get();
    if (!other) return goneLevel;
    if (!resourceBelowLimitAndOn(viewer->scanners)) {
        const bool byEye = !usesCloak(other) && shipIsAIFlown(viewer) &&
                           shipGapDistance(viewer, other) < aiEyesight;
        return byEye ? certainLevel() : certainLevel() - 0.1;
    }
    return scannerQualityAtDistance(viewer, other) * resourceGetOutput(viewer->scanners) -
           concealment(*viewer_, other, ignoreCloak);
}

double CombatEvaluation::perceivedLevel(bool ignoreCloak) {
    const double level = computeSensorLevel(ignoreCloak);
    if (level >= certainLevel()) return level;
    observe(level);
    return visible_ ? certainLevel() : level;
}

CombatEvaluation& CombatEvaluation::update() {
    if (updateFrame_ != mainGetFrameCount()) observe(computeSensorLevel(false));
    return *this;
}

void CombatEvaluation::observe(double level) {
    const int frame = mainGetFrameCount();
    if (std::exchange(updateFrame_, frame) == frame) return;
    const double dt = motionFrameTime();
    visible_ = isSeen(level, dt);
    timeSinceGlimpse_ = visible_ ? 0 : timeSinceGlimpse_ + dt;
    if (visible_)
        copyTruth(dt);
    else
        extrapolate(dt);
}

bool CombatEvaluation::isSeen(double level, double dt) {
    const Ship *viewer = viewer_->ship, *other = other_.get();
    const auto certainly = [this](bool seen) {
        glimpseTime_ = 0;
        return seen;
    };
    if (!other || !shipsInSamePlace(viewer, other)) return certainly(false);
    if (viewer == shipGetCameraShip()) return certainly(true);
    if (other->flags.has(ShipState::hidden)) return certainly(false);
    if (level >= certainLevel()) return certainly(true);
    if (!usesCloak(other) && shipIsAIFlown(viewer) && shipGapDistance(viewer, other) <= aiEyesight)
        return certainly(true);

    const bool glimpsed = isGlimpsed(dt);
    glimpseTime_ = visible_ ? glimpseTime_ + dt : 0;
    return glimpsed;
}

bool CombatEvaluation::isGlimpsed(double dt) {
    const Ship* viewer = viewer_->ship;
    const ShipDefaults& defaults = shipDefaults();
    const GlimpseParameters& odds = shipIsAIFlown(viewer) ? defaults.aiGlimpse : defaults.glimpse;
    const bool overdue = visible_ ? glimpseTime_ > odds.MaxTimeInSecWithAGlimpse
                                  : timeSinceGlimpse_ > odds.MaxTimeInSecWithoutAGlimpse;
    double chanceOfChange = 1;
    if (!overdue) {
        const double perSecond =
            InterpolateClamped(defaults.SensorPrecision1,
                               visible_ ? odds.ProbGlimpseOfShipLostIn1SecAtSensorPrecision1
                                        : odds.ProbShipSeenIn1SecAtSensorPrecision1,
                               defaults.SensorPrecision2,
                               visible_ ? odds.ProbGlimpseOfShipLostIn1SecAtSensorPrecision2
                                        : odds.ProbShipSeenIn1SecAtSensorPrecision2,
                               shipDetectionLevel(viewer, other_.get()));
        chanceOfChange = 1 - std::pow(1 - std::clamp(perSecond, 0.0, 1.0), dt);
    }
    if (!resourceBelowLimitAndOn(viewer->scanners)) return false;
    return visible_ != (RandomUniform() <= chanceOfChange);
}

// --- Levels

float shipDetectionLevel(const Ship* viewer, const Ship* other, bool teamShares) {
    if (!shipIsValid(viewer)) return goneLevel;
    if (!other || other == viewer) return resourceGetOutputHigh(viewer->scanners);
    if (!shipIsValid(other)) return goneLevel;

    RShipAI* agent = agentOf(viewer);
    const bool shared = teamShares && netGameActive() && viewer->team == other->team;
    double level = agent->GetCombatEvaluation(other).perceivedLevel(shared);
    if (usesCloak(other) && !agent->IsEnemy(other)) level = std::max(level, 1.0);
    if (viewer == shipGetPlayer() && level >= identifyingLevel)
        const_cast<Ship*>(other)->flags.set(ShipState::identified);
    return float(level);
}

bool shipCanSee(const Ship* ship, const Ship* other) {
    return shipIsValid(ship) && agentOf(ship)->CanSee(other);
}

double shipScannerPowerToSee(const Ship* ship, const Ship* other, double level) {
    if (!resourceBelowLimit(ship->scanners)) return 0;
    const double least = resourceGetPowerLow(ship->scanners);
    if (!shipIsValid(other)) return least;
    const double quality = scannerQualityAtDistance(ship, other);
    if (quality == 0) return 0;
    const double output = (level + concealment(*agentOf(ship), other, false)) / quality;
    return std::max(least, resourcePowerForOutput(ship->scanners, output) + 1e-6);
}

double shipScannerPowerToSeeDefault(const Ship* ship, const Ship* other) {
    return shipScannerPowerToSee(ship, other, certainLevel());
}

// --- The scanners' curve

double shipSensorDistance(const Ship* viewer, const Ship* other) {
    double nearest = shipDistance(viewer, other);
    const Ship* first = shipGetNextProbe(viewer, nullptr);
    for (const Ship* probe = first; probe;) {
        if (shipsInSamePlace(probe, other)) nearest = std::min(nearest, shipDistance(probe, other));
        probe = shipGetNextProbe(viewer, probe);
        if (probe == first) break;
    }
    return nearest;
}

double scannerQuality(double distance) {
    const ScannerCurve& curve = shipDefaults().scanner;
    if (distance <= curve.fullDistance) return 1;
    if (distance >= curve.floorDistance) return curve.floorQuality;
    const double beyond = distance - curve.fullDistance;
    const double lost = isLogarithmic(curve) ? std::log1p(beyond * curve.slope) / curve.lnY
                                             : beyond / (curve.floorDistance - curve.fullDistance);
    return curve.floorQuality + (1 - curve.floorQuality) * (1 - lost);
}

double scannerQualityAtDistance(const Ship* viewer, const Ship* other) {
    return scannerQuality(shipSensorDistance(viewer, other));
}

double scannerDistanceForQuality(double quality) {
    const ScannerCurve& curve = shipDefaults().scanner;
    if (quality > 1) return -1;
    if (quality == 1) return curve.fullDistance;
    if (quality < curve.floorQuality) return 1e30;
    const double lost = 1 - (quality - curve.floorQuality) / (1 - curve.floorQuality);
    if (isLogarithmic(curve))
        return curve.fullDistance + std::expm1(lost * curve.lnY) / curve.slope;
    return curve.fullDistance + lost * std::max(0.0, curve.floorDistance - curve.fullDistance);
}
