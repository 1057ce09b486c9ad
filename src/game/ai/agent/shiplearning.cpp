#include "game/ai/agent/shiplearning.h"

#include "game/ai/agent/shipprocess.h"
#include "game/ai/combat/damagetotal.h"
#include "game/ai/core/memory.h"
#include "game/ai/power/usable.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/ship/ship.h"

#include <algorithm>

namespace {

double efficiencyFeature(const Resource* system) {
    return system ? std::clamp<double>(system->efficiency, 0, 1.5) : 0;
}

void addSystemFeatures(const Ship* ship, double*& next) {
    for (const WeaponGroup& group : ship->weaponGroups)
        for (const Resource* bank : group.arcSystems) *next++ = efficiencyFeature(bank);
    for (const Resource* facing : shipShieldFacings(ship)) *next++ = efficiencyFeature(facing);
    for (const Resource* system : {ship->impulse, ship->warp, ship->auxiliary, ship->lifeSupport,
                                   ship->scanners, ship->hull, ship->damageControl})
        *next++ = efficiencyFeature(system);
}

}  // namespace

TargetFeatures targetFeatures(RShipAI& agent, const Ship* target) {
    TargetFeatures features{};
    double* next = features.data();
    addSystemFeatures(agent.ship, next);
    addSystemFeatures(target, next);
    for (const int axis : {2, 1, 0})
        for (const int sign : {1, -1}) *next++ = agent.OtherAxisTowardUs(target, axis, sign);
    *next++ = agent.LogDistanceTo(target);
    *next++ = shipPowerFraction(agent.ship);
    *next++ = shipPowerFraction(target);
    return features;
}

double FncTarget(RShipAI& agent, const Ship* target, std::span<const double> weights,
                 std::span<double> features) {
    const TargetFeatures values = targetFeatures(agent, target);
    double sum = 0;
    for (size_t i = 0; i < values.size(); ++i) {
        if (i < features.size()) features[i] = values[i];
        if (i < weights.size()) sum += values[i] * weights[i];
    }
    if (weights.size() < values.size())
        debugPrint("Wrong # params for FncTarget (%zu)\n", weights.size());
    return sum;
}

void ShipLearningPlan::DamageWatch::start(const Ship* watched) {
    ship = watched;
    atStart = watched ? shipTotalDamage(watched) : 0;
}

double ShipLearningPlan::DamageWatch::finish() {
    const Ship* watched = std::exchange(ship, {}).get();
    return watched ? shipTotalDamage(watched) - atStart : 0;
}

Ship* ShipLearningPlan::liveTarget() const {
    Ship* target = shipAgentOf(*this).target();
    return target && !target->flags2.has(ShipState2::hulk) ? target : nullptr;
}

void ShipLearningPlan::EvaluateVetoMandate() {
    const int frame = mainGetFrameCount();
    if (std::exchange(vetoFrame_, frame) != frame) RPlan::EvaluateVetoMandate();
}

double ShipLearningPlan::ExpectedReward() {
    if (!liveTarget()) return 0;
    return FncTarget(shipAgentOf(*this), liveTarget(), memoryNode().rewardWeights, reward.features);
}

double ShipLearningPlan::ExpectedHarm() {
    if (!liveTarget()) return 0;
    return FncTarget(shipAgentOf(*this), liveTarget(), memoryNode().harmWeights, harm.features);
}

void ShipLearningPlan::StartRewardSnapshot() {
    reward.gathered = 0;
    dealt_.start(liveTarget());
}

void ShipLearningPlan::StartHarmSnapshot() {
    harm.gathered = 0;
    taken_.start(liveTarget() ? shipAgentOf(*this).ship : nullptr);
}

void ShipLearningPlan::AccumulateReward() { reward.gathered += dealt_.finish(); }

void ShipLearningPlan::AccumulateHarm() { harm.gathered += taken_.finish(); }
