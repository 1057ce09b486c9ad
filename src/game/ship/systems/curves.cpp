#include "game/ship/systems/curves.h"

#include "base/notyet.h"
#include "game/ship/systems/resource.h"

void resourceParamsPrepare(const Resource*, ResourceFunctionParams&) { NOT_YET(); }

void resourceParamsCopy(const ResourceFunctionParams&, ResourceFunctionParams&) { NOT_YET(); }

void resourcePrepareTree(Resource*) { NOT_YET(); }

void shipsApplyDifficulty() { NOT_YET(); }

double resourceOutputForPower(const Resource*, double) {
    NOT_YET();
    return {};
}

double resourceMaxChargeForPower(const Resource*, double) {
    NOT_YET();
    return {};
}

double resourcePowerForOutput(const Resource*, double) {
    NOT_YET();
    return {};
}

float resourceGetPowerLow(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetPowerHigh(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetOutputLow(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetOutputHigh(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetChargeRateOutputLow(const Resource*) {
    NOT_YET();
    return {};
}

double resourceGetMaxOutput(const Resource*) {
    NOT_YET();
    return {};
}

double resourceGetMaxChargeRate(const Resource*) {
    NOT_YET();
    return {};
}

double resourceGetMaxChargeCapacity(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetOutput(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetReceivedPower(const Resource* resource) {
    return resource ? resource->receivedPower : 0;
}

float resourceGetChargeRate(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetMaxCharge(const Resource*) {
    NOT_YET();
    return {};
}

double shieldGetMaxCharge(const Resource*) {
    NOT_YET();
    return {};
}

bool resourceIsUnderpowered(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetCharge(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetChargeFraction(const Resource* resource) {
    return resource->maxCharge <= 0 ? 1 : resource->charge / resource->maxCharge;
}

bool resourceIsCharged(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetTimeToCharge(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetAvailableCharge(const Resource*) {
    NOT_YET();
    return {};
}

float resourceGetChargedOutput(const Resource*) {
    NOT_YET();
    return {};
}

void resourceSetCharge(Resource*, float) { NOT_YET(); }

bool resourceDrainCharge(Resource*, float) {
    NOT_YET();
    return {};
}

void resourceDropChargeIfIdle(Resource*) { NOT_YET(); }

void resourceUpdateOutput(Resource*) { NOT_YET(); }
