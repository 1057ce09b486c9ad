// What one ship perceives of another, and the sensor levels that decide it.
//
// A ship that is seen is perceived as it is. Below the level that makes this certain it is
// glimpsed and lost by chance, and between glimpses it is believed to go on as it did.
#pragma once

#include "base/ref.h"
#include "game/names.h"
#include "math/dvector.h"

#include <optional>

class RShipAI;

// An agent has one for each ship that it has looked at. The first question in a frame updates it.
class CombatEvaluation {
public:
    CombatEvaluation(RShipAI* viewer, const Ship* other);

    double getTimeSinceGlimpse() { return update().timeSinceGlimpse_; }  // 0: it is seen
    // In the world.
    DVector getPosition() { return update().position_; }
    DVector getVelocity() { return update().worldVelocity_; }
    DMatrix getOrientation() { return update().orientation_; }
    DVector getXAxis() { return update().orientation_.column(0); }
    DVector getYAxis() { return update().orientation_.column(1); }
    DVector getAimAxis() { return update().orientation_.column(2); }
    // In the other ship's frame.
    DVector getLocalVelocity() { return update().localVelocity_; }
    DVector getAngularVelocity() { return update().angularVelocity_; }
    DVector getLocalAcceleration() { return update().localAcceleration_; }

    double computeSensorLevel(bool ignoreCloak) const;
    double perceivedLevel(bool ignoreCloak);  // a glimpse lifts it to the level of certainty

    CombatEvaluation& update();
    void observe(double level);  // at most once a frame
    void extrapolate(double dt);

private:
    bool isSeen(double level, double dt);
    bool isGlimpsed(double dt);
    void copyTruth(double dt);

    RShipAI* viewer_;
    Ref<const Ship> other_;
    bool visible_ = false;
    double timeSinceGlimpse_ = 0;
    double glimpseTime_ = 0;  // how long the present glimpse has lasted
    std::optional<int> updateFrame_;
    DVector position_, worldVelocity_, localVelocity_, angularVelocity_, localAcceleration_;
    DMatrix orientation_;
};

// What weapons, radar and stations go by; -100 for a ship that is gone. With `teamShares` a cloak
// hides nothing from the own team of a network game. It lets the player identify the other ship.
float shipDetectionLevel(const Ship* viewer, const Ship* other, bool teamShares = false);
bool shipCanSee(const Ship* ship, const Ship* other);

double shipSensorDistance(const Ship* viewer, const Ship* other);  // from it or its nearest probe
double scannerQuality(double distance);
double scannerQualityAtDistance(const Ship* viewer, const Ship* other);
double scannerDistanceForQuality(double quality);  // -1 above 1, 1e30 below the floor

// What the ship's scanners need to reach the level, by default that of certainty.
double shipScannerPowerToSee(const Ship* ship, const Ship* other, double level);
double shipScannerPowerToSeeDefault(const Ship* ship, const Ship* other);
