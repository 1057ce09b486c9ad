#include "game/ship/jamming.h"

#include "game/core/teams.h"
#include "game/ship/ship.h"

#include <gtest/gtest.h>

TEST(Jamming, AShipHearsTheOthersTeams) {
    Ship ship, other;
    ship.team = 1;
    other.team = 2;
    Resource jammer, ears;
    jammer.ship = &ship;
    jammer.receivedPower = 0.25f;
    ears.ship = &other;
    teamAddShipJamming(&jammer);
    teamAddShipJamming(nullptr);
    EXPECT_FLOAT_EQ(teamGetHostileJamming(&ship), 0);
    EXPECT_FLOAT_EQ(teamGetHostileJamming(&other), 0.25f);
    teamApplyHostileJamming(&ears);
    teamApplyHostileJamming(&jammer);
    EXPECT_FLOAT_EQ(ears.interference, 0.25f);
    EXPECT_FLOAT_EQ(jammer.interference, 0);
}
