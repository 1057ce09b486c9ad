#include "engine3d/edge.h"

#include <gtest/gtest.h>

TEST(Edge, IsSampledAtTheMiddleOfALine) {
    const EdgePoint start{0, 0, 0, 0, 0, 0x1FE00}, end{8 << 16, 4 << 16, 400 << 16, 0, 0, 0x1FE00};
    EdgePoint out, step;
    edgeStepY(start, end, out, step, 1);
    EXPECT_EQ(out.x, 3 << 16);
    EXPECT_EQ(step.x, 2 << 16);
    EXPECT_EQ(out.depth, 150 << 16);
    EXPECT_EQ(out.intensity, 0x1FE00);
    edgeStepX(start, end, out, step, 1);
    EXPECT_EQ(out.y, 0xC000);
    EXPECT_EQ(step.y, 0x8000);
    // An edge within one line has no step.
    edgeStepY(start, {8 << 16, 0x8000, 0, 0, 0, 0x30000}, out, step, 0);
    EXPECT_EQ(step.x, 0);
    EXPECT_EQ(out.x, 8 << 16);
    EXPECT_EQ(out.intensity, 130416);
}
