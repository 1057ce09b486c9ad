// Cells, the reactor, compounds, instructions and arithmetic.
#include "game/ai/core/arithmetic.h"
#include "game/ai/core/compounds.h"
#include "game/ai/core/instructions.h"
#include "game/ai/core/random.h"
#include "game/ai/core/reactor.h"

#include <gtest/gtest.h>
#include <optional>

namespace {

char letterOf(Status status) { return " sfr-"[int(status)]; }

// Notes its mark at each step and answers with the next letter: running, succeeded, failed. The
// last letter repeats.
ProcessPtr scripted(std::string& trace, char mark, std::string answers) {
    return makeProcess("scripted", {}, {}, [&trace, mark, answers](RProcess&) mutable {
        trace += mark;
        const char answer = answers[0];
        if (answers.size() > 1) answers.erase(0, 1);
        return answer == 'r' ? Status::running : succeedElseFail(answer == 's');
    });
}

TEST(Compounds, CombineTheirChildren) {
    using Two = ProcessPtr (*)(ProcessPtr, ProcessPtr);
    const struct {
        Two make;
        const char *a, *b, *expected;  // for each step: who ran, and the result
    } cases[] = {
        {RSequential, "rf", "rs", "a:r ab:r b:s "},
        {RConcurrent, "f", "rf", "ab:r b:s "},
        {RConditional, "rs", "rf", "a:r ab:r b:f "},
        {RConditional, "f", "s", "a:f "},
        {RDisabling, "rs", "r", "ab:r a:s "},
        {RDisabling, "r", "rf", "ab:r ab:f "},
        {RSynchronousRecurrent, "ssf", "rsrs", "ab:r b:r ab:r b:r a:f "},
    };
    for (const auto& c : cases) {
        std::string trace;
        const ProcessPtr tree = c.make(scripted(trace, 'a', c.a), scripted(trace, 'b', c.b));
        for (int i = 0; i < 9 && !isFinished(tree->status()); ++i) {
            const Status status = tree->Execute();
            trace += {':', letterOf(status), ' '};
        }
        EXPECT_EQ(trace, c.expected) << tree->name();
    }
    EXPECT_EQ(RNegation(RFail())->Execute(), Status::succeeded);
    EXPECT_EQ(RIfThenElse(RFail(), RSucceed(), RFail())->Execute(), Status::failed);
}

TEST(Compounds, ABranchThatWasLeftStartsAnew) {
    std::string trace;
    auto then = makeProcess("then", {}, {}, [&](RProcess& process) {
        trace += process.isFirstStep() ? 'T' : 't';
        return Status::running;
    });
    const ProcessPtr tree = RecurrentIfThenElse(scripted(trace, '?', "ssfsrs"), std::move(then),
                                                scripted(trace, 'e', "r"));
    for (int i = 0; i < 6; ++i) tree->Execute();
    EXPECT_EQ(trace, "?T?t?e?T??T");
}

TEST(Reactor, RunsTheOldestFirstAndSpawnedOnesInTheSameRun) {
    std::string trace;
    RReactor reactor;
    reactor.AddProcess(scripted(trace, 'a', "s"));
    reactor.AddProcess(
        RASynchronousRecurrent(scripted(trace, '?', "sr"), scripted(trace, 'c', "rs")));
    reactor.AddProcess(scripted(trace, 'b', "f"));
    for (int i = 0; i < 3; ++i) reactor.Run();
    EXPECT_EQ(trace, "a?bc?c?");
    EXPECT_EQ(reactor.processes().size(), 1u);
}

TEST(Cells, LiveAsLongAsAHolderAndAreRecycled) {
    const int before = RRSVarsInUse();
    std::optional<RRSVarList> list = RRSVarList{NumberCell(2), VectorCell({1, 2, 3})};
    const RRSVar* last = &list->at(1);
    {
        const RRSVarList clone = list->Clone();
        EXPECT_EQ(clone.CountRefs(), 4);
        list.reset();
        EXPECT_EQ(rrsVarListGetVector(clone, 1), DVector(1, 2, 3));
        EXPECT_EQ(rrsVarListGetVector(clone, 2), DVector());
        EXPECT_THROW(clone.SetDouble(-1, 0), RRSVarList::IndexOutOfRange);
    }
    EXPECT_EQ(RRSVarsInUse(), before);
    EXPECT_EQ(IntCell(1).var(), last);
}

TEST(Arithmetic, BoundsComeInAnyOrderAndOnlyARealDivisionByZeroFails) {
    const NumberCell out(0);
    BoxedValueOfProcess(NumberCell(15), NumberCell(10), NumberCell(0), out)->Execute();
    EXPECT_EQ(out.get(), 10);
    MinOfProcess(NumberCell(3), {}, out)->Execute();
    EXPECT_EQ(out.get(), 0);
    EXPECT_EQ(DivideProcess(NumberCell(0), NumberCell(0), out)->Execute(), Status::running);
    EXPECT_EQ(out.get(), 1);
    EXPECT_EQ(DivideProcess(NumberCell(-4), {}, out)->Execute(), Status::failed);
    EXPECT_EQ(out.get(), 1e30);
}

TEST(Instructions, AKilledOrDeletedGuardGivesItsIdBack) {
    std::string trace;
    RReactor reactor;
    EXPECT_EQ(reactor.AddGuardedProcess(scripted(trace, 'a', "r")), 0);
    EXPECT_EQ(reactor.AddGuardedProcess(scripted(trace, 'b', "r")), 1);
    reactor.AddProcess(R_KILL(0));
    reactor.Run();
    reactor.Run();
    EXPECT_EQ(trace, "abb");
    for (int i = 0; i < 2 * GuardIdPool::capacity; ++i) {
        reactor.Clear();
        ASSERT_GE(reactor.AddGuardedProcess(RSucceed()), 0);
    }
}

TEST(Instructions, ASituationHandsOverItsArgumentsAndWaitsWhileInhibited) {
    RReactor reactor;
    const PointerCell name("docking");
    const IntCell number(-1);
    const VectorCell copy({0, 0, 0});
    reactor.AddProcess(R_ASSERT({name, VectorCell({1, 0, 0})}));
    const Ref newest = reactor.AddProcess(R_ASSERT({name, VectorCell({2, 0, 0})}));
    reactor.AddProcess(
        RSequential(R_SIT(name, {number, copy}), R_INHIBIT(name), R_SUCCEED(name, number)));
    reactor.Run();
    reactor.Run();
    EXPECT_EQ(number.get(), 1);
    EXPECT_TRUE(newest);

    reactor.AddProcess(R_UNINHIBIT(name));
    reactor.AddProcess(R_FAIL(name, IntCell(0)));
    for (int i = 0; i < 3; ++i) reactor.Run();
    EXPECT_TRUE(reactor.processes().empty());
    EXPECT_FALSE(reactor.FindSituation("docking"));
    EXPECT_EQ(copy.get(), DVector(2, 0, 0));
}

TEST(Random, StartsAsFromSeedOne) {
    const double first = RandomUniform(), second = RandomUniform();
    EXPECT_NEAR(first, 0.2853809, 1e-7);
    EXPECT_NEAR(second, 0.2533582, 1e-7);
    EXPECT_EQ(RandomUniform(-1), first);
    EXPECT_NE(RandomUniform(-2), first);
}

}  // namespace
