// Every test begins with the modules' state as at program start.
#include "base/state.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace {

class FreshState : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        setenv("VARKESH_ADDRESS", "127.0.0.1", 1);  // nothing leaves this machine
        stateReset(StateLife::mission);
        stateReset(StateLife::program);
    }
};

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new FreshState);
    return RUN_ALL_TESTS();
}
