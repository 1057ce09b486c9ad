#include "game/core/peers.h"
#include "game/ship/handles.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/weapon/effects/warpflash.h"
#include "tests/support/testship.h"

class Warp : public ShipTest {};

TEST_F(Warp, FactorsAndSpeeds) {
    for (const auto& [factor, days] : {std::pair(1.0, 184.315),
                                       {2.5, 3.11},
                                       {8.5, 0.865},
                                       {9.05, 0.75},
                                       {9.95, 0.21},
                                       {12, 0.01}})
        EXPECT_NEAR(1 / warpFactorToSpeed(factor) / 86400, days, 1e-9) << factor;
    EXPECT_NEAR(warpFactorForDistance(warpFactorToSpeed(6.3) * 100, 100), 6.3, 0.02);
    EXPECT_NEAR(warpFactorForDistance(1e9, 1), 9.98, 0.001);
}

TEST_F(Warp, ADestinationIsMaskedButItsPositionIsNot) {
    Ship* ship = addShip("Ember");
    const Location place{{1, 0, 0}, {2, 5, 0}, {31, 33, 0}};
    shipSetWarpDestination(ship, &place, 2);
    EXPECT_EQ(ship->destination->location, (Location{{}, {2, 1, 0}, {31, 1, 0}}));
    EXPECT_EQ(locationSplit(ship->warpDestination), place);
}

TEST_F(Warp, APursuitMeetsItsPreyInARealSystem) {
    struct Listener : Peers {
        void netSendWarpDestination(Ship*, const Location& location) override { told = location; }
        Location told;
    } listener;
    peersInstall(&listener);
    Ship* prey = addCruiser("Prey");
    prey->flags.set(ShipState::warping);
    prey->location.system = {7, 7, 7};
    shipSetWarpSpeed(prey, 9.99f);  // 2.5 units in three hours
    for (const auto& [x, meeting] : {std::pair(10.0f, Location{{}, {}, {12, 0, 0}}),
                                     {40, {{}, {}, {31, 0, 0}}},
                                     {80, {{}, {1, 0, 0}, {}}},
                                     {119, prey->location}}) {
        prey->galaxyPosition = {x, 0, 0};
        prey->warpDestination = {120, 0, 0};
        warpFromNetwork(nullptr, prey);
        EXPECT_EQ(listener.told, meeting) << x;
    }
    peersInstall(nullptr);
}

TEST_F(Warp, OnlyAnIntOtherThanZeroAllowsIt) {
    Script script(R"(proc yes(ship) { return 1 } proc no(ship) { return 0 }
                     proc half(ship) { return 0.5 })");
    Ship* ship = addShip("Ember");
    EXPECT_TRUE(warpCheckHelmScript(ship));
    for (const std::string_view name : {"yes", "no", "half"}) {
        warpSetPrewarpHandler(script.proc(name));
        EXPECT_EQ(warpCheckHelmScript(ship), name == "yes") << name;
    }
}
