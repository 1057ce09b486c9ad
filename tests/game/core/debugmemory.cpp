#include "game/core/debugmemory.h"

#include "tests/support/datafolder.h"

#include <cstring>
#include <gtest/gtest.h>

TEST(DebugMemory, BlocksComeFromTheSmallestPoolThatFits) {
    struct Case {
        size_t size, capacity;
    };
    for (const Case& one : {Case{1, 12}, {12, 12}, {13, 28}, {2044, 2044}, {2045, 0}}) {
        void* const block = debugPoolAlloc(one.size);
        std::memset(block, 1, one.size);
        EXPECT_EQ(debugPoolCapacity(block), one.capacity) << one.size;
        debugPoolFree(block);
    }
    char* text = debugPoolStrdup("twenty-seven characters ...");
    EXPECT_EQ(debugPoolRealloc(text, 28), text);
    text = static_cast<char*>(debugPoolRealloc(text, 60));
    EXPECT_STREQ(text, "twenty-seven characters ...");
    text = static_cast<char*>(debugPoolRealloc(text, 5000));
    text = static_cast<char*>(debugPoolRealloc(text, 30));
    EXPECT_STREQ(text, "twenty-seven characters ...");
    EXPECT_EQ(debugPoolRealloc(text, 0), nullptr);
    EXPECT_EQ(debugPoolCalloc(SIZE_MAX, 2), nullptr);
}

TEST(DebugMemory, ReportNamesWhoKeptABlock) {
    DataFolder folder;
    folder.put("zr.map",
               " Address Publics by Value Rva+Base Lib:Object\n"
               " 0001:00000000 _first 00001000 f first.obj\n"
               " 0001:00001000 _second 00002000 f second.OBJ\n");
    void* const freed = debugMalloc(10, 0x1010);
    void* block = debugCalloc(2, 50, 0x2010);
    block = debugRealloc(block, 300, 0x2014);
    debugFree(freed, 0x1020);
    debugFree(nullptr, 0x1020);
    debugFree(freed, 0x1020);  // its tag is gone
    ASSERT_TRUE(debugCallerStats(0x1010));
    EXPECT_EQ(debugCallerStats(0x1010)->activeBlocks, 0u);
    EXPECT_EQ(debugCallerStats(0x1010)->maxActiveMemory, 10u);

    debugMemReport();
    EXPECT_EQ(folder.written("memleak.txt"), "[_second] size 300.\n");
    const std::string profile = folder.written("memprof.txt");
    EXPECT_NE(profile.find("\"_second\",\"300\",\"300\",\"1\",\"1\",\"300\",\"1\"\n"),
              profile.npos);
    EXPECT_NE(profile.find("\"_first\",\"10\",\"10\",\"1\",\"1\",\"10\",\"0\"\n"), profile.npos);
    debugFree(block, 0);
}

TEST(DebugMemory, WithoutBlocksNothingIsWritten) {
    DataFolder folder;
    folder.put("zr.map", "");
    debugFree(debugMalloc(1, 1), 1);
    debugMemReport();
    EXPECT_EQ(folder.written("memprof.txt"), "");
}
