#include "game/ship/systems/curves.h"

#include "game/ai/core/difficulty.h"
#include "game/resource/people.h"
#include "tests/support/testship.h"

#include <cmath>

namespace {

class Curves : public ShipTest {
protected:
    void setOutput(const ResourceFunctionParams& curve) {
        system->outputParams = curve;
        resourcePrepareTree(system);
    }

    Ship* ship = addShip("Ember");
    Resource* system = addSystem(ship, "Impulse");
};

TEST_F(Curves, RunFromPlowToPhighAndBack) {
    auto curve = testCurve(10, 0, 20, 1);
    curve.ooff = -2;
    setOutput(curve);
    for (auto [power, output] : {std::pair{5.0, -2.0}, {10, 0}, {15, 0.5}, {25, 1}})
        EXPECT_DOUBLE_EQ(resourceOutputForPower(system, power), output) << power;
    for (auto [output, power] : {std::pair{-1.0, 0.0}, {0, 10}, {0.5, 15}, {2, 20}})
        EXPECT_DOUBLE_EQ(resourcePowerForOutput(system, output), power) << output;

    setOutput(testCurve(10, 4, 20, 2));
    for (auto [output, power] : {std::pair{5.0, 10.0}, {3.5, 12.5}, {1, 20}})
        EXPECT_DOUBLE_EQ(resourcePowerForOutput(system, output), power) << "falling " << output;
}

TEST_F(Curves, ALogarithmicOneThatBeginsAtZeroIsALine) {
    auto curve = testCurve(1, 0, 100, 2);
    curve.log = true;
    setOutput(curve);
    EXPECT_NEAR(resourceOutputForPower(system, 10), 1, 1e-9);
    EXPECT_NEAR(resourcePowerForOutput(system, 1), 10, 1e-9);
    curve.plow = 0;
    setOutput(curve);
    EXPECT_NEAR(resourceOutputForPower(system, 25), 0.5, 1e-9);
    EXPECT_NEAR(resourcePowerForOutput(system, 0.5), 25, 1e-9);
}

TEST_F(Curves, DamageOfficersAndCrewScaleTheValue) {
    auto curve = testCurve(10, 0, 20, 1);
    curve.mdhigh = 0.5f, curve.lgndry = 2, curve.crew = 0.5f;
    setOutput(curve);
    system->efficiency = 0.5f;
    EXPECT_DOUBLE_EQ(resourceOutputForPower(system, 15), 0.375);
    system->legendaryMask = static_cast<uint32_t>(Officer::helm);
    EXPECT_DOUBLE_EQ(resourceOutputForPower(system, 15), 0.375);
    ship->Legendary = Officer::helm;
    EXPECT_DOUBLE_EQ(resourceOutputForPower(system, 15), 0.75);
    ship->crew = PeopleCreate();
    ship->crew->count[0] = 50, ship->crewComplement = 100;
    EXPECT_DOUBLE_EQ(resourceOutputForPower(system, 15), 0.5625);
    EXPECT_DOUBLE_EQ(resourcePowerForOutput(system, 0.5625), 15);
    EXPECT_DOUBLE_EQ(resourceGetMaxOutput(system), 2 * 1.25);

    resourceAddInterference(system, 7);
    EXPECT_EQ(resourceOutputForPower(system, 20), 0);
    EXPECT_EQ(resourcePowerForOutput(system, 0.1), -1);
}

TEST_F(Curves, DifficultyCheapensOnlyTheMarkedSystemsOfAiShips) {
    system->flags2.set(ResourceFlag2::difficultyScaled);
    ship->aiFlags = AiFlag::AI_FLYS_SHIP;
    SetAIDifficulty(2);
    EXPECT_FLOAT_EQ(resourceGetPowerLow(system), 0.1f);
    EXPECT_NEAR(resourceOutputForPower(system, 10.05), 0.75, 1e-6);
    EXPECT_EQ(resourceGetPowerLow(addSystem(ship, "Warp")), 10);
    shipStorePlayer(ship);
    EXPECT_EQ(resourceGetPowerLow(system), 10);
}

TEST_F(Curves, ANewShipIsChargedAndLaterChargeWaitsForTheDelay) {
    switchOn(system);
    const Resource* off = addSystem(ship, "Warp");
    runSystems();
    EXPECT_EQ(system->charge, 100);
    EXPECT_EQ(off->charge, 0);

    resourceSetCharge(system, 0);
    system->rechargeDelay = 30;
    runSystems(28, 4);
    EXPECT_EQ(system->charge, 0);
    runSystems(4, 4);
    EXPECT_NEAR(system->charge, 20, 0.01);
    EXPECT_NEAR(resourceGetTimeToCharge(system), 8, 0.01);
    system->flags.set(ResourceFlag::noRecharge);
    runSystems(4, 4);
    EXPECT_NEAR(system->charge, 20, 0.01);
}

}  // namespace
