#include "game/core/teams.h"

#include <gtest/gtest.h>

TEST(Teams, StrangersAreNeutral) {
    teamSetRelationship(3, 16, teamEnemy);
    EXPECT_EQ(teamGetRelationship(3, 16), teamEnemy);
    EXPECT_EQ(teamGetRelationship(16, 3), teamFriend);
    for (const int stranger : {17, -1, 1000000}) {
        teamSetRelationship(stranger, 3, teamEnemy);
        teamSetRelationship(3, stranger, teamEnemy);
        EXPECT_EQ(teamGetRelationship(3, stranger), teamNeutral);
        EXPECT_EQ(teamGetRelationship(stranger, 3), teamNeutral);
    }
}

TEST(Teams, JammingReachesTheOthers) {
    teamAddJamming(2, 1.5f);
    teamAddEnvironmentJamming(0.5f);
    teamAddJamming(17, 100);
    EXPECT_FLOAT_EQ(teamGetJammingOfOthers(2), 0.5f);
    EXPECT_FLOAT_EQ(teamGetJammingOfOthers(3), 2);
    EXPECT_FLOAT_EQ(teamGetJamming(2), 1.5f);
    teamClearJamming();
    EXPECT_FLOAT_EQ(teamGetJammingOfOthers(3), 0);
}
