#include "game/ai/fight/fightplan.h"

#include "game/ai/combat/threats.h"
#include "game/ai/fight/repertoire.h"
#include "game/ai/fight/skirting.h"
#include "game/ai/fight/terrainplans.h"
#include "game/ai/gunnery/placing.h"
#include "game/ai/motion/bodies.h"
#include "game/ai/order/switches.h"
#include "game/core/teams.h"
#include "game/ship/flight/place.h"
#include "game/weapon/effects/tractor.h"
#include "game/world/galaxy/starsystem.h"
#include "tests/game/ai/fight/arena.h"
#include "tools/stage/choicelog.h"

namespace {

constexpr const char* cruiser = "Allumbrine Cruiser";

void attack() {
    SetAIDifficulty(1);
    orderAttack(&captain(), foe());
}

// For good: a hidden ship is never glimpsed.
void vanish(Ship* ship) { ship->flags.set({ShipState::cloaked, ShipState::hidden}); }
void reappear(Ship* ship) { ship->flags.clear({ShipState::cloaked, ShipState::hidden}); }

const RPlan* childNamed(const RPlan* plan, std::string_view name) {
    for (const Plan& child : plan->children())
        if (child->name() == name) return child.get();
    return nullptr;
}

TEST(FightPlan, HasItsManoeuvresInTheOrderOfTheirMandates) {
    Story story(duellists(cruiser, {0, 0, 9000}));
    story.then([] {
        const auto rowOf = [](const std::vector<Plan>& rows, std::string_view name) {
            return std::ranges::find(rows, name, &RPlan::name) - rows.begin() + 1;
        };
        SetAIDifficulty(1);
        const std::vector<Plan> rows = fightManeuvers(foe());
        EXPECT_EQ(rows.size(), 45u);
        EXPECT_EQ(rowOf(rows, "HighSpeedPotShotsFromDistancePlan"), 12);
        EXPECT_EQ(rowOf(rows, "SearchForCloakedShipWhileFightingPlan"), 19);
        EXPECT_EQ(rowOf(rows, "TractorChooseTargetPlan"), 35);
        EXPECT_EQ(rowOf(rows, "MainFightPlan"), 38);
        SetAIDifficulty(0);
        EXPECT_EQ(fightManeuvers(foe()).size(), 32u);
        EXPECT_EQ(rowOf(fightManeuvers(foe()), "EvadePlan"), 20);
        EXPECT_EQ(rowOf(defenceManeuvers(foe()), "HighSpeedPotShotsFromDistancePlan"), 38);

        captain().SetPlan(FightPlan(nullptr));
        EXPECT_TRUE(runs("DelayUntilNewPlanLoadedPlan"));
    });
    story.run();
}

TEST(FightPlan, APreferredSystemIsMandatedUntilTheNextPlainAttack) {
    Story story(duellists(cruiser, {0, 0, 9000}));
    story.then([] {
        SetAIDifficulty(1);
        favor("MainFightPlan");
        favor("PTP_hull");
        orderAttackWarp(&captain(), foe());
        ASSERT_TRUE(runs("MainFightPlan"));
        EXPECT_EQ(chosenChild()->currentChild()->name(), "PTP_warp");
        EXPECT_EQ(childNamed(chosenChild(), "PTP_cloak")->verdict(), Verdict::veto);
        attack();
        EXPECT_EQ(chosenChild()->currentChild()->name(), "PTP_hull");
    });
    story.run();
}

TEST(FightPlan, EndsWithTheTargetsEnmityItsPresenceOrItsLife) {
    Story story(duellists(cruiser, {0, 0, 20000}));
    const auto endsAfter = [&](const char* what, std::function<void()> change) {
        story.then(attack);
        story.wait(0.3);
        story.then([] { EXPECT_EQ(rootOf(own()), "FightPlan"); });
        story.then(change);
        story.until(what, 0.3,
                    [] { return rootOf(own()) == "WaitPlan" && !captain().toldToAttack; });
    };
    endsAfter("a change of sides", [] { foe()->team = 1; });
    endsAfter("its leaving", [] { ++foe()->location.system[0]; });
    story.then([] { foe()->location = own()->location; });
    endsAfter("its death", [] { foe()->flags2.set(ShipState2::hulk); });
    story.run();
}

TEST(FightPlan, AFreighterRunsFromItsAttackerAtAnyDifficulty) {
    Story story(duellists("Crysand Freighter", {0, 0, 5000}, "Dask Cruiser"));
    for (const int difficulty : {2, 1, 0}) {
        story.then([=] {
            SetAIDifficulty(difficulty);
            orderAttack(&captain(), foe());
        });
        story.wait(0.5);
        story.until("its flight", 3, [] { return runs("EvadePlan"); });
    }
    story.until("its way out", 20, [] { return gap() > 9000 && facing() < -0.5; });
    // Within sight, or nobody would ever find it again.
    story.until("its rest", 200, [] { return gap() > 30000 && captain().ship->speed < 10; });
    story.run();
}

// It is faster than who hunts it: if it fled, the fight would never end.
TEST(FightPlan, AtTheLowestDifficultyAHurtFighterFightsOn) {
    Story story(duellists("Varkesh Fighter", {0, 0, 9000}));
    story.then([] {
        SetAIDifficulty(0);
        own()->hull->efficiency = 0.1f;
        orderAttack(&captain(), foe());
    });
    story.wait(1);
    story.then([] {
        EXPECT_TRUE(captain().mode.has(AgentMode::attacking));
        EXPECT_FALSE(captain().mode.has(AgentMode::fleeing));
    });
    story.run();
}

// All manoeuvres against a wreck end at once, so each frame brings another one.
TEST(FightPlan, EndsWhenTheTargetDiesAsAManoeuvreBegins) {
    Story story(duellists(cruiser, {0, 0, 9000}));
    story.then([] {
        attack();
        foe()->flags2.set(ShipState2::hulk);
    });
    story.until("the end of the fight", 0.5, [] { return rootOf(own()) == "WaitPlan"; });
    story.run();
}

TEST(FightPlan, SearchesEachTimeThatTheTargetCloaksAndThenTurnsToAnother) {
    auto cast = duellists(cruiser, {0, 0, 9000});
    cast.push_back({"Crysand Freighter", "Other", 4, {-15000, 0, 0}});
    Story story(cast);
    const auto searches = [] { return runs("SearchForCloakedShipWhileFightingPlan"); };
    story.then(attack);
    for (int round = 0; round < 2; ++round) {
        story.then([] { vanish(foe()); });
        story.until("the search", 3, searches);
        story.then([] { reappear(foe()); });
        story.until("its end", 1, [=] { return !searches(); });
    }
    story.then([] {
        vanish(foe());
        named("Other")->team = 2;
    });
    story.wait(9);
    story.then([=] { EXPECT_TRUE(searches()); });
    story.until("the other fight", 2, [] { return captain().target() == named("Other"); });
    story.run();
}

TEST(FightPlan, TurnsOnWhoeverHoldsTheShipAndRestartsOnlyOnce) {
    auto cast = duellists(cruiser, {0, 0, 20000});
    cast.push_back({"Crysand Freighter", "Holder", 2, {0, 0, -3000}});
    Story story(cast);
    ChoiceLog log;
    story.then([] { orderTractor(agentOf("Holder"), own()); });
    story.until("the hold", 20, [] { return own()->tractorHolder; });
    story.then(attack);
    story.until("the new fight", 1, [] { return captain().target() == named("Holder"); });

    // Pot shots at a target that backs away are mandated before the fight in the beam.
    story.until("a second", 2, [&, frames = 0]() mutable {
        agentOf("Holder")->backingTime = 11;
        if (frames == 0) orderAttack(&captain(), named("Holder"));
        if (frames > 1) log.look();
        return ++frames > 20;
    });
    story.then([&] {
        EXPECT_TRUE(runs("HighSpeedPotShotsFromDistancePlan"));
        EXPECT_LE(log.choices().size(), 2u);
        EXPECT_TRUE(own()->tractorHolder);
    });
    story.run();
}

TEST(FightPlan, GoesOnAfterANeutralTargetHasLetGo) {
    Story story(duellists(cruiser, {0, 0, 3000}, "Crysand Freighter"));
    story.then([] {
        foe()->team = 4;
        orderTractor(agentOf("Foe"), own());
    });
    story.until("the hold", 20, [] { return own()->tractorHolder; });
    story.then(attack);
    story.wait(0.5);
    story.then([] {
        EXPECT_TRUE(runs("TractorChooseTargetPlan"));
        tractorRelease(foe());
        orderAIOff(agentOf("Foe"));
    });
    story.wait(0.5);
    story.then([] { EXPECT_EQ(rootOf(own()), "FightPlan"); });
    story.run();
}

TEST(FightPlan, GetsRoundAPlanetToItsTargetWithoutTouchingTheAir) {
    Story story(duellists(cruiser, {}, "Crysand Freighter"));
    story.then([] {
        const DVector centre = shipPosition(planet());
        setOff(own(), centre - DVector(0, 0, 45000), {0, 0, 1});
        setOff(foe(), centre + DVector(0, 30000, 30000), {0, 0, 1});
        favor("StickToTargetShipNearPlanetPlan");
        attack();
    });
    story.until("the attack", 120, [] {
        EXPECT_GT(shipDistance(own(), planet()), terrainObjectAtmosphereBody(planet()).radius);
        return foe()->lastAttacker == own();
    });
    story.run();
}

TEST(CloakedAttack, StrikesFromUnderTheCloakAndBecomesAFight) {
    Story story(duellists("Morivanth Cruiser", {0, 0, 22000}, "Crysand Freighter"));
    story.then([] {
        own()->uncloakedTime = 100;
        orderAttackInitiallyCloaked(&captain(), foe());
    });
    story.until("the cloak", 6, cloaked);
    story.until("the decloaking", 20, [] { return !cloaked(); });
    story.then([] { EXPECT_LT(gap(), 10000); });
    story.until("the fight", 10, [] { return rootOf(own()) == "FightPlan"; });
    story.then([] { EXPECT_EQ(foe()->lastAttacker, own()); });
    story.run();
}

TEST(CloakedAttack, AWebThatItNeverThrowsDoesntKeepItFromTheFight) {
    Story story(duellists("Nolvari Cruiser", {0, 0, 12000}, "Dask Cruiser"));
    story.then([] { orderAttackInitiallyCloaked(&captain(), foe()); });
    story.until("the fight", 40, [] { return rootOf(own()) == "FightPlan"; });
    story.run();
}

// --- Terrain

constexpr DVector post{0, 1, 0};
const SystemBody* air() { return terrainObjectAtmosphereBody(planet()).body; }
DVector spot() { return *SpotOnTerrainToMeasureDistanceFrom(air(), post); }

TEST(TerrainGuard, AttacksWhatComesNearAndReturnsToItsCircle) {
    Story story(duellists(cruiser, {0, 0, 0}, "Crysand Freighter"));
    const auto foeAt = [&](double height) {
        story.then([=] { setOff(foe(), spot() + post * height, {0, 0, 1}); });
        story.wait(0.5);
    };
    const auto expectPlan = [&](std::string name) {
        story.then([=] { EXPECT_EQ(rootOf(own()), name); });
    };
    story.then([] {
        setOff(own(), spot() + DVector(15000, 0, 0), {0, 0, 1});
        captain().SetPlan(DefendAtmosphereLoiterPlan(air(), 15000, 25000, post));
    });
    foeAt(20000);
    story.wait(20);
    story.then([] {
        const DVector offset = shipPosition(own()) - spot();
        EXPECT_NEAR(vec3dLength(offset), 20000, 1000);
        EXPECT_GT(vec3Dot(shipAxisZ(own()), vec3Normalized(vec3Cross(post, offset))), 0.95);
    });
    expectPlan("DefendAtmosphereLoiterPlan");
    foeAt(10000);
    expectPlan("DefendTerrainAttackPlan");
    foeAt(20000);
    expectPlan("DefendTerrainAttackPlan");
    foeAt(26000);
    expectPlan("DefendAtmosphereLoiterPlan");

    story.then([] { foe()->flags2.set(ShipState2::hulk); });
    foeAt(10000);
    expectPlan("DefendAtmosphereLoiterPlan");
    expectPlan("DefendAtmosphereLoiterPlan");
    story.run();
}

TEST(TerrainGuard, ReachesItsPostFromBehindThePlanet) {
    Story story(duellists(cruiser, {0, 0, -500000}));
    story.then([] {
        setOff(own(), shipPosition(planet()) + DVector(0, -12000, -30000), {0, 0, 1});
        captain().SetPlan(DefendAtmosphereLoiterPlan(air(), 15000, 25000, post));
    });
    story.until("the circle", 120, [] {
        EXPECT_GT(shipGapDistance(own(), planet()), 2000);
        return RingDistance(shipPosition(own()), spot(), post, 20000) < 1000;
    });
    story.run();
}

TEST(TerrainGuard, CirclesWithinABeltAndLeavesItOnOrder) {
    Story story(duellists(cruiser, {0, 0, -500000}));
    const SystemBody* belt = nullptr;
    story.then([] {
        for (Ship* ship : {shipGetPlayer(), own()})
            shipSetLocation(ship, *spaceGetPositionByName("Kelmarr"));
    });
    story.wait(0.5);
    DVector middle;
    story.then([&] {
        for (const Ship& body : ships())
            if (!belt && shipsInSamePlace(own(), &body)) belt = terrainObjectBeltBody(&body).body;
        ASSERT_TRUE(belt);
        middle = *SpotOnTerrainToMeasureDistanceFrom(belt, {1, 0, 0});
        setOff(own(), middle + DVector(8000, 6000, 0), {0, 0, 1});
        captain().SetPlan(LoiterInAsteroidBeltPlan(belt, {1, 0, 0}));
    });
    story.wait(25);
    story.then([&] {
        EXPECT_NEAR(vec3dLength(shipPosition(own()) - middle), 18000, 2000);
        EXPECT_EQ(shipFindEnclosingTerrain(own()), belt);
        captain().SetPlan(LeaveTerrainPlan(belt));
    });
    story.until("the stop", 60, [] { return rootOf(own()).empty(); });
    story.then([] { EXPECT_EQ(shipFindEnclosingTerrain(own()), nullptr); });
    story.run();
}

}  // namespace
