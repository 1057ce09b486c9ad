#include "math/diagnostics.h"

#include "tests/support/datafolder.h"

#include <gtest/gtest.h>

TEST(MathDiagnostics, DumpsGrowLineByLine) {
    DataFolder folder;
    EXPECT_EQ(AppendPrintf("junk.txt", "%s %d\n", "warp", 1), 7);
    EXPECT_EQ(AppendPrintf("junk.txt", "%s %d\n", "impulse", 12), 11);
    EXPECT_EQ(folder.written("junk.txt"), "warp 1\nimpulse 12\n");
    EXPECT_EQ(AppendPrintf("..\\..\\junk.txt", "out"), 0);
}
