// A ship's agent: its orders, its scripts, what it sees and its torpedoes.
#include "game/ai/agent/shipai.h"

#include "base/text.h"
#include "game/ai/agent/conditions.h"
#include "game/ai/agent/hooks.h"
#include "game/ai/agent/photon.h"
#include "game/ai/agent/shipprocess.h"
#include "game/ai/combat/cloaking.h"
#include "game/ai/combat/eta.h"
#include "game/ai/core/compounds.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/cameraorders.h"
#include "game/ai/order/commands.h"
#include "game/ai/order/contract.h"
#include "game/ai/order/motionorders.h"
#include "game/ai/order/placement.h"
#include "game/ai/order/switches.h"
#include "game/ai/plan/offplan.h"
#include "game/builtin/registrar.h"
#include "game/core/frametime.h"
#include "game/core/gamestate.h"
#include "game/core/teams.h"
#include "game/ship/handles.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/shipdefaults.h"
#include "game/weapon/effects/shot.h"
#include "tests/support/testship.h"

namespace {

constexpr Flags<AiFlag> bothFlags{AiFlag::AI_ON, AiFlag::AI_FLYS_SHIP};

class ShipAI : public ShipTest {
protected:
    ShipAI() {
        interpretInitGameOpcodes();
        aiInit();
        teamSetRelationship(0, 1, teamEnemy);
        shipDefaults().scanner = {.fullDistance = 1000, .floorDistance = 101000};
        shipDefaults().MinimumSensorLevelForSeeingShips = 0.5;
        frame();
    }

    void frame(double seconds = 0.1) {
        passTime(seconds);
        mainBeginFrame();
        mainEndFrame();
        mainCountFrame();
    }
    static ScriptValue handle(const Ship* of) { return {interpretGetShipHandle(of)}; }
    static Plan doing(std::function<void(const ShipStep&)> first,
                      std::function<void(const ShipStep&)> second) {
        const auto process = [](auto deed) {
            return shipProcess("deed", {}, {}, [deed](const ShipStep& step) {
                deed(step);
                return Status::running;
            });
        };
        return shipPlan("Doing",
                        [=](RShipAI&) { return RDisabling(process(first), process(second)); });
    }
    // Its first variable counts the calls; the body has `ship` and `plan`.
    Script onPlanDone(const std::string& body) {
        Script script(
            textFormat("var calls  proc done(plan) { var ship = %d  calls = calls + 1  %s }",
                       int(interpretGetShipHandle(ship)), body.c_str()));
        ship->eventCallbacks[0] = script.proc("done");
        return script;
    }

