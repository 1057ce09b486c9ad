#include "game/ai/core/learning.h"

#include "game/ai/core/agent.h"
#include "game/ai/core/difficulty.h"
#include "game/ai/core/memory.h"
#include "game/core/debug.h"
#include "math/rotation.h"

#include <cmath>

namespace {

constexpr double learningRate = 0.05;
// Two ships at one place make a feature of -1e30. One such step would ruin the weights.
constexpr double largestError = 1e6;

double errorOf(LearningPlan::Measure& measure, double expectedNow) {
    return expectedNow + measure.gathered - std::exchange(measure.expected, expectedNow);
}

void correct(std::vector<double>& weights, std::vector<double>& features, double error) {
    if (!std::isfinite(vecNormalize(features))) return;
    for (size_t i = 0; i < weights.size(); ++i) weights[i] += learningRate * error * features[i];
}

}  // namespace

LearningPlan::LearningPlan(std::string_view name, PlanType type, size_t rewardCount,
                           size_t harmCount)
    : RPlan(name, type) {
    reward.features.resize(rewardCount);
    harm.features.resize(harmCount);
}

MemoryPlanNode& LearningPlan::memoryNode() {
    MemoryFile& file = agent()->memory();
    const size_t rewardCount = reward.features.size(), harmCount = harm.features.size();
    if (!memoryNode_ || !memoryNode_->matches(name(), rewardCount, harmCount, file))
        memoryNode_ = &file.findOrCreateNode(name(), rewardCount, harmCount);
    return *memoryNode_;
}

double LearningPlan::Value() {
    if (GetAIDifficulty() == 0) return 1;
    reward.expected = ExpectedReward();
    harm.expected = ExpectedHarm();
    return lastValue =
               reward.expected * agent()->rewardWeight() - harm.expected * agent()->harmWeight();
}

// It ends as soon as it is no longer the plan's.
ProcessPtr LearningPlan::IncorporateExternalRewardAndHarm() {
    const auto step = [plan = Ref<LearningPlan>(this)](RProcess& process) {
        if (!plan || plan->incorporator_ != &process) return Status::succeeded;
        plan->reward.gathered += process.GetIA()->externalReward;
        plan->harm.gathered += process.GetIA()->externalHarm;
        return Status::running;
    };
    return makeProcess("IncorporateExternalRewardAndHarm", {}, {}, step);
}

void LearningPlan::OnChosen() {
    incorporator_ = agent()->reactor.AddProcess(IncorporateExternalRewardAndHarm());
    StartRewardSnapshot();
    StartHarmSnapshot();
}

void LearningPlan::OnFinished() {
    if (!parent() || parent()->type() != PlanType::choice || !agent()->learns) return;
    MemoryPlanNode& node = memoryNode();
    AccumulateReward();
    const double rewardError = errorOf(reward, ExpectedReward());
    AccumulateHarm();
    const double harmError = errorOf(harm, ExpectedHarm());
    if (!(std::abs(rewardError) <= largestError && std::abs(harmError) <= largestError)) return;

    correct(node.rewardWeights, reward.features, rewardError);
    correct(node.harmWeights, harm.features, harmError);
    node.recordStep(rewardError, harmError);
}

void LearningPlan::ReleaseProcessTree() {
    OnFinished();
    RPlan::ReleaseProcessTree();
    incorporator_.reset();
}

void LearningPlan::PrintActivePart() const {
    debugPrint("Active part of learning plan\n");
    printPath("(learning) ");
}
