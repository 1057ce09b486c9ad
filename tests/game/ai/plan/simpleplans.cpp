// The plans of simple orders, each flown by a ship of the fleet.
#include "game/ai/order/combatorders.h"
#include "game/ai/plan/attackplans.h"
#include "game/ai/plan/followplans.h"
#include "game/ai/plan/passplans.h"
#include "game/ai/plan/travelplans.h"
#include "game/ship/lifecycle.h"
#include "math/geometry.h"
#include "tests/game/ai/plan/story.h"

#include <algorithm>

namespace {

constexpr Story::Actor onlooker{"Varkesh Fighter", "Player", 3, {0, 150000, 0}};

void give(const char* name, Plan plan) {
    agentOf(name)->givePlan(std::move(plan), {AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP});
}
double gap(const char* a, const char* b) { return shipGapDistance(named(a), named(b)); }
double speed(const char* name) { return vec3dLength(shipWorldVelocity(named(name))); }
bool aiIsOff(const char* name) { return !named(name)->aiFlags.has(AiFlag::AI_ON); }
bool isHurt(const char* name) { return !named(name) || named(name)->hull->efficiency < 1; }
void spare(const char* name) { named(name)->flags.set(ShipState::invulnerable); }

Ship* largestPlanet() {
    Ship* planet = nullptr;
    for (Ship& ship : ships())
        if (ship.flags2.has(ShipState2::celestialBody) && ship.radius < 60000 &&
            (!planet || ship.radius > planet->radius))
            planet = &ship;
    return planet;
}
void putByPlanet(const char* name, const DVector& direction, double height) {
    const Ship* planet = largestPlanet();
    shipPlaceWithOrientation(named(name),
                             shipPosition(planet) + direction * (planet->radius + height),
                             shipOrientation(named(name)));
}

TEST(SimplePlans, TravellersArriveAndGiveEnemiesAWideBerth) {
    Story story({onlooker,
                 {"Nolvari Cruiser", "Wary", 1, {0, 0, -20000}},
                 {"Dask Cruiser", "Picket", 2, {500, 0, 0}},
                 {"Varkesh Cruiser", "Visitor", 1, {60000, 0, 0}},
                 {"Varkesh Base", "Base", 1, {60000, 5000, 12000}},
                 {"Probe", "Probe", 1, {60000, 0, -30000}}});
    story.then([] {
        give("Wary", GoToPtAvoidingEnemiesPlan({0, 0, 20000}));
        give("Visitor", FlyToShipThenAIOffPlan(named("Base")));
        give("Probe", ProbeFollowShipPlan(named("Base"), 300));
    });
    story.always([] { ASSERT_GT(gap("Wary", "Picket"), 12000); });
    story.until("the visit", 40, [] { return aiIsOff("Visitor"); });
    story.until("the arrival", 60, [] { return aiIsOff("Wary"); });
    story.then([] {
        EXPECT_LT(vec3dLength(shipPosition(named("Wary")) - DVector(0, 0, 20000)), 20);
        EXPECT_NEAR(gap("Visitor", "Base"), 1000, 250);
        EXPECT_NEAR(gap("Probe", "Base"), 1300, 400);
    });
    story.run();
}

TEST(SimplePlans, CompanionsStayNearAndLoiterWhenTheirShipIsGone) {
    Story story({onlooker,
                 {"Crysand Freighter", "Leader", 1, {0, 0, 0}},
                 {"Varkesh Cruiser", "Follower", 1, {3000, 0, -6000}},
                 {"Nolvari Cruiser", "Buzzer", 1, {-5000, 0, 0}},
                 {"Dask Cruiser", "Loiterer", 1, {0, 8000, 0}},
                 {"Varkesh Cruiser", "Abreast", 1, {0, -3000, 0}}});
    story.then([] {
        give("Leader", FlyInDirectionPlan({0, 0, 1}, 200));
        give("Follower", FollowShipPlan(named("Leader"), 2000, 1000));
        give("Buzzer", BuzzAroundShipThenPointPlan(named("Leader")));
        give("Loiterer", LoiterAroundShipPlan(named("Leader")));
        give("Abreast", FollowShipPlan2(named("Leader"), {0, -2000, 0}));
    });
    story.wait(25);
    DVector last;
    story.then([&] {
        EXPECT_NEAR(gap("Follower", "Leader"), 1500, 600);
        EXPECT_NEAR(gap("Buzzer", "Leader"), 3500, 2000);
        EXPECT_NEAR(gap("Loiterer", "Leader"), 6000, 2000);
        last = shipPosition(named("Leader"));
        shipDelete(named("Leader"));
    });
    story.wait(20);
    story.then([&] {
        for (const char* name : {"Follower", "Buzzer", "Loiterer"}) {
            EXPECT_TRUE(agentOf(name)->mode.has(AgentMode::loitering)) << name;
            EXPECT_GT(speed(name), 300) << name;
            EXPECT_LT(vec3dLength(shipPosition(named(name)) - last), 13000) << name;
        }
        EXPECT_LT(speed("Abreast"), 1);
    });
    story.run();
}

TEST(SimplePlans, APlanetInTheWayIsFlownAroundAtSpeedAndIsGoodToHideBehind) {
    Story story({onlooker,
                 {"Crysand Freighter", "Goal", 1, {0, 0, 0}},
                 {"Nolvari Cruiser", "Follower", 1, {5000, 0, 0}},
                 {"Nolvari Cruiser", "Straight", 1, {10000, 0, 0}},
                 {"Nolvari Cruiser", "Hider", 1, {15000, 0, 0}},
                 {"Dask Cruiser", "Seeker", 2, {20000, 0, 0}}});
    story.then([] {
        putByPlanet("Goal", {0, 0, 1}, 20000);
        putByPlanet("Follower", {0, 0, -1}, 20000);
        putByPlanet("Straight", {0, -1, 0}, 20000);
        putByPlanet("Hider", {0, 1, 0}, 15000);
        putByPlanet("Seeker", {1, 0, 0}, 60000);
        give("Follower", FollowShipPlan(named("Goal"), 2000, 0));
        give("Straight", FlyInDirectionPlan({0, 1, 0}, 1400));
        give("Hider", HideBehindPlanetPlan(named("Seeker")));
    });
    story.always([] {
        for (const char* name : {"Follower", "Straight", "Hider"})
            ASSERT_FALSE(isHurt(name)) << name;
    });
    story.until("the far side", 125, [] { return gap("Follower", "Goal") < 3000; });
    story.then([] {
        const DVector centre = shipPosition(largestPlanet());
        EXPECT_GT(shipPosition(named("Straight")).y, centre.y + 40000);
        EXPECT_LT(DistanceFromPointToSegment(shipPosition(named("Hider")),
                                             shipPosition(named("Seeker")), centre),
                  largestPlanet()->radius / 2);
    });
    story.run();
}

TEST(SimplePlans, WhoHidesFliesPastHisEnemyNotIntoHim) {
    Story story({onlooker,
                 {"Dask Cruiser", "Hider", 1, {0, 0, 0}},
                 {"Dask Cruiser", "Seeker", 2, {0, 0, 9000}}});
    story.then([] { give("Hider", HideBehindPlanetPlan(named("Seeker"))); });
    story.always([] { ASSERT_FALSE(isHurt("Hider")); });
    story.until("the way past", 40, [] { return shipPosition(named("Hider")).z > 12000; });
    story.run();
}

TEST(SimplePlans, AttackersHurtTheirTargets) {
    using Maker = std::function<Plan(Ship*)>;
    const std::pair<const char*, Maker> rows[] = {
        {"dumb", DumbAttackPlan},
        {"stick", StickToTargetShipPlan},
        {"face", [](Ship* ship) { return FaceAndShootPlan(Shoot::starboard, ship); }},
        {"last stand", LastStandPlan},
        {"spin", [](Ship* ship) { return SpinAndShootPlan(ship, 0.4); }},
        {"spin in place", [](Ship*) { return SpinInPlaceAndShootPlan(0.4); }},
    };
    std::vector<Story::Actor> cast{onlooker};
    std::deque<std::string> prey;
    for (double x = -90000; const auto& [name, make] : rows) {
        prey.push_back(std::string("prey of ") + name);
        cast.push_back({"Dask Cruiser", name, 1, {x += 30000, 0, 0}});
        cast.push_back({"Crysand Freighter", prey.back().c_str(), 2, {x + 5000, 1000, -2000}});
    }
    Story story(cast);
    story.then([&] {
        for (size_t i = 0; i < prey.size(); ++i)
            give(rows[i].first, rows[i].second(named(prey[i])));
    });
    for (const std::string& name : prey)
        story.until(name, 25, [&] { return isHurt(name.c_str()); });
    story.then([&] { shipDelete(named(prey[0])); });
    story.until("the stop", 35, [] { return speed("dumb") < 1; });
    story.run();
}

TEST(SimplePlans, ARamHitsAShipThatCrossesAndBombsGoOffOnlyNearTheEnemy) {
    Story story({onlooker,
                 {"Crysand Freighter", "Ram", 1, {0, 0, -9000}},
                 {"Crysand Freighter", "Crosser", 2, {0, 0, 0}},
                 {"Crysand Freighter", "Bomb", 1, {60000, 0, -9000}},
                 {"Crysand Freighter", "Victim", 2, {60000, 0, 0}},
                 {"Crysand Freighter", "Mine", 1, {-60000, 0, 0}},
                 {"Crysand Freighter", "Passer", 2, {-58000, 0, -9000}}});
    story.then([] {
        give("Crosser", FlyInDirectionPlan({1, 0, 0}, 250));
        agentOf("Crosser")->mode.set(AgentMode::collisionAvoidanceOff);
        give("Ram", RamAttackPlan(named("Crosser")));
        give("Bomb", BlowUpNearEnemyPlan(named("Victim")));
        give("Mine", SpinAndShootAndBlowUpPlan(nullptr, 0.3, 2000));
        give("Passer", FlyInDirectionPlan({0, 0, 1}, 600));
    });
    story.wait(8);
    story.then([] { EXPECT_FALSE(isHurt("Mine") || isHurt("Bomb")); });
    story.until("the collision", 20, [] { return gap("Ram", "Crosser") <= 0; });
    story.until("both blasts", 20, [] { return !named("Bomb") && !named("Mine"); });
    story.until("their damage", 5, [] { return isHurt("Victim"); });
    story.run();
}

TEST(SimplePlans, AShipOrderedToCrashIntoAnotherHitsIt) {
    Story story({onlooker,
                 {"Varkesh Cruiser", "Doomed", 1, {0, 0, -9000}},
                 {"Crysand Freighter", "Victim", 1, {1500, 0, 0}}});
    story.then([] {
        give("Victim", FlyInDirectionPlan({1, 0, 1}, 100));
        orderCrashInto(agentOf("Doomed"), named("Victim"));
    });
    story.until("the crash", 40, [] { return isHurt("Victim") || isHurt("Doomed"); });
    story.run();
}

TEST(SimplePlans, EachAttackRunComesCloseTouchesNothingAndGetsAway) {
    const std::pair<const char*, Plan (*)(Ship*, double)> rows[] = {
        {"now", DiveNowPlan},
        {"astern", DiveAndVeerPlan},
        {"site", DiveAttackSiteAndVeerPlan},
        {"cloaked", DiveAttackSiteAndVeerPlanB},
        {"stick", StickToAttackSiteAndVeerPlan}};
    struct Run {
        std::string prey;
        double nearest = 1e9;
        bool away = false, cloaked = false;
    };
    std::deque<Run> runs;
    std::vector<Story::Actor> cast{onlooker};
    for (double x = -120000; const auto& [name, make] : rows) {
        runs.push_back({std::string("prey of ") + name});
        cast.push_back({"Morivanth Cruiser", name, 1, {x += 40000, 0, 0}});
        cast.push_back({"Varkesh Base", runs.back().prey.c_str(), 2, {x + 9000, 1000, 24000}});
    }
    Story story(cast);
    story.then([&] {
        for (size_t i = 0; i < runs.size(); ++i) {
            spare(runs[i].prey.c_str());
            named(rows[i].first)->uncloakedTime = 60;
            give(rows[i].first, rows[i].second(named(runs[i].prey), 1000));
        }
    });
    story.until("all runs", 75, [&] {
        for (size_t i = 0; i < runs.size(); ++i) {
            const double now = gap(rows[i].first, runs[i].prey.c_str());
            runs[i].nearest = std::min(runs[i].nearest, now);
            runs[i].away |= runs[i].nearest < 3600 && now > 5000;
            runs[i].cloaked |=
                runs[i].nearest > 4000 && named(rows[i].first)->flags.has(ShipState::cloaked);
        }
        return std::ranges::all_of(runs, &Run::away);
    });
    story.run();
    for (const Run& run : runs) {
        EXPECT_GT(run.nearest, 0) << run.prey;
        EXPECT_EQ(run.cloaked, run.prey == "prey of cloaked") << run.prey;
    }
}

TEST(SimplePlans, RunnersGetAwayAndASentryInOrbitFightsWhoeverComesNear) {
    Story story({onlooker,
                 {"Dask Cruiser", "Threat", 2, {0, 0, 0}},
                 {"Nolvari Cruiser", "Coward", 1, {3000, 0, 0}},
                 {"Morivanth Cruiser", "Shy", 1, {0, 0, 14000}},
                 {"Varkesh Cruiser", "Sentry", 1, {0, -60000, 5000}},
                 {"Varkesh Base", "Base", 1, {0, -60000, 0}}});
    story.then([] {
        give("Coward", FleeEnemiesPlan());
        named("Shy")->uncloakedTime = 60;
        give("Shy", EvasiveRunPlan(named("Threat")));
        give("Sentry", WaitInOrbitForEnemyToGetClosePlan(named("Base"), 15000));
    });
    story.until("the flight", 25, [] { return gap("Coward", "Threat") > 15000; });
    story.then([] {
        EXPECT_TRUE(named("Shy")->flags.has(ShipState::cloaked));
        EXPECT_EQ(leafOf(named("Sentry")), "WaitInOrbitForEnemyToGetClosePlan");
        shipStorePosition(named("Threat"), {0, -50000, 0});
    });
    story.until("the fight", 1,
                [] { return GetShipCurrentPlanName(named("Sentry")) == "FightPlan"; });
    story.run();
}

}  // namespace
