#include "game/ship/systems/power.h"

#include "game/ship/systems/activation.h"
#include "tests/support/testship.h"

namespace {

class Power : public ShipTest {
protected:
    Resource* asking(float power, int lowPriority = 5, int highPriority = 5) {
        Resource* const system = switchOn(addSystem(ship, "System"));
        resourceSetPowerRequest(system, power);
        resourceSetPowerLowPriority(system, lowPriority);
        resourceSetAbovePowerLowPriority(system, highPriority);
        return system;
    }
    void passWith(float power) {
        ship->generators[0]->ratedOutput = power;
        runSystems();
    }

    Ship* ship = addShip("Ember");
};

TEST_F(Power, ABucketSharesWhatIsLeftAndLaterOnesGetNothing) {
    Resource *big = asking(60), *small = asking(40), *late = asking(10, 6, 6);
    Resource* split = asking(30, 0, 999);
    passWith(60);
    EXPECT_FLOAT_EQ(big->receivedPower, 30);
    EXPECT_FLOAT_EQ(small->receivedPower, 20);
    EXPECT_EQ(late->receivedPower, 0);
    EXPECT_EQ(split->receivedPower, 10);
    EXPECT_TRUE(resourceIsOnline(split));
    EXPECT_FALSE(resourceIsOnline(late));
    passWith(150);
    EXPECT_EQ(split->receivedPower, 30);
    EXPECT_EQ(ship->unallocatedPower, 10);
    EXPECT_TRUE(resourceIsOnline(late));
}

// Each needs 10 to work.
TEST_F(Power, WhoLacksALittleDoesntDarkenAllOthers) {
    Resource *life = asking(10, 0, 0), *chosen = asking(100);
    Resource *one = asking(10, 1, 1), *two = asking(10, 1, 1), *three = asking(10, 1, 1);
    passWith(39);
    EXPECT_TRUE(resourceIsOnline(one) && resourceIsOnline(two));
    EXPECT_FALSE(resourceIsOnline(three));
    EXPECT_EQ(chosen->receivedPower, 0);
    ship->damageControl = three;  // nothing else would bring the power back
    passWith(20);
    EXPECT_TRUE(resourceIsOnline(three));
    EXPECT_FALSE(resourceIsOnline(one) || resourceIsOnline(two));
    shipSetPriorityResource(ship, chosen);
    passWith(60);
    EXPECT_TRUE(resourceIsOnline(life));
    EXPECT_FLOAT_EQ(chosen->receivedPower, 50);
}

TEST_F(Power, ShieldsStandOrFallTogetherAndThenLeaveTheirPowerToTheGuns) {
    ship->shields = addSystem(ship, "Shields");
    for (const char* const side : {"Fore", "Aft"})
        resourceSetPowerRequest(switchOn(addSystem(ship, side, ship->shields)), 20);
    Resource *scanners = asking(10), *guns = asking(15, 6, 6);
    const auto working = [&] {
        const ResourceList& sides = ship->shields->children;
        return std::tuple(resourceIsOnline(sides[0].get()), resourceIsOnline(sides[1].get()),
                          resourceIsOnline(scanners), resourceIsOnline(guns));
    };
    passWith(29);
    EXPECT_EQ(working(), std::tuple(false, false, true, true));
    passWith(30);
    EXPECT_EQ(working(), std::tuple(true, true, true, false));
}

TEST_F(Power, ServesAnyNumberOfSystems) {
    for (int i = 0; i < 200; ++i) asking(20);
    passWith(4000);
    for (const auto& system : ship->resources) ASSERT_EQ(system->receivedPower, 20);
}

TEST_F(Power, ThePrioritySystemWinsWhenAGeneratorIsLost) {
    Resource *first = asking(20, 1, 1), *chosen = asking(20, 7, 9);
    ship->generators[0]->resource = addSystem(ship, "Warp");
    shipSetPriorityResource(ship, chosen);
    ship->warp->efficiency = 0.5f;
    passWith(50);
    EXPECT_EQ(chosen->receivedPower, 20);
    EXPECT_EQ(first->receivedPower, 5);
    EXPECT_EQ(chosen->powerLowPriority, 7);
    EXPECT_EQ(chosen->abovePowerLowPriority, 9);
}

TEST_F(Power, AWantedOutputCostsMoreAfterDamage) {
    Resource* system = asking(0);
    resourceSetPowerRequestLocked(system, 0.6);
    runSystems();
    EXPECT_FLOAT_EQ(system->receivedPower, 12);
    system->efficiency = 0.75f;
    runSystems();
    EXPECT_FLOAT_EQ(system->receivedPower, 16);
    EXPECT_FLOAT_EQ(system->output, 0.6f);
}

std::string calls;

TEST_F(Power, HooksHearHowPowerComesAndGoes) {
    calls.clear();
    Resource* system = asking(20);
    system->flags.set({ResourceFlag::cloakBlocked, ResourceFlag::RedAlert});
    system->onActivationResult = [](Resource*, bool newly, ResourceProblems problems) {
        calls += newly ? "started " : "failed" + std::to_string(problems.word()) + " ";
        return true;
    };
    system->onPowered = [](Resource*, ResourceProblems) { return calls += "powered ", true; };
    system->onRepowered = [](Resource*, ResourceProblems) { return calls += "again ", true; };
    system->onPowerLost = [](Resource*) { calls += "lost "; };
    addSystem(ship, "Cloak");
    passWith(0);
    EXPECT_EQ(ship->alertState, 0);
    passWith(100);
    EXPECT_EQ(ship->alertState, 2);
    passWith(100);
    ship->flags.set(ShipState::cloaking);
    passWith(100);
    EXPECT_FALSE(resourceIsOnline(system));
    ship->flags.clear(ShipState::cloaking);
    passWith(100);
    EXPECT_EQ(calls, "failed1 powered lost again ");
}

}  // namespace
