// The planner's walk, and learning.
#include "game/ai/core/agent.h"

#include "game/ai/core/compounds.h"
#include "game/ai/core/difficulty.h"
#include "game/ai/core/learning.h"
#include "game/ai/core/memory.h"
#include "tests/support/script.h"

#include <algorithm>

namespace {

struct Leaf : RPlan {
    using RPlan::RPlan;
    ProcessPtr BuildProcessTree() override { return makeProcess("leaf", {}, {}, step); }
    double Value() override { return value; }
    Verdict VetoMandateOrChooseStatus() override { return answer; }

    RProcess::Callback step;
    double value = 1;
    Verdict answer = Verdict::choose;
};

struct Learner : LearningPlan {
    Learner() : LearningPlan("Learner", PlanType::leaf, 2, 2) {}
    ProcessPtr BuildProcessTree() override { return RSucceed(); }
    double ExpectedReward() override {
        reward.features = {3, 4};
        return expectation;
    }
    double expectation = 2;
};

Plan node(PlanType type, std::vector<Plan> children, int repeatCount = 1) {
    const Plan plan = std::make_shared<RPlan>("node", type, std::move(children));
    plan->repeatCount = repeatCount;
    return plan;
}

class Planner : public ScriptFilesTest {
protected:
    // Each of its steps notes its name and does the deed.
    std::shared_ptr<Leaf> leaf(
        const char* name, Status result = Status::failed, std::function<void()> deed = [] {}) {
        const auto plan = std::make_shared<Leaf>(name);
        plan->step = [=, this](RProcess&) {
            trace += name;
            deed();
            return result;
        };
        return plan;
    }
    std::string tick(int times) {
        while (times-- > 0) agent.Tick();
        return std::exchange(trace, {});
    }

    std::string trace;
    RIA agent{"agent"};
};

TEST_F(Planner, RepeatsByCountButTheRootForEver) {
    const Plan twice = node(PlanType::sequence, {leaf("a"), leaf("b")}, 2);
    agent.SetPlan(node(PlanType::sequence, {twice, leaf("c")}));
    EXPECT_EQ(tick(11), "ababcababca");
}

TEST_F(Planner, ASharedChildMayStandAnywhereAndOutlivesAParent) {
    const Plan shared = leaf("s");
    agent.SetPlan(node(PlanType::sequence, {node(PlanType::sequence, {shared, leaf("a")}),
                                            node(PlanType::sequence, {shared, leaf("b")})}));
    EXPECT_EQ(tick(5), "sasbs");
    agent.Command("clear");
    EXPECT_EQ(shared->parent(), nullptr);
}

TEST_F(Planner, DrawsByValueUnlessOneIsMandated) {
    const auto a = leaf("a"), b = leaf("b"), c = leaf("c"), never = leaf("x");
    a->value = 0;
    c->value = 2;
    never->answer = Verdict::veto;
    agent.SetPlan(node(PlanType::choice, {a, never, b, c}));
    const std::string drawn = tick(3000);
    EXPECT_NEAR(double(std::ranges::count(drawn, 'a')), 500, 70);
    EXPECT_NEAR(double(std::ranges::count(drawn, 'c')), 1500, 90);
    EXPECT_EQ(std::ranges::count(drawn, 'x'), 0);

    agent.SetLearningWeights(1, 1, NAN);
    EXPECT_EQ(tick(5).substr(1), "cccc");
    a->answer = b->answer = Verdict::mandate;
    EXPECT_EQ(tick(3), "caa");
}

TEST_F(Planner, WakesUpAfterAllWereVetoed) {
    const auto only = leaf("a");
    only->answer = Verdict::veto;
    agent.SetPlan(node(PlanType::choice, {only}));
    EXPECT_EQ(tick(3), "");
    only->answer = Verdict::choose;
    EXPECT_EQ(tick(3), "aa");
}

TEST_F(Planner, ARestartIsNotEndedByTheOldLeafsAdvance) {
    const auto restart = [this] { agent.SendPlannerMessage(PM_RESTART); };
    agent.SetPlan(node(PlanType::sequence, {leaf("a"), leaf("b", Status::failed, restart)}));
    EXPECT_EQ(tick(4), "abab");
}

TEST_F(Planner, ARunningProcessMayClearAndReplaceItsOwnPlan) {
    const int plans = RPlan::liveCount();
    agent.SetPlan(leaf("a", Status::running, [this] {
        agent.SetPlan(leaf("dropped"));
        agent.Command("Clear");
        agent.SetPlan(leaf("b"));
        agent.SetPlan(leaf("lost"));
    }));
    EXPECT_EQ(tick(3), "abb");
    EXPECT_EQ(RPlan::liveCount(), plans + 1);
}

TEST_F(Planner, AnExceptionCostsOnlyThePlan) {
    agent.SetPlan(leaf("a", Status::running, [] { RRSVarList().SetInt(0, 0); }));
    EXPECT_EQ(tick(2), "a");
    EXPECT_EQ(agent.CurrentPlanName(), nullptr);
    agent.SetPlan(leaf("b"));
    EXPECT_EQ(tick(1), "b");
}

TEST_F(Planner, LearnsTowardWhatHappenedButNotFromAWildError) {
    SetAIDifficulty(1);
    agent.learns = true;
    const auto learner = std::make_shared<Learner>();
    agent.SetPlan(node(PlanType::choice, {learner}));
    MemoryPlanNode& memory = learner->memoryNode();
    const std::vector before = memory.rewardWeights;

    learner->expectation = 3;
    agent.externalReward = 1;
    tick(1);
    EXPECT_NEAR(memory.rewardWeights[0] - before[0], 0.05 * 2 * 0.6, 1e-12);
    EXPECT_NEAR(memory.rewardWeights[1] - before[1], 0.05 * 2 * 0.8, 1e-12);

    const std::vector learned = memory.rewardWeights;
    learner->expectation = -1e30;
    tick(1);
    EXPECT_EQ(memory.rewardWeights, learned);
    EXPECT_LE(agent.reactor.processes().size(), 3u);
}

Bytes memoryBytes(const char* fileName, std::vector<std::pair<const char*, double>> nodes) {
    ByteWriter writer;
    writer.u16be(MemoryFile::version);
    for (const char* text : {"ships\\bird", fileName}) {
        writer.text(text);
        writer.u8(0);
    }
    writer.u16be(uint16_t(nodes.size()));
    for (const auto& [name, weight] : nodes) {
        MemoryPlanNode record;
        record.name = name;
        record.rewardWeights = {weight};
        record.write(writer);
    }
    return writer.data;
}

TEST_F(Planner, MemoryFallsBackOnAnotherFileAndKeepsItsNodesInPlace) {
    folder.put("ships/bird/bird.mem", memoryBytes("bird", {{"Dive", 1}, {"DIVE", 2}}));
    MemoryFile& file = MemoryDirectory::FindOrCreate("ships\\bird").FindOrCreateFile("birdfish");
    ASSERT_EQ(file.nodes.size(), 1u);
    const MemoryPlanNode* dive = file.findNode("dive", 1, 0);
    EXPECT_EQ(dive->rewardWeights[0], 2);

    Bytes newer = memoryBytes("birdfish", {{"Dive", 5}});
    EXPECT_TRUE(file.read(newer, false));
    newer.pop_back();
    EXPECT_FALSE(file.read(newer, false));
    EXPECT_FALSE(file.read(memoryBytes("bird", {{"Dive", 6}}), false));
    EXPECT_FALSE(file.read(memoryBytes("birdfish", {{"Dive", NAN}}), false));
    EXPECT_EQ(dive->rewardWeights[0], 5);
}

}  // namespace
