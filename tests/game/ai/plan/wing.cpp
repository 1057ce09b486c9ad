#include "game/ai/agent/squadron.h"
#include "game/ai/combat/fighters.h"
#include "game/ai/motion/queries.h"
#include "game/ai/order/combatorders.h"
#include "game/ai/order/contract.h"
#include "game/ai/order/creworders.h"
#include "game/ai/order/motionorders.h"
#include "game/ai/plan/travelplans.h"
#include "game/ai/warp/warpstate.h"
#include "game/core/options.h"
#include "game/resource/crew.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/lifecycle.h"
#include "game/ship/systems/activation.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/wingmen.h"
#include "tests/game/ai/plan/story.h"

#include <algorithm>

namespace {

const Story::Actor watcher{"Crysand Freighter", "Player", 1, {0, 30000, -30000}};

std::string planOf(const char* name) { return GetShipCurrentPlanName(named(name)); }
bool isHit(const Ship* ship) { return shipIsGoneOrHulked(ship) || ship->lastAttacker; }
void flyStraight(const char* name, double speed) {
    giveOrder(agentOf(name), FlyInDirectionPlan({0, 0, 1}, speed));
}

TEST(Wingmen, OrdersThatMakeNoSenseChangeNothing) {
    Story story({watcher,
                 {"Dask Cruiser", "Wing", 1, {0, 0, 0}},
                 {"Crysand Freighter", "Other", 2, {0, -200000, 0}}});
    story.then([] {
        Ship *leader = named("Player"), *wing = named("Wing");
        shipOrderWingmanCeasefire(wing);
        EXPECT_FALSE(orderWingmanBreakAndAttack(agentOf("Wing")));
        EXPECT_EQ(planOf("Wing"), "");

        orderAddWingman(agentOf("Player"), wing);
        shipClearTarget(leader);
        shipOrderWingmanAttackLeaderTarget(wing);
        shipSetTargetObject(leader, wing);
        shipOrderWingmanDefendLeaderTarget(wing);
        shipSetTargetObject(leader, named("Other"));
        shipSetPeople(wing, 0, ShipPeople::marines, PeopleKind::healthy);
        shipOrderWingmanCaptureLeaderTarget(wing);
        EXPECT_EQ(planOf("Wing"), "FollowAsWingmanPlan");

        shipOrderWingmanAttackLeaderTarget(wing);
        EXPECT_EQ(planOf("Wing"), "FightPlan");
        shipOrderWingmanCeasefire(wing);
        EXPECT_FALSE(wing->ai->mode.has(AgentMode::attackOrder));
    });
    story.run();
}

TEST(Wingmen, HoldTheirFireShootFromTheFormationBreakOffAndOutliveTheLeader) {
    Story story({watcher,
                 {"Crysand Freighter", "Leader", 1, {0, 0, 0}},
                 {"Allumbrine Cruiser", "Wing", 1, {4000, 0, -3000}},
                 {"Crysand Freighter", "Enemy", 2, {3000, 0, 6000}}});
    story.then([] {
        orderAddWingman(agentOf("Leader"), named("Wing"));
        shipOrderWingmanCeasefire(named("Wing"));
    });
    story.until("its place", 30, [] {
        const DVector place(named("Wing")->attachNode->offset);
        return vec3dLength(shipPosition(named("Wing")) - place) < 50;
    });
    story.then([] {
        EXPECT_FALSE(isHit(named("Enemy")));
        shipOrderWingmanRemainInFormation(named("Wing"));
    });
    story.until("a hit", 15, [] { return isHit(named("Enemy")); });
    story.then([] { shipOrderWingmanBreakAndAttack(named("Wing")); });
    story.until("the fight", 1, [] { return planOf("Wing") == "FightPlan"; });
    story.then([] { shipOrderWingmanCeasefire(named("Wing")); });
    story.then([] { shipDelete(named("Leader")); });
    story.until("loitering", 1, [] { return leafOf(named("Wing")) == "WingmanLoiterAroundPlan"; });
    story.run();
}

// Or their leader would warp away without them.
TEST(Wingmen, ComeBackWhenTheirTaskIsDoneAndTakeOnTheNextEnemyAlsoWithoutALeader) {
    constexpr const char* wingmen[] = {"Wing", "Guard"};
    const auto each = [=](const auto& holds) { return std::ranges::all_of(wingmen, holds); };
    const auto fight = [=] { return each([](auto name) { return planOf(name) == "FightPlan"; }); };
    Story story({watcher,
                 {"Crysand Freighter", "Leader", 1, {0, 0, 0}},
                 {"Allumbrine Cruiser", "Wing", 1, {0, 0, 12000}},
                 {"Allumbrine Cruiser", "Guard", 1, {4000, 0, 12000}},
                 {"Crysand Freighter", "Enemy", 2, {3000, 0, 18000}},
                 {"Crysand Freighter", "Next", 2, {0, 0, 400000}}});
    story.then([=] {
        for (const char* name : wingmen) orderAddWingman(agentOf("Leader"), named(name));
        shipSetTargetObject(named("Leader"), named("Enemy"));
        shipOrderWingmanAttackLeaderTarget(named("Wing"));
        shipOrderWingmanDefendLeaderTarget(named("Guard"));
    });
    story.until("a hit", 40, [] { return isHit(named("Enemy")); });
    story.then([] { shipDelete(named("Enemy")); });
    story.until("the return", 40, [=] {
        return each([](auto name) { return shipDistance(named(name), named("Leader")) < 4500; });
    });
    story.then([] { shipPlaceAt(named("Next"), 0, 0, 20000); });
    story.until("the next fight", 5, fight);
    story.then([=] {
        for (const char* name : wingmen) shipOrderWingmanRemainInFormation(named(name));
    });
    story.wait(1);
    story.then([=] {
        EXPECT_TRUE(each([](auto name) { return planOf(name) == "FollowAsWingmanPlan"; }));
        shipDelete(named("Leader"));
    });
    story.until("a fight of their own", 1, fight);
    story.run();
}

TEST(Escort, AttacksWithinTheFirstDistanceAndReturnsBeyondTheSecond) {
    const auto putEnemyAt = [](float distance) {
        return [distance] { shipPlaceAt(named("Enemy"), distance, 0, 0); };
    };
    Story story({watcher,
                 {"Crysand Freighter", "Ward", 1, {0, 0, 0}},
                 {"Allumbrine Cruiser", "Escort", 1, {6000, 0, -2000}},
                 {"Crysand Freighter", "Enemy", 2, {22000, 0, 0}}});
    story.then([] { orderDefend(agentOf("Escort"), named("Ward")); });
    story.until("its place", 20,
                [] { return shipDistance(named("Escort"), named("Ward")) < 3500; });
    story.then([] { EXPECT_EQ(planOf("Escort"), "DefendTargetEscortPlan"); });
    story.then(putEnemyAt(18000));
    story.until("a hit", 60, [] { return isHit(named("Enemy")); });
    story.then(putEnemyAt(35000));
    story.wait(1);
    story.then([] { EXPECT_EQ(planOf("Escort"), "DefendTargetAttackPlan"); });
    story.then(putEnemyAt(42000));
    story.until("the return", 1, [] { return planOf("Escort") == "DefendTargetEscortPlan"; });
    story.then([] { shipDelete(named("Ward")); });
    story.wait(1);
    story.run();
}

TEST(Escort, ShootsInPassingOnItsWayToADistantWard) {
    Story story({watcher,
                 {"Crysand Freighter", "Ward", 1, {0, 0, 80000}},
                 {"Allumbrine Cruiser", "Escort", 1, {0, 0, 0}},
                 {"Crysand Freighter", "Enemy", 2, {3000, 0, 9000}}});
    story.then([] { orderDefend(agentOf("Escort"), named("Ward")); });
    story.until("a hit", 30, [] { return isHit(named("Enemy")); });
    story.then([] { EXPECT_EQ(planOf("Escort"), "DefendTargetEscortPlan"); });
    story.run();
}

Ship* fighter(size_t index) { return named("Carrier")->fighters[index].get(); }
int fightersOut() {
    return !fighter(0)->flags.has(ShipState::hidden) + !fighter(1)->flags.has(ShipState::hidden);
}

TEST(Fighters, LeaveAMovingCarrierFightAndComeHomeUnscratched) {
    Story story({watcher,
                 {"Varkesh Cruiser", "Carrier", 1, {0, 0, -14000}},
                 {"Crysand Freighter", "Enemy", 2, {7000, 0, 0}}});
    story.then([] { flyStraight("Carrier", 700); });
    story.wait(3);
    story.then([] {
        launchFighter(named("Carrier"), 2, fighterAttack, nullptr);
        launchFighter(named("Carrier"), 0, 5, nullptr);
        EXPECT_EQ(leafOf(fighter(0)), "");
        shipSetTargetObject(named("Carrier"), named("Enemy"));
        for (const int index : {0, 1})
            launchFighter(named("Carrier"), index, fighterAttack, named("Carrier"));
    });
    story.until("the launch", 1, [] { return fightersOut() == 2; });
    story.then([] {
        EXPECT_LT(shipDistance(fighter(0), named("Carrier")), 600);
        EXPECT_EQ(shipGetLeader(fighter(1)), named("Carrier"));
    });
    story.until("the fight", 3, [] { return GetShipCurrentPlanName(fighter(0)) == "FightPlan"; });
    story.until("a hit", 30, [] { return isHit(named("Enemy")); });
    story.then([] {
        for (const int index : {0, 1}) retrieveFighter(named("Carrier"), index);
    });
    story.until("their return", 60, [] { return fightersOut() == 0; });
    story.then([] {
        EXPECT_TRUE(named("Carrier")->wingmen.empty());
        EXPECT_FALSE(fighter(0)->aiFlags.has(AiFlag::AI_ON));
        for (const Ship* ship : {named("Carrier"), fighter(0), fighter(1)})
            EXPECT_EQ(ship->hull->efficiency, 1) << ship->name;
    });
    story.run();
}

TEST(Fighters, EachLaunchOrderEndsInItsPlan) {
    constexpr std::pair<FighterOrder, const char*> orders[] = {
        {fighterCapture, "CaptureShipPlan"},
        {fighterDefend, "DefendTargetEscortPlan"},
        {fighterBreakAndAttack, "WingmanWaitInFormationForEnemyToAttackPlan"},
        {fighterFormUp, "CeasefireWingmanPlan"}};
    Story story({watcher, {"Varkesh Cruiser", "Carrier", 1, {0, 0, 0}}});
    for (const auto& [order, plan] : orders) {
        story.then([=] { launchFighter(named("Carrier"), 1, order, named("Player")); });
        story.until(plan, 4, [=] { return GetShipCurrentPlanName(fighter(1)) == plan; });
        story.then([] { retrieveFighter(named("Carrier"), 1); });
        story.until("its return", 40, [] { return fightersOut() == 0; });
    }
    story.run();
}

TEST(Fighters, AreFetchedInBeforeTheirCarrierWarpsAfterItsTarget) {
    Story story({watcher,
                 {"Varkesh Cruiser", "Carrier", 1, {0, 0, -20000}},
                 {"Crysand Freighter", "Enemy", 2, {0, 0, 0}}});
    story.then([] {
        agentOf("Carrier")->lastWarpTime = -100;
        launchFighter(named("Carrier"), 0, fighterFormUp, nullptr);
        orderAttack(agentOf("Carrier"), named("Enemy"));
    });
    story.wait(3);
    story.then([] { shipPlaceAt(named("Enemy"), -130000, 0, -20000); });
    story.until("the recall", 2, [] { return leafOf(named("Carrier")) == "RetrieveFightersPlan"; });
    story.until("the warp", 40, [] { return ShipIsWarping(named("Carrier")); });
    story.then([] { EXPECT_EQ(fightersOut(), 0); });
    story.run();
}

TEST(Fighters, FindTheirBaysFromAllSidesWithoutAScratch) {
    Story story({watcher, {"Varkesh Cruiser", "Carrier", 1, {0, 0, -30000}}});
    for (const double speed : {0, 600})
        for (const DVector side : {DVector(0, 3000, 0), {3000, 0, 0}, {0, 300, 3000}}) {
            story.then([=] {
                flyStraight("Carrier", speed);
                for (const int index : {0, 1})
                    launchFighter(named("Carrier"), index, fighterFormUp, nullptr);
            });
            story.wait(2);
            story.then([=] {
                for (const int index : {0, 1}) {
                    const DVector offset = side + DVector(900, 0, -900) * index;
                    shipPlaceAt(fighter(size_t(index)),
                                vec3dToFloats(shipPosition(named("Carrier")) + offset));
                    retrieveFighter(named("Carrier"), index);
                }
            });
            story.until("their return", 25, [] { return fightersOut() == 0; });
        }
    story.then([] {
        for (const size_t index : {0u, 1u}) EXPECT_EQ(fighter(index)->hull->efficiency, 1);
    });
    story.run();
}

TEST(Helmsman, PursuesTheTargetOfTheMomentAndRestsWithoutOne) {
    Story story({{"Allumbrine Cruiser", "Player", 1, {0, 0, -18000}},
                 {"Crysand Freighter", "First", 2, {4000, 0, 0}},
                 {"Crysand Freighter", "Second", 2, {4000, 0, -40000}}});
    const auto range = [](const char* to) { return shipDistance(named("Player"), named(to)); };
    story.then([] {
        optionValues().targetAutoSelect = false;
        shipDismissTarget(named("Player"));
        EXPECT_TRUE(shipOrderHelmsmanFollowTarget(named("Player")));
        shipOrderGunnerCeaseFire(named("Player"));
    });
    story.wait(3);
    story.then([] {
        EXPECT_LT(vec3dLength(shipWorldVelocity(named("Player"))), 10);
        shipSetTargetObject(named("Player"), named("First"));
    });
    story.until("the first target", 40, [=] { return range("First") < 5000; });
    story.then([] {
        shipRetire(named("First"));
        shipSetTargetObject(named("Player"), named("Second"));
    });
    story.until("the second target", 60, [=] { return range("Second") < 5000; });
    story.then([] { shipDismissTarget(named("Player")); });
    story.wait(12);
    story.then([=] {
        EXPECT_EQ(planOf("Player"), "HelmsmanFollowTargetPlan");
        EXPECT_LT(vec3dLength(shipWorldVelocity(named("Player"))), 10);
        EXPECT_LT(range("Second"), 15000);
    });
    story.run();
}

TEST(Helmsman, RestsWhileHisTargetIsElsewhereOrOutOfSight) {
    Story story({{"Allumbrine Cruiser", "Player", 1, {0, 0, -18000}},
                 {"Crysand Freighter", "Goal", 2, {0, 0, 0}}});
    const auto speed = [] { return vec3dLength(shipWorldVelocity(named("Player"))); };
    const auto rests = [=] { return speed() < 10; };
    const auto pursues = [=] { return speed() > 500; };
    story.then([] {
        flyStraight("Goal", 500);
        shipSetTargetObject(named("Player"), named("Goal"));
        EXPECT_TRUE(shipOrderHelmsmanFollowTarget(named("Player")));
    });
    story.until("the pursuit", 10, pursues);
    story.then([] { shipSetLocation(named("Goal"), *spaceGetPositionByName("Kelmarr")); });
    story.until("the rest", 20, rests);
    story.then([] { shipSetLocation(named("Goal"), named("Player")->location); });
    story.until("its return", 10, pursues);
    story.then([] { resourceDeactivate(named("Player")->scanners); });
    story.until("the rest of a blind ship", 60, rests);
    story.then([] { resourceActivate(named("Player")->scanners); });
    story.until("the sight", 10, pursues);
    story.run();
}

TEST(Helmsman, TurnsOnWhoeverStaysOnHisTail) {
    Story story({{"Varkesh Cruiser", "Player", 1, {0, 0, 0}},
                 {"Dask Cruiser", "Enemy", 2, {500, 0, -3500}}});
    story.then([] {
        orderStickTo(agentOf("Enemy"), named("Player"));
        shipSetTargetObject(named("Player"), named("Enemy"));
        EXPECT_TRUE(shipOrderHelmsmanFollowTarget(named("Player")));
        shipOrderGunnerCeaseFire(named("Player"));
    });
    story.wait(5);
    story.until("his nose on it for 2 s", 45, [frames = 0]() mutable {
        const DVector toEnemy = shipVectorTo(named("Player"), named("Enemy"));
        frames = vec3Dot(shipAxisZ(named("Player")), toEnemy) > 0.9 ? frames + 1 : 0;
        return frames == 40;
    });
    story.run();
}

TEST(Helmsman, FollowsOrbitsAndFleesWhileTheGunnerKeepsHisOrders) {
    const auto range = [] { return shipDistance(named("Player"), named("Enemy")); };
    Story story({{"Allumbrine Cruiser", "Player", 1, {0, 0, -18000}},
                 {"Crysand Freighter", "Enemy", 2, {4000, 0, 0}}});
    story.then([] {
        flyStraight("Enemy", 300);
        shipSetTargetObject(named("Player"), named("Enemy"));
        EXPECT_TRUE(shipOrderHelmsmanFollowTarget(named("Player")));
        shipOrderGunnerCeaseFire(named("Player"));
        EXPECT_EQ(planOf("Player"), "HelmsmanFollowTargetPlan");
    });
    story.until("the place astern", 40, [=] { return range() < 5000; });
    story.then([] {
        EXPECT_FALSE(isHit(named("Enemy")));
        shipOrderGunnerFireOnTargetOnly(named("Player"));
    });
    story.until("a hit", 10, [] { return isHit(named("Enemy")); });
    story.then([] {
        shipOrderHelmsmanOrbitTarget(named("Player"));
        shipOrderGunnerCeaseFire(named("Player"));
        EXPECT_EQ(planOf("Player"), "HelmsmanOrbitEnemyPlan");
    });
    story.wait(25);
    story.then([=] {
        EXPECT_LT(range(), 10000);
        EXPECT_GT(shipVelocityInShipFrame(named("Player")).z, 400);
        shipOrderHelmsmanEvasiveManeuvers(named("Player"));
    });
    story.until("the escape", 40, [=] { return range() > 14000; });

    DVector velocity;
    story.then([&] {
        velocity = shipWorldVelocity(named("Player"));
        shipOrderHelmsmanMaintainCourse(named("Player"));
    });
    story.wait(5);
    story.then([&] { EXPECT_LT(vec3dLength(shipWorldVelocity(named("Player")) - velocity), 60); });
    story.run();
}

TEST(Squadron, StopsOnceAndPassesTheLeadOn) {
    Story story({watcher,
                 {"Crysand Freighter", "A", 1, {0, 0, 0}},
                 {"Crysand Freighter", "B", 1, {5000, 0, 0}}});
    story.then([] {
        Ship* const members[] = {named("B"), nullptr, named("A")};
        createSquadron(named("A"), members);
        RSquadronAI* squadron = FindSquadronOfShip(named("B"));
        EXPECT_EQ(squadron->members().size(), 2u);
        EXPECT_FALSE(squadron->Command("attack"));
        EXPECT_TRUE(squadron->Command("StopSquadron"));
    });
    story.until("the stop", 1, [] { return planOf("A") == "Stop" && planOf("B") == "Stop"; });
    story.then([] { flyStraight("B", 100); });
    story.wait(0.2);
    story.then([] {
        EXPECT_EQ(planOf("B"), "FlyInDirectionPlan");
        shipDelete(named("A"));
    });
    story.until("the new leader", 1,
                [] { return FindSquadronOfShip(named("B"))->leader() == named("B"); });
    story.run();
}

}  // namespace
