// The base of the plans among which a ship chooses in a fight.
//
// Their features describe the ship and the agent's target. Reward is the damage that the target
// takes during a run, harm the damage that the ship takes.
#pragma once

#include "game/ai/core/learning.h"

#include <array>
#include <optional>

class RShipAI;

// For the ship and then for its target: 20 weapon banks, 6 shields, 7 other systems. Then how much
// each of the target's 6 sides faces the ship, the log of their distance, and the power of both.
constexpr size_t targetFeatureCount = 75;
using TargetFeatures = std::array<double, targetFeatureCount>;
TargetFeatures targetFeatures(RShipAI& agent, const Ship* target);

// The weighted sum of the features, which are also stored as far as there is room.
double FncTarget(RShipAI& agent, const Ship* target, std::span<const double> weights,
                 std::span<double> features = {});

class ShipLearningPlan : public LearningPlan {
public:
    explicit ShipLearningPlan(std::string_view name, PlanType type = PlanType::leaf)
        : LearningPlan(name, type, targetFeatureCount, targetFeatureCount) {}

    void EvaluateVetoMandate() override;  // once a frame

    // 0 while the target is gone or a hulk.
    double ExpectedReward() override;
    double ExpectedHarm() override;
    void StartRewardSnapshot() override;
    void AccumulateReward() override;
    void StartHarmSnapshot() override;
    void AccumulateHarm() override;

private:
    struct DamageWatch {
        void start(const Ship* watched);
        double finish();  // the damage since the start

        Ref<const Ship> ship;
        double atStart = 0;
    };
    Ship* liveTarget() const;

    DamageWatch dealt_, taken_;
    std::optional<int> vetoFrame_;
};
