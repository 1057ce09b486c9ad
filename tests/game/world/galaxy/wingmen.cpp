#include "game/world/galaxy/wingmen.h"

#include "game/ship/lifecycle.h"
#include "tests/support/testship.h"

namespace {

class Wingmen : public ShipTest {
protected:
    static Ship* ship(float radius, int team = 0) {
        Ship* const one = addShip("Ship", {}, team);
        one->radius = radius;
        return one;
    }
};

}  // namespace

TEST_F(Wingmen, ShareTheRingAndFillItsGaps) {
    Ship *leader = ship(100, 3), *a = ship(50), *b = ship(50), *c = ship(50), *d = ship(50);
    for (Ship* one : {a, b, c, a}) shipAttachToLeader(leader, one);
    EXPECT_EQ(a->attachNode->offset, (Vector{600, 0, -650}));
    EXPECT_NEAR(c->attachNode->offset.x, -300, 0.01);
    EXPECT_EQ(c->team, 3);

    shipDetachFromLeader(b, false);
    EXPECT_EQ(shipFindAttachedBySlot(leader, 1), nullptr);
    EXPECT_NEAR(c->attachNode->offset.x, -600, 0.01);
    shipAttachToLeader(c, d);
    EXPECT_EQ(shipGetLeader(d), leader);
    EXPECT_EQ(shipGetAttachSlot(d), 1);
    EXPECT_GT(d->attachNode->offset.y, 0);
}

TEST_F(Wingmen, NeverLeadTheirLeaderAndOutliveHim) {
    Ship *admiral = ship(100, 1), *leader = ship(100), *wingman = ship(50);
    shipAttachToLeader(leader, wingman);
    shipAttachToLeader(admiral, leader);
    shipAttachToLeader(wingman, admiral);
    shipAttachToLeader(admiral, admiral);
    EXPECT_EQ(admiral->attachNode, nullptr);
    EXPECT_EQ(admiral->team, 1);

    shipDelete(leader);
    EXPECT_NE(wingman->attachNode, nullptr);
    EXPECT_EQ(shipGetLeader(wingman), nullptr);
    EXPECT_EQ(shipFindAttachedBySlot(admiral, 0), nullptr);
}