    Ship* ship = addCruiser("Ember");
    Ship* other = addCruiser("Ash", {0, 0, 5000}, 1);
    RShipAI* agent = GetOrMakeShipAI(ship);
};

TEST_F(ShipAI, TheOrderOfThePlanDoneScriptWins) {
    orderStop(agent);
    const Script script = onPlanDone("op_AICommandWith1Arg(\"blindlyshoot\", ship)");
    orderXStop(agent);
    EXPECT_EQ(script.global(0), 1);
    EXPECT_EQ(GetShipCurrentPlanName(ship), "BlindlyShootPlan");
    EXPECT_EQ(ship->aiFlags, AiFlag::AI_ON);

    shipDelete(ship);
    EXPECT_EQ(script.global(0), 2);
    EXPECT_FALSE(ship->ai);
}

TEST_F(ShipAI, APlanThatSwitchesOffIsReportedOnceAndStays) {
    const Script script = onPlanDone("");
    giveOrder(agent, AIOffPlan());
    for (int i = 0; i < 2; ++i) {
        orderAIOn(agent);
        shipAITick(ship);
        EXPECT_FALSE(ship->aiFlags);
    }
    EXPECT_STREQ(agent->CurrentPlanName(), "AIOffPlan");
    orderStop(agent);
    EXPECT_EQ(script.global(0), 1);
}

TEST_F(ShipAI, OffInTheMiddleOfARunHoldsUnlessAnOrderFollows) {
    const auto off = [](const ShipStep& step) { orderAIOff(&step.agent); };
    giveOrder(agent, doing(off, [](const ShipStep& step) { step.ship->aiFlags.set(bothFlags); }));
    shipAITick(ship);
    EXPECT_FALSE(ship->aiFlags);
    EXPECT_EQ(agent->CurrentPlanName(), nullptr);

    giveOrder(agent, doing(off, [](const ShipStep& step) { orderStop(&step.agent); }));
    shipAITick(ship);
    EXPECT_EQ(ship->aiFlags, bothFlags);
    EXPECT_STREQ(agent->CurrentPlanName(), "Stop");
}

TEST_F(ShipAI, AProcessMayDeleteItsOwnShip) {
    const int processes = RProcess::liveCount();
    giveOrder(agent, doing([](const ShipStep& step) { shipDelete(step.ship); },
                           [](const ShipStep&) { ADD_FAILURE(); }));
    shipAITick(ship);
    EXPECT_FALSE(ship->ai);
    EXPECT_EQ(RProcess::liveCount(), processes);
}

TEST_F(ShipAI, AnOrderAtWarpWaitsForOneTickOnly) {
    for (const bool warpEnds : {false, true}) {
        ship->flags.set(ShipState::warping);
        EXPECT_TRUE(orderStop(agent));
        ship->flags.set(ShipState::warping, !warpEnds);
        shipAITick(ship);
        EXPECT_EQ(GetShipCurrentPlanName(ship), warpEnds ? "Stop" : "");
    }
}

TEST_F(ShipAI, TheAgentsWordsWantTheirKindOfArgument) {
    EXPECT_FALSE(IssueAICommand(other, "off"));
    EXPECT_FALSE(other->ai);
    EXPECT_FALSE(IssueAICommand(ship, "CrashIntoShip", 3.0));
    EXPECT_FALSE(IssueAICommand(ship, "Follow"));
    EXPECT_FALSE(IssueAICommand(ship, "Follow", ship));
    EXPECT_FALSE(IssueAICommand(ship, "fpx", other));
    EXPECT_EQ(GetShipCurrentPlanName(ship), "");

    EXPECT_TRUE(IssueAICommand(ship, "ATTACK"));
    EXPECT_EQ(GetShipCurrentPlanName(ship), "WaitPlan");
    EXPECT_FALSE(IssueAICommand(ship, "fpTLF", other));
    EXPECT_EQ(GetShipCurrentPlanName(ship), "FollowShipPlan2");
    IssueAICommand(other, "enemy", ship);
    EXPECT_TRUE(other->ai->IsEnemy(ship));
}

TEST_F(ShipAI, ScriptWordsConvertTheirArgumentsAndKeepOldOnes) {
    const auto give = [](const char* word, std::vector<ScriptValue> values) {
        processAICommand(nullptr, word, values);
    };
    give("XGOTO",
         {handle(ship), ScriptValue::of(16777217), ScriptValue::of(2.5f), ScriptValue::of(NAN)});
    EXPECT_EQ(shipPosition(ship), DVector(16777216, 2.5, 0));
    give("avoidship", {handle(ship), handle(other)});
    EXPECT_EQ(agent->avoidedShip, other);
    EXPECT_EQ(agent->avoidDistance, 2.5);
}

TEST_F(ShipAI, EveryScriptWordBearsADeadSecondShip) {
    const Script script("proc idle { }");
    Ship* dead = addShip("Dead");
    const ScriptValue deadHandle = handle(dead);
    shipDelete(dead);
    EXPECT_EQ(scriptAICommandWords().size(), 175u);
    for (const auto& [word, letters, about] : scriptAICommandWords()) {
        for (const ScriptValue second : {handle(other), deadHandle, handle(ship)}) {
            std::vector<ScriptValue> values;
            for (const char letter : letters) {
                if (letter == 'S')
                    values.push_back(values.empty() ? handle(ship) : second);
                else if (letter == 'T')
                    values.push_back({99999, tagStaticString});
                else
                    values.push_back(ScriptValue::of(1));
            }
            processAICommand(script, word, values);
            frame();
            shipAITick(ship);
            ASSERT_TRUE(std::isfinite(vec3dLength(shipPosition(ship)))) << word;
        }
    }
    EXPECT_EQ(scriptOutput(), "");
}

TEST_F(ShipAI, AnOrientationSurvivesItsTextAndBadTextsChangeNothing) {
    shipPointAxis2Toward(other, {3, 0, 4});
    shipOrientationFromText(ship, shipOrientationToText(other));
    for (const char* bad : {"", "0 0", "7ff8000000000000 0 0"}) shipOrientationFromText(ship, bad);
    EXPECT_NEAR(vec3dLength(shipAxisZ(ship) - DVector(0.6, 0, 0.8)), 0, 1e-6);
}

TEST_F(ShipAI, AShipThatIsPutOrPointedSomewhereNeitherMovesNorTurnsOn) {
    for (const auto place : {shipSetPositionAndStop, shipPointAxis2Toward}) {
        ship->velocity = ship->object->localVelocity = {0, 0, 300};
        ship->angularVelocity = ship->currentAngularVelocity = {0, 0.2f, 0};
        place(ship, {700, 0, 0});
        for (const Vector& motion : {ship->velocity, ship->object->localVelocity,
                                     ship->angularVelocity, ship->currentAngularVelocity})
            EXPECT_EQ(motion, Vector());
    }
}

TEST_F(ShipAI, AnOrderAboutAMissingShipMakesNoAgent) {
    Ship* idle = addShip("Idle");
    EXPECT_FALSE(shipOrderFollow(idle, nullptr));
    EXPECT_FALSE(shipOrderShipOrbitShip(idle, nullptr, 0, 0, 1, 1, 0, 1, 0, 1));
    EXPECT_FALSE(shipOrderShipOrbitAndFaceShip(idle, nullptr, 0, 0, 1, 1, 0, 1));
    EXPECT_FALSE(idle->ai);
}

TEST_F(ShipAI, TheCameraJumpsToAPlaceInTheShipsFrameAndLooksAtIt) {
    Ship* camera = addShip("External Camera");
    shipSetCameraShip(camera);
    shipPointAxis2Toward(other, {1, 0, 0});
    MakeCameraGoTo(other, {0, 0, -1000});
    EXPECT_NEAR(vec3dLength(shipPosition(camera) - DVector(-1000, 0, 5000)), 0, 1e-3);
    EXPECT_NEAR(shipAxisZ(camera).x, 1, 1e-6);
    EXPECT_FALSE(camera->aiFlags.has(AiFlag::AI_ON));
}

TEST_F(ShipAI, AnOrbitGoesByTheStardateAndEndsWithItsCentre) {
    shipOrderShipOrbitShip(ship, other, 0, 0, 3000, 3000, 0, 80, 0, 0);  // four seconds
    shipAITick(ship);
    const DVector start = shipPosition(ship);
    passTime(2);
    shipAITick(ship);
    EXPECT_NEAR(shipDistance(ship, other), 3000, 0.01);
    EXPECT_NEAR(vec3dLength(shipPosition(ship) - start), 6000, 1);
    EXPECT_NEAR(vec3dLength(shipAxisZ(ship)), 1, 1e-6);

    const DVector last = shipPosition(ship);
    shipDelete(other);
    passTime(1);
    shipAITick(ship);
    EXPECT_EQ(shipPosition(ship), last);

    // Only a positive period makes it spin.
    shipOrderShipOrbitShip(ship, addShip("Centre"), 0, 0, 3000, 3000, 0, 80, 0, -80);
    shipAITick(ship);
    EXPECT_NEAR(vec3dLength(shipAxisZ(ship)), 1, 1e-6);
}

TEST_F(ShipAI, ConditionsAreReadInPostfix) {
    ship->hull->efficiency = 0.3f;
    const std::pair<const char*, bool> cases[] = {
        {"BEGIN/Hull < 0.5/End", true},
        {"begin/Hull = 0.3/end", true},
        {"begin/Hull < 0.5/Warp > 0.1/end", false},
        {"begin/Hull < 0.5/and/Nothing < 1/Hull ! 1/end", true},
        {"begin/Hull > 0.5/Life_Support >= 1/or/Warp <= 1/and/end", true},
        {"begin/Hull > 0.5/Warp <= 1/and/end", false},
        {"Hull < 1/begin/Hull < 0.5/end/Hull > 1/and/end", true},
        {"begin/Hull < 0.5/end/begin", false},
    };
    for (const auto& [lines, holds] : cases) {
        shipFreeConditionTrees(ship);
        for (const auto line : textSplit(lines, '/'))
            ParseConditionLine(ship, ship->fleeConditions, line);
        EXPECT_EQ(shipFleeConditionHolds(ship), holds) << lines;
    }
}

TEST_F(ShipAI, ACloakHidesAnEnemyUntilAGlimpseIsOverdue) {
    shipDefaults().glimpse.MaxTimeInSecWithoutAGlimpse = 0.95;
    shipDefaults().glimpse.MaxTimeInSecWithAGlimpse = 0.05;
    const float plain = shipDetectionLevel(ship, other);
    EXPECT_GT(plain, -0.1);

    other->cloak->flags.set(ResourceFlag::online);
    other->flags.set(ShipState::cloaked);
    other->cloakedTime = other->CloakTime;
    agent->RemoveCombatEvaluation(other);
    CombatEvaluation& seen = agent->GetCombatEvaluation(other);
    EXPECT_NEAR(seen.computeSensorLevel(true) - seen.computeSensorLevel(false), 5.05, 1e-9);
    shipStorePosition(other, {0, 0, 7000});
    std::string sight;
    for (int i = 0; i < 14; ++i) {
        frame();
        sight += agent->CanSee(other) ? '+' : '.';
        if (i == 9) {
            EXPECT_LT(seen.getPosition().z, 7000);
        }
    }
    EXPECT_EQ(sight, "..........++..");
}

TEST_F(ShipAI, TheAISeesNearShipsWithoutScannersButNoneElsewhere) {
    ship->scanners->flags.set(ResourceFlag::destroyed);
    EXPECT_FALSE(agent->CanSee(other));
    orderAIOn(agent);
    frame();
    EXPECT_TRUE(agent->CanSee(other));
    EXPECT_EQ(agent->FacingTowardUs(other), 1);
    other->location.system[0] += 1;
    frame();
    EXPECT_FALSE(agent->CanSee(other));
    shipDelete(other);
    EXPECT_EQ(shipDetectionLevel(ship, other), -100);
}

TEST_F(ShipAI, TheScannerCurveAndItsInverseAgree) {
    EXPECT_DOUBLE_EQ(scannerQuality(51000), 0.5);  // without constants it is a line
    readShipDefaultText("ScannerParameters: 1000: 20000: 100000: 0.2\n#\n", "defaults");
    EXPECT_NEAR(scannerQuality(20000), 0.6, 1e-6);
    EXPECT_NEAR(scannerDistanceForQuality(scannerQuality(70000)), 70000, 0.01);
    EXPECT_EQ(scannerDistanceForQuality(0.1), 1e30);
}

TEST_F(ShipAI, ACloakRequestWaitsUntilTheShipMayCloakAgain) {
    ship->flags.set(ShipState::decloaked);
    ship->MinTimeInSecToRecloak = 10;
    giveOrder(agent, shipPlan("Hide", [](RShipAI&) {
                  return RConcurrent(RCloakShip(), MonitorCloaking());
              }));
    for (const float uncloakedFor : {9.f, 10.f}) {
        ship->uncloakedTime = uncloakedFor;
        shipAITick(ship);
        EXPECT_EQ(agent->mode.has(AgentMode::cloakRequested), uncloakedFor < 10);
    }
}

TEST_F(ShipAI, AShotReachesItsTopSpeedInMidFrame) {
    frame();
    Shot shot;
    shot.direction = {0, 0, 1};
    shot.velocity = {0, 0, 100};
    shot.speed = 100;
    shot.maxSpeed = 150;
    shot.acceleration = 1000;
    UpdatePhotonAI(&shot);
    EXPECT_NEAR(shot.position.z, 0.05 * 125 + 0.05 * 150, 1e-4);
    EXPECT_EQ(shot.speed, 150);
    EXPECT_NEAR(PhotonTimeToCover(shot.position.z, 100, 150, 1000), 0.1, 1e-6);

    shot.maxTurnRate = 1;
    shot.turnAcceleration = 2;
    PhotonSteer(&shot, {1, 0, 0});
    EXPECT_NEAR(shot.direction.x, std::sin(0.2), 1e-5);
}

TEST(ETA, GoesByTheLastFiveSamples) {
    ETA eta;
    eta.addSample(0, 1);
    eta.addSample(120, 1);
    EXPECT_FALSE(eta.estimate());
    for (const double value : {110, 100, 90, 80}) eta.addSample(value, 1);
    EXPECT_EQ(eta.estimate(), 8);
}

}  // namespace
