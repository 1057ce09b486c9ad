#include "Wbx/memory.h"

#include "Wbx/debug.h"

#include <cstring>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <string>

namespace {

std::string output;

class Memory : public testing::Test {
protected:
    Memory() {
        output.clear();
        debugSetOutput([](std::string_view text) {
            output += text;
            return 0;
        });
    }
    static std::string stats() {
        output.clear();
        memPrintStats();
        return output;
    }
};

TEST_F(Memory, CountsBlocksWithTheirGuards) {
    EXPECT_EQ(memAlloc(0), nullptr);
    EXPECT_EQ(memRealloc(nullptr, 0), nullptr);
    auto* block = static_cast<char*>(memAlloc(100));
    EXPECT_EQ(block[99], char(0xCC));
    void* other = memRealloc(nullptr, 8);
    block = static_cast<char*>(memRealloc(block, 1000));
    EXPECT_EQ(block[99], char(0xCC));
    EXPECT_EQ(stats(),
              "Current memory allocated:      2 blocks,      1032 bytes total\n"
              "Max memory allocated:          2 blocks,      1032 bytes total\n");
    memFree(block);
    EXPECT_EQ(memRealloc(other, 0), nullptr);
    EXPECT_EQ(stats(),
              "Current memory allocated:      0 blocks,         0 bytes total\n"
              "Max memory allocated:          2 blocks,      1032 bytes total\n");
}

TEST_F(Memory, TellsOfDamageAndLeavesABlockWhoseSizeIsUncertain) {
    auto* block = static_cast<char*>(memAlloc(5));
    block[5] = 0;
    memFree(block);
    EXPECT_EQ(output, "Memory footer stomped.\n");

    output.clear();
    block = static_cast<char*>(memAlloc(5));
    char guard[4];
    std::memcpy(guard, block - 4, 4);
    std::memset(block - 4, 0, 4);
    EXPECT_EQ(memRealloc(block, 10), nullptr);
    memFree(block);
    EXPECT_EQ(output, "Memory header stomped.\nMemory header stomped.\n");
    std::memcpy(block - 4, guard, 4);
    memFree(block);
    EXPECT_THAT(stats(), testing::HasSubstr(" 0 blocks,         0 bytes"));
}

TEST_F(Memory, OtherFunctionsTakeTheirPlace) {
    memSetAllocators({});
    char* copy = memStrdup("text");
    EXPECT_STREQ(copy, "text");
    EXPECT_EQ(memStrdup(nullptr), nullptr);
    std::free(copy);
    EXPECT_EQ(stats(), "");
}

}  // namespace
