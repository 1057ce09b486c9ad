// What a system delivers for the power that it gets: output, charge rate and charge capacity.
//
// Damage, interference, the crew and legendary officers scale every value. A null system gives 0.
#pragma once

#include "game/names.h"

struct ResourceFunctionParams;

// Derives a set's constants: from the system's power range, or without one from the set's own.
void resourceParamsPrepare(const Resource* resource, ResourceFunctionParams& params);
void resourceParamsCopy(const ResourceFunctionParams& source, ResourceFunctionParams& destination);
void resourcePrepareTree(Resource* resource);  // all three sets of the node and of all below it
void shipsApplyDifficulty();                   // prepares all sets of all ships anew

double resourceOutputForPower(const Resource* resource, double power);
double resourceMaxChargeForPower(const Resource* resource, double power);
// -1 when an output above 0 is wanted of a system that can't deliver any.
double resourcePowerForOutput(const Resource* resource, double output);

float resourceGetPowerLow(const Resource* resource);  // lower for the weapons of AI ships
float resourceGetPowerHigh(const Resource* resource);
float resourceGetOutputLow(const Resource* resource);
float resourceGetOutputHigh(const Resource* resource);
float resourceGetChargeRateOutputLow(const Resource* resource);

// With full power, the best crew and a legendary officer.
double resourceGetMaxOutput(const Resource* resource);
double resourceGetMaxChargeRate(const Resource* resource);
double resourceGetMaxChargeCapacity(const Resource* resource);

// As of the last power pass.
float resourceGetOutput(const Resource* resource);
float resourceGetReceivedPower(const Resource* resource);
float resourceGetChargeRate(const Resource* resource);
float resourceGetMaxCharge(const Resource* resource);
double shieldGetMaxCharge(const Resource* facing);
bool resourceIsUnderpowered(const Resource* resource);

float resourceGetCharge(const Resource* resource);
float resourceGetChargeFraction(const Resource* resource);  // 1 without any capacity
bool resourceIsCharged(const Resource* resource);
float resourceGetTimeToCharge(const Resource* resource);     // seconds; 0 when it doesn't charge
float resourceGetAvailableCharge(const Resource* resource);  // 0 while offline
float resourceGetChargedOutput(const Resource* resource);    // at most 1; 0 when offline or empty
void resourceSetCharge(Resource* resource, float charge);
bool resourceDrainCharge(Resource* resource, float amount);  // true: it is still full
void resourceDropChargeIfIdle(Resource* resource);
// Lets the crew comment, if the charge has moved from that value.
void resourceReportCharge(Resource* resource, float before);

// What is the same for all systems of a ship in one power pass.
struct PowerFrame {
    double seconds = 0;  // of mission time since the ship's last update
    double crewEfficiency = 0;
    bool first = false;  // a new ship's pass fills whatever charges at all
};
PowerFrame shipGetPowerFrame(const Ship* ship);
// The pass's last step for one node: evaluates its curves and charges it.
void resourceUpdateOutput(Resource* resource, const PowerFrame& frame);
