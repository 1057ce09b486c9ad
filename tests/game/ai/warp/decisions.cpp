// When a ship warps and where to, and how it gets away without a warp.
#include "game/ai/order/warporders.h"
#include "game/ai/plan/flyawayplan.h"
#include "game/ai/warp/chaseplans.h"
#include "game/ai/warp/wingmanwarp.h"
#include "game/core/clock.h"
#include "game/ship/flight/place.h"
#include "game/weapon/effects/warpdrive.h"
#include "game/world/galaxy/wingmen.h"
#include "tests/game/ai/process/airfield.h"

#include <numbers>

namespace {

const Location elsewhere{{}, {}, {3, 0, 0}};

class WarpDecisions : public Airfield {
protected:
    WarpDecisions() {
        for (Ship* each : {ship, other}) {
            each->location = {};
            switchOn(addSystem(each, "Warp"));
        }
        runSystems();
        clockSetMissionTime(100);
    }

    void letOtherWarp(const Location& location, const Vector& arrival) {
        shipSetWarpDestination(other, &location, -1);
        other->warpArrival = arrival;
        other->flags.set(ShipState::warping);
    }

    // One letter for each test that holds.
    std::string chases() {
        mainCountFrame();
        return std::string(shouldFollowTargetIntoInSystemWarp(ship, other) ? "i" : "") +
               (shouldFollowTargetIntoOutOfSystemWarp(ship, other) ? "o" : "") +
               (shouldWarpToTargetDuringCombat(ship, other) ? "t" : "");
    }

    Ship *ship = launch(), *other = launch({0, 0, 5000}, 1);
    RShipAI* agent = GetOrMakeShipAI(ship);
};

TEST_F(WarpDecisions, ACaptainChasesWhatIsWorthIt) {
    EXPECT_EQ(chases(), "");
    letOtherWarp({}, {90000, 0, 0});
    EXPECT_EQ(chases(), "");
    letOtherWarp({}, {110000, 0, 0});
    EXPECT_EQ(chases(), "i");
    letOtherWarp(elsewhere, {110000, 0, 0});
    EXPECT_EQ(chases(), "");
    agent->mode.set(AgentMode::followToOtherSystems);
    EXPECT_EQ(chases(), "o");

    other->flags.clear(ShipState::warping);
    shipPlaceAt(other, 0, 0, 110000);
    EXPECT_EQ(chases(), "t");
    other->location = elsewhere;
    EXPECT_EQ(chases(), "t");
    agent->mode.clear(AgentMode::followToOtherSystems);
    EXPECT_EQ(chases(), "");
}

TEST_F(WarpDecisions, NeedsADriveAPauseAndItsFighters) {
    letOtherWarp({}, {110000, 0, 0});
    Ship* fighter = launch({900, 0, 0});
    ship->fighters.emplace_back(fighter);
    EXPECT_TRUE(shipFightersOutWhenWarpDue(ship, other));
    fighter->flags.set(ShipState::hidden);
    EXPECT_FALSE(shipFightersOutWhenWarpDue(ship, other));

    agent->lastWarpTime = clockGetMissionTime() - 19;
    EXPECT_EQ(chases(), "");
    agent->lastWarpTime -= 2;
    EXPECT_EQ(chases(), "i");
    ship->warp->flags.set(ResourceFlag::destroyed);
    EXPECT_EQ(chases(), "");
}

TEST_F(WarpDecisions, AWingmanTakesTheOneWarpThatFits) {
    shipInsertAttached(other, ship, 0);
    const auto mandated = [&] {
        std::string names;
        for (const Plan& plan :
             {WingmanLeaveTerrainBeforeWarpingPlan(), WingmanInSystemWarpToBossPlan(),
              WingmanWarpToWhereBossIsWarpingToPlan(), WingmanWarpToMotherShipInAnotherSystem()}) {
            plan->setAgent(agent);
            if (plan->VetoMandateOrChooseStatus() != Verdict::veto) names += plan->name();
        }
        return names;
    };
    EXPECT_EQ(mandated(), "");
    shipPlaceAt(other, 0, 0, 2e5);
    EXPECT_EQ(mandated(), "WingmanInSystemWarpToBossPlan");
    other->location = elsewhere;
    EXPECT_EQ(mandated(), "WingmanWarpToMotherShipInAnotherSystem");
    letOtherWarp({}, {0, 0, 9000});
    EXPECT_EQ(mandated(), "");
    letOtherWarp({}, {0, 0, 2e5});
    EXPECT_EQ(mandated(), "WingmanWarpToWhereBossIsWarpingToPlan");
}

TEST_F(WarpDecisions, OrdersPickTheirPlanOrAreRefused) {
    EXPECT_FALSE(shipWarpToStoredDestination(ship));
    EXPECT_FALSE(orderWarpToPlanetInSystem(agent, "Nowhere", 0));
    EXPECT_FALSE(WarpToPlanetInSameSystem(ship, -1));
    EXPECT_EQ(GetShipCurrentPlanName(ship), "");

    shipPlaceAt(other, 0, 0, 40000);
    EXPECT_TRUE(orderWarpToShip(ship, other));
    EXPECT_EQ(GetShipCurrentPlanName(ship), "GoToPlan");
    shipPlaceAt(other, 0, 0, 60000);
    EXPECT_TRUE(orderWarpToShip(ship, other));
    fly(0.1);
    EXPECT_EQ(GetShipCurrentPlanName(ship), "WarpToLocationInSameSystemPlan");
    EXPECT_EQ(ship->warpArrival, Vector(0, 0, 29800));

    // A system without planets, and an order in the run-up of another.
    EXPECT_TRUE(shipWarpToPlanetInSystem(ship, elsewhere, -1));
    fly(0.1);
    EXPECT_EQ(GetShipCurrentPlanName(ship), "WarpToLocationInAnotherSystemPlan");
    EXPECT_EQ(ship->destination->location, elsewhere);
    EXPECT_EQ(ship->warpArrival, Vector());

    ship->flags.set(ShipState::warping);
    EXPECT_FALSE(orderWarpToShip(ship, other));
}

TEST_F(WarpDecisions, FlyingAwayOpensTheDistanceUntilOutOfReach) {
    const Plan plan = FlyAwayFromTargetShipPlan("Away", other, std::numbers::pi / 3);
    order(ship, plan);
    EXPECT_EQ(plan->VetoMandateOrChooseStatus(), Verdict::choose);
    fly(0.1);
    EXPECT_GT(ship->emergencyTurnTime, 0);
    fly(9);
    EXPECT_LT(vec3Dot(shipAxisZ(ship), shipVectorTo(ship, other)), 1e-3);
    EXPECT_GT(shipDistance(ship, other), 5000);
    shipPlaceAt(other, vec3dToFloats(shipPosition(ship) + DVector(22300, 0, 0)));
    EXPECT_EQ(plan->VetoMandateOrChooseStatus(), Verdict::veto);
}

}  // namespace
