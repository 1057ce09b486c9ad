// A plan whose value for a choice is learned.
//
// It predicts the reward that it will earn and the harm that it will suffer, each as a weighted
// sum of features. When a run that a choice node gave it ends, the weights are corrected toward
// what happened. They lie in the agent's memory file, shared by all plans of the same name.
#pragma once

#include "game/ai/core/plan.h"

struct MemoryPlanNode;

class LearningPlan : public RPlan {
public:
    LearningPlan(std::string_view name, PlanType type, size_t rewardCount, size_t harmCount);

    double Value() override;
    void OnChosen() override;
    void OnFinished() override;  // the learning step
    void ReleaseProcessTree() override;
    void PrintActivePart() const override;

    // Both also fill their features.
    virtual double ExpectedReward() { return 1; }
    virtual double ExpectedHarm() { return 1; }
    virtual void StartRewardSnapshot() { reward.gathered = 0; }
    virtual void AccumulateReward() {}
    virtual void StartHarmSnapshot() { harm.gathered = 0; }
    virtual void AccumulateHarm() {}

    MemoryPlanNode& memoryNode();  // in the agent's present file

    struct Measure {
        std::vector<double> features;
        double expected = 0;  // the last prediction
        double gathered = 0;  // in the present run
    };
    Measure reward, harm;

private:
    ProcessPtr IncorporateExternalRewardAndHarm();

    Ref<MemoryPlanNode> memoryNode_;
    Ref<RProcess> incorporator_;
};
