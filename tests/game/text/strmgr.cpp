#include "game/text/strmgr.h"

#include <gtest/gtest.h>
#include <string>

TEST(StringHeap, SharesTextsAndKeepsTheirPlace) {
    const int first = strmgrAddString("first"), second = strmgrAddString("");
    const char* const text = strmgrGetString(first);
    EXPECT_EQ(strmgrAddString("first"), first);
    for (int i = 0; i < 1000; ++i) strmgrAddString(std::to_string(i));
    EXPECT_EQ(strmgrGetString(first), text);
    strmgrRelease(first);
    EXPECT_STREQ(strmgrGetString(first), "first");
    strmgrRelease(first);
    EXPECT_EQ(strmgrGetString(first), nullptr);
    strmgrRelease(first);  // once too often
    EXPECT_EQ(strmgrAddString("other"), first);
    EXPECT_STREQ(strmgrGetString(second), "");
    for (const int index : {-1, 100000}) {
        EXPECT_EQ(strmgrGetString(index), nullptr);
        strmgrRelease(index);
    }
}
