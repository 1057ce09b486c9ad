#include "game/hud/keys/remap.h"

#include "game/hud/keys/bindings.h"
#include "tests/support/windowsystem.h"

#include <gtest/gtest.h>

namespace {

using enum KeyListKind;
constexpr int faster = 26, slower = 27, matchSpeed = 56, nextTarget = 58, chatMode = 51;
constexpr int padPlus = 78, padMinus = 74, placeOfK = 37, placeOfJ = 36, placeOfStop = 52;

struct Remap : testing::Test {
    Remap() {
        keyRegisterFunctions();
        keyInstallDefaults(lists);
    }
    bool move(int row, ChosenKey to) {
        return keyRemapFunction(to, row, keyFunction(row).list, lists);
    }
    std::string keyOf(int row) {
        for (const KeyBindingEntry& entry : keyDumpLists(lists))
            if (entry.row == row) return entry.key;
        return "none";
    }

    WindowSystem system;
    KeyLists lists;
};

TEST_F(Remap, TheListNamesKeysInEitherNumberingAndLeavesTheDigitsOut) {
    EXPECT_EQ(keyDumpLists(lists).front().function, "Accelerate");
    EXPECT_EQ(keyOf(faster), "PAD+");
    EXPECT_EQ(keyOf(40), "ESC");
    EXPECT_EQ(keyOf(16), "none");
    ASSERT_TRUE(move(faster, {'k', placeOfK}));
    EXPECT_EQ(keyOf(faster), "k");
    ASSERT_TRUE(move(faster, {523, padPlus, true}));
    EXPECT_EQ(keyOf(faster), "<S>PAD+");
    EXPECT_EQ(keyFunction(faster).list, shift);
    EXPECT_EQ(lists.direct[placeOfK], -1);
}

TEST_F(Remap, WhatLayOnTheKeyTakesTheOldOne) {
    ASSERT_TRUE(move(matchSpeed, {'/', 53}));
    EXPECT_EQ(keyOf(nextTarget), ".");
    ASSERT_TRUE(move(chatMode, {524, padMinus}));
    EXPECT_EQ(lists.shift[66], slower);
    EXPECT_EQ(keyFunction(slower).list, shift);
    EXPECT_EQ(keyFunction(chatMode).list, direct);

    // Between a held and a typed function, both ways.
    ASSERT_TRUE(move(faster, {'j', placeOfJ}) && move(faster, {'.', placeOfStop}));
    EXPECT_EQ(lists.ascii['j'], nextTarget);
    ASSERT_TRUE(move(nextTarget, {'.', placeOfStop}));
    EXPECT_EQ(lists.direct[placeOfJ], faster);
}

TEST_F(Remap, NoFunctionIsEverLost) {
    const auto bound = [this] {
        std::multiset<int> rows;
        for (const KeyList* list : {&lists.ascii, &lists.direct, &lists.shift})
            rows.insert(list->begin(), list->end());
        return rows;
    };
    lists.ascii[533] = 53;  // the hat has no place among the held keys
    const auto before = bound();
    const ChosenKey keys[] = {{'.', placeOfStop}, {'.', placeOfStop, true}, {-1, 42},
                              {533, -1},          {523, padPlus, true},     {523, padPlus},
                              {9999, 9999}};
    for (const ChosenKey key : keys)
        for (const int row : {53, faster, matchSpeed, chatMode, 59, 35}) {
            move(row, key);
            ASSERT_EQ(bound(), before) << row << " to " << key.code;
        }
}

}  // namespace
