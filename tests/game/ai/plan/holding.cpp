#include "game/ai/core/difficulty.h"
#include "game/ai/order/combatorders.h"
#include "game/ai/order/contract.h"
#include "game/ai/order/creworders.h"
#include "game/ai/order/motionorders.h"
#include "game/ai/plan/boardingplans.h"
#include "game/ai/plan/tractorplans.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/death.h"
#include "game/ship/lifecycle.h"
#include "game/ship/systems/activation.h"
#include "game/world/galaxy/wingmen.h"
#include "math/rotation.h"
#include "tests/game/ai/plan/story.h"

namespace {

// A hunter and its prey, far from the player.
std::vector<Story::Actor> hunt(const char* hunter, const char* prey, double distance) {
    return {{"Crysand Freighter", "Player", 1, {0, 30000, -30000}},
            {hunter, "Hunter", 1, {0, 0, -distance}},
            {prey, "Prey", 2, {500, 0, 0}}};
}

Ship* hunter() { return named("Hunter"); }
Ship* prey() { return named("Prey"); }
bool preyIsHeld() { return prey()->tractorHolder == hunter(); }
int marinesOf(const Ship* ship) {
    return shipGetPeople(ship, ShipPeople::marines, PeopleKind::healthy);
}

Verdict verdictOn(const Plan& plan, const char* ship) {
    plan->setAgent(agentOf(ship));
    return plan->VetoMandateOrChooseStatus();
}

struct Tow {
    int difficulty;
    DVector harbour;
    double miss = 200;
};
const Tow tows[] = {{0, {14000, 0, 2000}}, {1, {14000, 0, 2000}}, {2, {-3000, 4000, -9000}, 400}};
class Towing : public testing::TestWithParam<Tow> {};
INSTANTIATE_TEST_SUITE_P(TractorPlans, Towing, testing::ValuesIn(tows));

// The beam's strength, and so its pull on the tug, grows with the difficulty.
TEST_P(Towing, AShipIsFetchedHeldAndTowed) {
    const DVector harbour = GetParam().harbour;
    Story story(hunt("Varkesh Cruiser", "Crysand Freighter", 12000));
    story.then([] { SetAIDifficulty(GetParam().difficulty); });
    story.then([] { orderTractor(agentOf("Hunter"), prey()); });
    story.until("the hold", 30, preyIsHeld);
    story.until("the stop", 20, [] { return shipVelocityInShipFrame(hunter()).z < 20; });
    story.then([&] { orderTractorAndGoToPoint(agentOf("Hunter"), prey(), harbour); });
    story.until("the end of the tow", 60, [] { return !hunter()->aiFlags.has(AiFlag::AI_ON); });
    story.then([&] {
        EXPECT_LT(vec3dLength(shipPosition(hunter()) - harbour), GetParam().miss);
        EXPECT_LT(vec3dLength(shipPosition(prey()) - harbour), 8000);
    });
    story.run();
}

TEST(TractorPlans, APummelHoldsAndShootsAndLetsGoWithItsPlan) {
    Story story(hunt("Varkesh Cruiser", "Dask Cruiser", 7000));
    story.then([] {
        EXPECT_EQ(verdictOn(TractorAndPummelSubPlan(prey()), "Hunter"), Verdict::veto);
        resourceDestroy(prey()->tractorBeam, true);
        EXPECT_EQ(verdictOn(TractorAndPummelSubPlan(prey()), "Hunter"), Verdict::choose);
    });
    for (const auto plan : {TractorAndPummelPlan, TractorAndPummelSubPlanB}) {
        story.then([=] { giveOrder(agentOf("Hunter"), plan(prey())); });
        story.until("the hold", 20, preyIsHeld);
        story.then([] { prey()->lastAttacker.reset(); });
        story.wait(15);
        story.then([] {
            EXPECT_TRUE(preyIsHeld());
            EXPECT_EQ(prey()->lastAttacker, hunter());
            orderStop(agentOf("Hunter"));
            EXPECT_FALSE(preyIsHeld());
        });
    }
    story.run();
}

TEST(TractorPlans, AShipThatIsHeldTurnsOnItsHolderAndBreaksFree) {
    Story story(hunt("Crysand Freighter", "Dask Cruiser", 4000));
    story.then([] {
        EXPECT_EQ(verdictOn(TractorChooseTargetPlan(hunter()), "Prey"), Verdict::veto);
        orderTractor(agentOf("Hunter"), prey());
    });
    story.until("the hold", 20, preyIsHeld);
    story.wait(2);
    story.then([] {
        EXPECT_TRUE(preyIsHeld());
        orderAttack(agentOf("Prey"), hunter());
        EXPECT_EQ(leafOf(prey()), "TractorFightPlan2");
    });
    story.until("its freedom", 30, [] { return !preyIsHeld(); });
    story.run();
}

TEST(TractorPlans, AShipThatStopsStaysWithItsHolder) {
    // From the holder, which faces along z.
    const DVector places[] = {{0, 0, 3000}, {0, 0, 6000}, {0, 0, -3000},    {0, 0, -6000},
                              {4000, 0, 0}, {0, 5000, 0}, {-3000, 0, -4000}};
    constexpr size_t pairs = std::size(places);
    static constexpr const char* holders[pairs] = {"H0", "H1", "H2", "H3", "H4", "H5", "H6"};
    static constexpr const char* held[pairs] = {"S0", "S1", "S2", "S3", "S4", "S5", "S6"};
    std::vector<Story::Actor> cast{{"Crysand Freighter", "Player", 3, {0, 300000, 0}}};
    for (size_t i = 0; i < pairs; ++i) {
        const DVector apart(50000.0 * double(i), 0, 0);
        cast.push_back({"Varkesh Cruiser", holders[i], 1, apart});
        cast.push_back({"Dask Cruiser", held[i], 1, apart + places[i]});
    }
    Story story(cast);
    std::array<DVector, pairs> there;
    story.then([] {
        for (size_t i = 0; i < pairs; ++i) {
            orderStop(agentOf(held[i]));
            orderTractor(agentOf(holders[i]), named(held[i]));
        }
    });
    story.wait(15);
    story.then([&] {
        for (size_t i = 0; i < pairs; ++i) there[i] = shipPosition(named(held[i]));
    });
    story.wait(30);
    story.then([&] {
        for (size_t i = 0; i < pairs; ++i) {
            EXPECT_TRUE(named(held[i])->tractorHolder) << i;
            EXPECT_LT(vec3dLength(shipPosition(named(held[i])) - there[i]), 800) << i;
        }
    });
    story.run();
}

// Both at rest but for a drift. The held ship's drive turned the beam's pull aside, and they flew
// faster and faster.
TEST(TractorPlans, AStoppedShipThatLiesAskewInTheBeamBrakesWithItsHolder) {
    Story story(hunt("Varkesh Cruiser", "Nolvari Cruiser", 5000));
    const auto set = [](Ship* ship, const DVector& place, const DVector& nose) {
        DMatrix orientation;
        mat3dTurnAxis2Toward(orientation, vec3Normalized(nose));
        ship->object->orientation = mat3dToFloat(orientation);
        ship->object->localVelocity =
            vec3dToFloats(mat3dTransMulVec(orientation, DVector(-163, 168, 50)));
        shipStorePosition(ship, place);
    };
    story.then([] {
        prey()->team = 1;
        orderTractor(agentOf("Hunter"), prey());
        orderStop(agentOf("Prey"));
    });
    story.until("the hold", 20, preyIsHeld);
    story.wait(15);
    story.then([=] {
        set(hunter(), {}, {-0.39, -0.59, 0.71});
        set(prey(), vec3Normalized(DVector(0.23, -0.92, 0.32)) * 6000, {0.43, 0.45, -0.78});
    });
    story.wait(20);
    story.then([] {
        EXPECT_TRUE(preyIsHeld());
        EXPECT_LT(vec3dLength(shipWorldVelocity(prey())), 50);
    });
    story.run();
}

TEST(TractorPlans, OnlyAShipWithAWebCagesItsPreyAndNoneThatAFriendBoards) {
    Story story(hunt("Nolvari Cruiser", "Dask Cruiser", 10000));
    story.then([] {
        EXPECT_EQ(verdictOn(WebCannonAndPummelPlan(hunter()), "Prey"), Verdict::veto);
        EXPECT_EQ(verdictOn(WebCannonAndPummelPlan(nullptr), "Hunter"), Verdict::veto);
        BoardingParty* marines = AddBoardingParty(named("Player"), prey());
        EXPECT_EQ(verdictOn(WebCannonAndPummelPlan(prey()), "Hunter"), Verdict::veto);
        RemoveBoardingParty(prey(), marines);
        EXPECT_EQ(verdictOn(WebCannonAndPummelPlan(prey()), "Hunter"), Verdict::choose);
        orderWebShip(agentOf("Hunter"), prey());
    });
    story.until("the cage", 25, [] { return prey()->flags2.has(ShipState2::caged); });
    story.then([] { shipDelete(prey()); });
    story.until("the stop", 10, [] { return std::abs(shipVelocityInShipFrame(hunter()).z) < 1; });
    story.run();
}

TEST(BoardingPlans, AWingmanShootsTheShieldDownCapturesAndComesBackWithItsPrize) {
    Story story(hunt("Dask Cruiser", "Crysand Freighter", 8000));
    story.then([] {
        orderAddWingman(agentOf("Player"), hunter());
        shipSetTargetObject(named("Player"), prey());
        shipOrderWingmanCaptureLeaderTarget(hunter());
    });
    story.until("boarders", 60, [] { return FindBoardingParty(hunter(), prey()); });
    story.until("the capture", 90, [] { return prey()->team == 1; });
    story.until("the way back", 2, [] { return leafOf(hunter()) == "FollowAsWingmanAuxPlan"; });
    story.then([] {
        EXPECT_EQ(shipGetLeader(prey()), named("Player"));
        EXPECT_GT(prey()->hull->efficiency, 0.5);
    });
    story.run();
}

TEST(BoardingPlans, MarinesAreDeliveredWithoutAShotAndFetchedAgain) {
    Story story(hunt("Varkesh Cruiser", "Crysand Freighter", 6000));
    story.then([] {
        shipSetPeople(hunter(), 15, ShipPeople::marines, PeopleKind::healthy);
        EXPECT_EQ(verdictOn(BoardingPartyAttackResourcePlan(prey()), "Hunter"), Verdict::veto);
        for (Resource* facing : shipShieldFacings(prey())) resourceDeactivate(facing);
        orderTransportCrew(agentOf("Hunter"), prey());
    });
    story.wait(0.2);
    story.then([] {
        EXPECT_EQ(verdictOn(BoardingPartyAttackResourcePlan(prey()), "Hunter"), Verdict::veto);
        prey()->hull->efficiency = 0.3f;  // a worn ship is worth the marines
        EXPECT_EQ(verdictOn(BoardingPartyAttackResourcePlan(prey()), "Hunter"), Verdict::choose);
        prey()->hull->efficiency = 1;
    });
    story.until("the plan's end", 60, [] { return !hunter()->aiFlags.has(AiFlag::AI_ON); });
    story.then([] {
        EXPECT_EQ(marinesOf(hunter()), 0);
        EXPECT_EQ(prey()->hull->efficiency, 1);
        BoardingParty* party = FindBoardingParty(hunter(), prey());
        ASSERT_TRUE(party);
        PeopleTransfer(&party->people, PeopleKind::healthy, PeopleKind::wounded, 1);
        EXPECT_TRUE(orderGetBoardingParty(agentOf("Hunter"), prey()));
    });
    story.until("their return", 40, [] { return !FindBoardingParty(hunter(), prey()); });
    story.then([] { EXPECT_GT(marinesOf(hunter()), 5); });
    story.run();
}

TEST(BoardingPlans, ARaidGoesForThePreferredSystemUnderFire) {
    Story story(hunt("Dask Cruiser", "Varkesh Base", 9000));
    story.then([] {
        for (Resource* facing : shipShieldFacings(prey())) resourceDeactivate(facing);
        agentOf("Hunter")->SetPreferredTarget("Life Support");
        giveOrder(agentOf("Hunter"), BoardingPartyAttackResourcePlan(prey()));
    });
    story.until("boarders", 25, [] { return FindBoardingParty(hunter(), prey()); });
    story.wait(0.2);
    story.then([] {
        EXPECT_EQ(FindBoardingParty(hunter(), prey())->targets.front(), "Life Support");
        EXPECT_TRUE(shipGetMarinesParty(hunter())->targets.empty());
    });
    story.run();
}

TEST(BoardingPlans, AShipThatCannotBeBoardedIsLeftAlone) {
    Story story(hunt("Dask Cruiser", "Crysand Freighter", 4000));
    story.then([] {
        prey()->flags2.set(ShipState2::unboardable);
        orderBoard(agentOf("Hunter"), prey(), nullptr, 1);
    });
    story.until("loitering", 1, [] { return leafOf(hunter()).starts_with("Loiter"); });
    story.run();
}

}  // namespace
