#include "game/ship/systems/curves.h"

#include "game/ai/core/difficulty.h"
#include "game/ai/motion/queries.h"
#include "game/core/clock.h"
#include "game/resource/crew.h"
#include "game/ship/ship.h"
#include "game/ship/statusrules.h"

#include <algorithm>
#include <cmath>

namespace {

using Curve = ResourceFunctionParams;

// There is no logarithm of 0, so a curve that begins there is a straight line.
bool isLogarithmic(const Curve& curve, double low, double high) {
    return curve.log && low > 0 && high > 0;
}

// A holder that no longer knows of its prey leaves the engines dead.
bool isStalledByWeb(const Resource& resource) {
    const Ship* ship = resource.ship;
    if (!ship || ship->impulse != &resource || !ship->flags2.has(ShipState2::caged)) return false;
    return !ship->tractorHolder || !ship->tractorHolder->flags2.has(ShipState2::caging);
}

// What the three curves of a system have in common at one moment.
class Conditions {
public:
    Conditions(const Resource& resource, double crewEfficiency)
        : low_(resourceGetPowerLow(&resource)),
          high_(resource.outputParams.phigh),
          impairment_(resourceGetCondition(&resource)),
          crewEfficiency_(crewEfficiency),
          legendary_(resource.ship && (resource.legendaryMask & resource.ship->Legendary.word())),
          switchedOn_(resource.has(ResourceFlag::switchedOn)),
          stalled_(isStalledByWeb(resource)) {}
    explicit Conditions(const Resource& resource)
        : Conditions(resource, shipGetCrewEfficiency(resource.ship)) {}

    double valueAt(const Curve& curve, double power) const {
        return stalled_ ? 0 : bareValueAt(curve, power) * factor(curve);
    }

    double powerFor(const Curve& curve, double value) const {
        if (value < 0) return 0;
        if (const double scale = factor(curve); scale != 0)
            value /= scale;
        else if (value != 0)
            return -1;
        const double olow = curve.olow, ohigh = curve.ohigh;
        const bool rising = olow <= ohigh;
        if (rising ? value <= olow : value >= olow) return low_;
        if (rising ? value >= ohigh : value <= ohigh) return high_;
        const double along = (value - olow) * curve.inverseSlope;
        return isLogarithmic(curve, low_, high_) ? std::exp(along + curve.lnPlow) : along + low_;
    }

private:
    double bareValueAt(const Curve& curve, double power) const {
        if (power < low_ || (power == 0 && low_ == 0 && !switchedOn_)) return curve.ooff;
        if (power >= high_) return curve.ohigh;
        const double along =
            isLogarithmic(curve, low_, high_) ? std::log(power) - curve.lnPlow : power - low_;
        return static_cast<double>(curve.olow) + curve.slope * along;
    }

    double factor(const Curve& curve) const {
        const double dhigh = curve.dhigh, mdhigh = curve.mdhigh, crew = curve.crew;
        if (dhigh <= impairment_) return 0;
        const double officer = legendary_ ? curve.lgndry : 1.f;
        return officer * (1 + impairment_ * (mdhigh - 1) / dhigh) *
               (crew + (1 - crew) * crewEfficiency_);
    }

    double low_, high_, impairment_, crewEfficiency_;
    bool legendary_, switchedOn_, stalled_;
};

double bestValue(const Resource* resource, Curve Resource::*which) {
    if (!resource) return 0;
    const Curve& curve = resource->*which;
    double best = curve.ohigh;
    if (resource->legendaryMask && curve.lgndry > 1) best *= static_cast<double>(curve.lgndry);
    const double crew = curve.crew;
    if (crew < 1) best *= crew + double{shipGetMaxCrewEfficiency()} * (1 - crew);
    return best;
}

// What is left of the frame once the recharge delay has had its part.
double secondsAfterDelay(Resource& resource, double seconds) {
    if (resource.rechargeDelay <= 0) return seconds;
    const double delayLeft = static_cast<double>(resource.rechargeDelay) - seconds;
    resource.rechargeDelay = static_cast<float>(std::max(delayLeft, 0.0));
    return std::max(-delayLeft, 0.0);
}

}  // namespace

void resourceParamsPrepare(const Resource* resource, Curve& curve) {
    const double low = resource ? resourceGetPowerLow(resource) : curve.plow;
    const double high = resource ? resource->outputParams.phigh : curve.phigh;
    const bool logarithmic = isLogarithmic(curve, low, high);
    curve.lnPlow = logarithmic ? std::log(low) : 0;
    const double run = logarithmic ? std::log(high) - curve.lnPlow : high - low;
    const double rise = static_cast<double>(curve.ohigh) - static_cast<double>(curve.olow);
    curve.slope = run == 0 ? 0 : rise / run;
    curve.inverseSlope = rise == 0 ? 0 : run / rise;
}

void resourceParamsCopy(const Curve& source, Curve& destination) { destination = source; }

void resourcePrepareTree(Resource* resource) {
    if (!resource) return;
    resourceParamsPrepare(resource, resource->outputParams);
    resourceParamsPrepare(resource, resource->chargeRateParams);
    resourceParamsPrepare(resource, resource->maxChargeParams);
    for (const auto& child : resource->children) resourcePrepareTree(child.get());
}

void shipsApplyDifficulty() {
    for (Ship& ship : ships())
        for (const auto& resource : ship.resources) resourcePrepareTree(resource.get());
}

double resourceOutputForPower(const Resource* resource, double power) {
    return resource ? Conditions(*resource).valueAt(resource->outputParams, power) : 0;
}

