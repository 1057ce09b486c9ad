#include "game/station/repairorders.h"

#include "game/ship/systems/damagecontrol.h"
#include "game/ship/systems/repair.h"
#include "tests/support/testship.h"

namespace {

class RepairOrders : public ShipTest {
protected:
    Ship* ship = addCruiser("Ember");
};

TEST_F(RepairOrders, TheUnlockedSectionsMakeUpTheDifference) {
    const struct {
        std::array<float, 4> before;
        size_t unlocked;  // so many at the front; all behind them are locked
        float first;
        std::array<float, 4> after;
    } cases[] = {
        {{.25f, .25f, .25f, .25f}, 4, .1f, {.1f, .3f, .3f, .3f}},
        {{.1f, .4f, .03f, .47f}, 4, .25f, {.25f, .34f, 0, .41f}},
        {{.1f, .2f, .3f, .4f}, 2, .25f, {.25f, .05f, .3f, .4f}},
        {{.25f, .25f, .25f, .25f}, 1, .1f, {.1f, .25f, .25f, .25f}},
        {{1, 1, 1, 1}, 4, .1f, {.1f, .3f, .3f, .3f}},  // as a macro may leave them
    };
    const std::vector<Resource*> sections = damageRepairSections(ship);
    for (const auto& [before, unlocked, first, after] : cases) {
        for (size_t i = 0; i < sections.size(); ++i) {
            sections[i]->repairPriority = i < before.size() ? before[i] : 0;
            sections[i]->flags.set(ResourceFlag::repairLock, i >= unlocked);
        }
        damageSetRepairShare(sections[0], first);
        for (size_t i = 0; i < after.size(); ++i)
            EXPECT_NEAR(sections[i]->repairPriority, after[i], 1e-6) << before[1] << ' ' << i;
    }
}

TEST_F(RepairOrders, TheEstimateFollowsTheShareOfTheWork) {
    for (Resource* system : {ship->hull, ship->warp}) {
        system->efficiency = 0.5f;
        system->damageModifier = 1.f / 128;
    }
    ship->hull->repairPriority = 0.125f;
    ship->warp->repairPriority = 0.375f;
    ship->damageControl->output = 4;
    EXPECT_EQ(damageRepairTimeText(ship->warp, 1), "21 secs");
    EXPECT_EQ(damageRepairTimeText(ship->warp, 4), "5 secs");
    EXPECT_EQ(damageRepairTimeText(ship->hull, 1), "7 mins");  // a third of that work, and harder
    ship->repairSpeedFactor = 0.1f;
    EXPECT_EQ(damageRepairTimeText(ship->warp, 1), "3 mins");
    ship->hull->damageModifier = 0;
    EXPECT_EQ(damageRepairTimeText(ship->hull, 1), "---");
    ship->warp->maxEfficiency = 0.5f;
    EXPECT_EQ(damageRepairTimeText(ship->warp, 1), "MAX");
}

TEST_F(RepairOrders, WhatIsEstimatedIsWhatItTakes) {
    Resource* const bank = ship->weaponSystems[0]->children.front().get();
    for (Resource* system : damageRepairSections(ship)) system->repairPriority = 0;
    for (Resource* system : {ship->hull, ship->warp, bank}) {
        system->efficiency = 0.5f;
        system->damageModifier = 1.f / 128;
        system->repairPriority = 0.25f;
    }
    const double rate = ship->damageControl->output = 4;
    for (Resource* system : {ship->hull, ship->warp, bank}) {
        const std::string told = damageRepairTimeText(system, 1);
        const double shares = resourceSumRepairPriority(ship->resources);
        const float before = system->efficiency;
        resourceRepairList(ship->resources, rate, 1, 1 / shares);
        EXPECT_EQ(told, damageFormatRepairTime((1 - before) / (system->efficiency - before)))
            << system->name;
        system->efficiency = before;
    }
}

TEST(RepairTime, IsToldInTheLargestUnitThatGivesTwo) {
    const std::pair<double, const char*> cases[] = {
        {0, "---"},          {0.5, "< 1 sec"},   {1.9, "1 sec"},
        {119.9, "119 secs"}, {7199, "119 mins"}, {7200, "2 hours"},
        {172800, "2 days"},  {1e30, "---"},      {NAN, "---"}};
    for (const auto& [seconds, text] : cases) EXPECT_EQ(damageFormatRepairTime(seconds), text);
}

}  // namespace