double resourceMaxChargeForPower(const Resource* resource, double power) {
    return resource ? Conditions(*resource).valueAt(resource->maxChargeParams, power) : 0;
}

double resourcePowerForOutput(const Resource* resource, double output) {
    return resource ? Conditions(*resource).powerFor(resource->outputParams, output) : 0;
}

float resourceGetPowerLow(const Resource* resource) {
    if (!resource) return 0;
    const float plow = resource->outputParams.plow;
    if (!resource->has(ResourceFlag2::difficultyScaled)) return plow;
    if (!resource->ship || !shipIsAIFlown(resource->ship)) return plow;
    constexpr float byDifficulty[] = {0.75f, 0.5f, 0.01f};
    return plow * byDifficulty[GetAIDifficulty()];
}

float resourceGetPowerHigh(const Resource* resource) {
    return resource ? resource->outputParams.phigh : 0;
}
float resourceGetOutputLow(const Resource* resource) {
    return resource ? resource->outputParams.olow : 0;
}
float resourceGetOutputHigh(const Resource* resource) {
    return resource ? resource->outputParams.ohigh : 0;
}
float resourceGetChargeRateOutputLow(const Resource* resource) {
    return resource ? resource->chargeRateParams.olow : 0;
}

double resourceGetMaxOutput(const Resource* resource) {
    return bestValue(resource, &Resource::outputParams);
}
double resourceGetMaxChargeRate(const Resource* resource) {
    return bestValue(resource, &Resource::chargeRateParams);
}
double resourceGetMaxChargeCapacity(const Resource* resource) {
    return bestValue(resource, &Resource::maxChargeParams);
}

float resourceGetOutput(const Resource* resource) { return resource ? resource->output : 0; }
float resourceGetReceivedPower(const Resource* resource) {
    return resource ? resource->receivedPower : 0;
}
float resourceGetChargeRate(const Resource* resource) {
    return resource ? resource->chargeRate : 0;
}
float resourceGetMaxCharge(const Resource* resource) { return resource ? resource->maxCharge : 0; }
double shieldGetMaxCharge(const Resource* facing) { return resourceGetMaxCharge(facing); }
bool resourceIsUnderpowered(const Resource* resource) {
    return resourceGetOutputLow(resource) > resourceGetReceivedPower(resource);
}

float resourceGetCharge(const Resource* resource) { return resource ? resource->charge : 0; }

float resourceGetChargeFraction(const Resource* resource) {
    if (!resource) return 0;
    return resource->maxCharge <= 0 ? 1 : resource->charge / resource->maxCharge;
}

bool resourceIsCharged(const Resource* resource) {
    return resource && resource->charge >= resource->maxCharge;
}

float resourceGetTimeToCharge(const Resource* resource) {
    if (!resource || resource->chargeRate <= 0) return 0;
    return (resource->maxCharge - resource->charge) / resource->chargeRate;
}

float resourceGetAvailableCharge(const Resource* resource) {
    return resourceIsOnline(resource) ? resource->charge : 0;
}

float resourceGetChargedOutput(const Resource* resource) {
    return resourceGetAvailableCharge(resource) > 0 ? std::min(resource->output, 1.f) : 0;
}

void resourceSetCharge(Resource* resource, float charge) {
    if (!resource) return;
    resource->charge = charge;
    resource->flags.set(ResourceFlag::charging, charge < resource->maxCharge);
}

bool resourceDrainCharge(Resource* resource, float amount) {
    resourceSetCharge(resource, resourceGetCharge(resource) - amount);
    return resourceIsCharged(resource);
}

void resourceDropChargeIfIdle(Resource* resource) {
    if (resource && resource->chargeRate <= 0 && !resource->has(ResourceFlag::charging))
        resource->charge = 0;
}

void resourceReportCharge(Resource* resource, float before) {
    const float capacity = resource->maxCharge;
    if (resource->charge != before && capacity > 0)
        sfxResourceStatus(resource, before / capacity, resource->charge / capacity);
}

PowerFrame shipGetPowerFrame(const Ship* ship) {
    return {.seconds = clockGetMissionTime() - ship->lastUpdateTime,
            .crewEfficiency = shipGetCrewEfficiency(ship),
            .first = !ship->firstPowerPassDone};
}

void resourceUpdateOutput(Resource* resource, const PowerFrame& frame) {
    const Conditions conditions(*resource, frame.crewEfficiency);
    const auto valueOf = [&](const Curve& curve) {
        return static_cast<float>(conditions.valueAt(curve, resource->receivedPower));
    };
    resource->output = valueOf(resource->outputParams);
    resource->chargeRate = valueOf(resource->chargeRateParams);
    resource->maxCharge = valueOf(resource->maxChargeParams);
    if (resource->has(ResourceFlag::noRecharge)) return;

    const double seconds = secondsAfterDelay(*resource, frame.seconds);
    if (frame.first && resource->rechargeDelay <= 0) {
        const float kept = std::min(resource->charge, resource->maxCharge);
        resourceSetCharge(resource, resource->chargeRate > 0 ? resource->maxCharge : kept);
        return;
    }
    if (seconds <= 0) return;
    const float before = resource->charge;
    const auto gain = static_cast<float>(static_cast<double>(resource->chargeRate) * seconds);
    resourceSetCharge(resource, std::min(before + gain, resource->maxCharge));
    if (resource->has(ResourceFlag2::statusSound)) resourceReportCharge(resource, before);
}
