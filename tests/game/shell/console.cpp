#include "game/shell/console/console.h"

#include "base/text.h"
#include "game/ai/agent/hooks.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/agent/squadron.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/lookup.h"
#include "game/ai/order/statbattle.h"
#include "game/ai/order/statmodel.h"
#include "game/core/teams.h"
#include "game/ship/flight/target.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

class Console : public testing::Test {
protected:
    // The player flies "Own", whose target is "Foe".
    void play(const std::function<void()>& test) {
        Stage stage(Stage::Source{R"(
            include "shared/space.script"
            critical proc put(class, name, team, x) {
                var ship = loadshipat(class, x, 0, -60000)
                shipname(ship, name)
                shipSetJamTeam(ship, team)
                return ship
            }
            critical proc begin {
                openSpace()
                var own = put("Varkesh Cruiser", "Own", 1, 0)
                put("Dask Cruiser", "Foe", 2, 9000)
                put("Dask Cruiser", "Escort One", 1, -9000)
                moveto(own, "Kelmarr", -1)
                moveto(findobj("Foe"), "Kelmarr", -1)
                moveto(findobj("Escort One"), "Kelmarr", -1)
                board(own)
            }
            begin()
            while 1 { wait 1000 })"});
        stage.at(0.5, [&] {
            own = shipListFindByName("own");
            foe = shipListFindByName("foe");
            escort = shipListFindByName("escort one");
            ASSERT_TRUE(own && foe && escort);
            shipSetTargetObject(own, foe);
            test();
        });
        stage.endAt(1);
        EXPECT_EQ(stage.run().failure, "");
    }

    // A '$' in the line stands for the ship.
    static bool type(std::string line, const Ship* ship = nullptr) {
        if (const size_t at = line.find('$'); at != line.npos) line.replace(at, 1, numberOf(ship));
        return aiConsoleCommand(line);
    }
    static std::string numberOf(const Ship* ship) {
        int number = 1;
        while (shipListFindByNumber(number) != ship) ++number;
        return std::to_string(number);
    }
    std::string planAfter(const std::string& line, const Ship* ship = nullptr) {
        type("stop");
        type(line, ship);
        const std::string plan = GetShipCurrentPlanName(own);
        shipAITick(own);
        return plan;
    }
    static void expectNear(const DVector& is, const DVector& wanted, double within = 1e-3) {
        EXPECT_LT(vec3dLength(is - wanted), within) << is.x << ' ' << is.y << ' ' << is.z;
    }

    Ship *own = nullptr, *foe = nullptr, *escort = nullptr;
};

struct Row {
    const char *lines, *plan;  // the lines are separated by commas
    const char* withoutShip = "Stop";
};

const Row aboutShips[] = {
    {"attack $,a $,attackeng $,attackimpulse $,attackwarp $", "FightPlan"},
    {"attackInitiallyCloaked $,aic $", "CloakFlyToShipDecloakUnloadWeaponsPlan"},
    {"BlowUpNearEnemy $,bune $", "BlowUpNearEnemyPlan"},
    {"board $", "BoardShipThenLoiterPlan"},
    {"buzzaroundship $,bas $", "BuzzAroundShipThenPointPlan"},
    {"camerafollow $,cf $", "CameraFollowPlan"},
    {"CrashIntoShip $,cis $", "FollowShipPlan"},
    {"DefendShip $,ds $", "DefendTargetEscortPlan"},
    {"dumbattack $,da $", "DumbAttackPlan"},
    {"faceandfollow $,faf $", "FaceAndFollowEnemyPlan"},
    {"faceandshoot $,fas $", "FaceAndShootPlan"},
    {"fleeship $", "FleeShipPlan"},
    {"FlyToShipThenAIOff $,ftstaio $", "FlyToShipThenAIOffPlan"},
    {"followandshoot $", "FollowAndShootPlan"},
    {"follow $,f $", "FollowShipEvenIntoWarpPlan"},
    {"fptlf $,fpt $,FPBRA $,rif $ 0 0 -900", "FollowShipPlan2"},
    {"GDDSRamAttack $,gra $", "GDDSRamAttackPlan"},
    {"hidebehindplanet $,hbp $", "HideBehindPlanetPlan"},
    {"orbitship $", "Orbit"},
    {"PolarRetreat $,pr $", "PolarRetreatPlan"},
    {"ramattack $,ra $", "RamAttackPlan"},
    {"SearchForCloakedShip $,sfcs $", "SearchForCloakedShipPlan"},
    {"shootat $", "JustShootPlan"},
    {"shootphaser1xat $", "ShootPhaser1xPlan"},
    {"shootphoton1xat $", "ShootPhoton1xPlan"},
    {"sasabu $,sasabu $ 1 20", "SpinAndShootAndBlowUpPlan", "SpinAndShootAndBlowUpPlan"},
    {"sas $,sas $ 0.5", "SpinAndShootPlan", "SpinAndShootPlan"},
    {"stickto $", "JustStickToTargetShipPlan"},
    {"stopandface $,saf $", "StopAndFacePlan"},
    {"tf1 $", "TractorFightPlan"},
    {"TractorAndPummel $,tap $", "TractorAndPummelPlan"},
    {"tagtp $ 0 0 0", "TractorAndGoToPointPlan"},
    {"tractor $", "TractorPlan"},
    {"transport $", "TransportToShipPlan"},
    {"waitinorbit $", "WaitInOrbitPlan"},
    {"wait $,waitafar $", "WaitPlan", "WaitPlan"},
    {"web $", "WebShipPlan"},
    {"xfollow $ 5000 0,xf $ 5000 0,xfollow $,xf $", "XFollowPlan"},
    {"ShipOrbitShip $", "ShipOrbitShipPlan"},
    {"wts $", "GoToPlan"},  // too near for a warp
};

const Row aboutTheTarget[] = {
    {"attack,ATTACK t,attack target", "FightPlan"},
    {"BoardingPartiesAttackResources,bpar", "BoardingPartyAttackResourcePlan"},
    {"CloakFlyToSideDecloakUnloadHeavies,cftsduh", "CloakFlyToSideDecloakUnloadHeaviesPlan"},
    {"FlyAwayFromTargetShip,faft", "FlyAwayFromTargetShipPlan"},
    {"DiveAtTargetShipNearPlanet,datnp", "DiveAtTargetShipNearPlanetPlan"},
    {"FlyAwayFromTargetShipNearPlanet,faftnp", "FlyAwayFromTargetShipNearPlanetPlan"},
    {"StickToTargetShipNearPlanet,sttnp", "StickToTargetShipNearPlanetPlan"},
    // The helmsman waits for the player's next target.
    {"HelmsmanFollowTarget,hft", "HelmsmanFollowTargetPlan", "HelmsmanFollowTargetPlan"},
    {"HelmsmanOrbitTarget,hot", "HelmsmanOrbitEnemyPlan", "HelmsmanOrbitEnemyPlan"},
    {"ShipOrbitAndFaceShip,soafs", "ShipOrbitAndFaceShipPlan"},
    {"cameraflyby 1 2 3,cfb 1 2 3", "CameraFlyByPlan", "CameraFlyByPlan"},
};

const Row alone[] = {
    {"blindlyshoot", "BlindlyShootPlan"},
    {"buzzaroundpoint 1 2 3,bap 1 2 3", "BuzzAroundPointPlan"},
    {"camerapan 0 0 1 0 0 0 1 0 0 2,cpan 0 0 0 1 0 0 2", "CameraPanPlan"},
    {"coastthenstop,cts", "CoastThenStopPlan"},
    {"dt The_Tailings 5000 9000 1 0 0", "DefendAsteroidBeltLoiterPlan"},
    {"lt the_tailings", "LeaveTerrainPlan"},
    {"liab The_Tailings", "LoiterInAsteroidBeltPlan"},
    {"LookForEnemyNearPlanet,lfenp", "LookForEnemyNearPlanetPlan"},
    {"flee", "FleeEnemiesPlan"},
    {"flyindirection 0 0 1 90,fid 0 0 1 90", "FlyInDirectionPlan"},
    {"goto 1 2 3,  goto1 +2.5 -3e2 and more", "GoToPlan"},
    {"goaroundenemiesto 1 2 3,gaeto 1 2 3", "GoToPtAvoidingEnemiesPlan"},
    {"gfamto,gfaae,gcf,gwoh,tailgunner", "AIGunnerPlan"},
    {"hem", "HelmsmanEvasiveManeuversPlan"},
    {"hmc", "HelmsmanMaintainCoursePlan"},
    {"sipas 0.5", "SpinInPlaceAndShootPlan"},
    {"stopthenoff,sto", "StopThenAIOff"},
    {"xstop", "XStop"},
    {"off,vel 0 0 90", ""},
    {"wtpias Orrowen -1", "WarpToPlanetInAnotherSystemPlan"},
    {"wtpiss 1", "WarpToPlanetInSameSystemPlan"},
    {"wtlias Orrowen 0 0 9e5", "WarpToLocationInAnotherSystemPlan"},
    {"wtliss 0 9e5 0", "WarpToLocationInSameSystemPlan"},
    {"Goto 1 2 3,goto 1 2,goto nan 0 0,goto 1e99 0 0,attack T,attack self,attack 0,sas,,%s%n,"
     "dt The_Tailings 1 2 3 4,lt Nowhere,wtlias 99 Orrowen 0 0 "
     "0,abag,warp,disable,loc,rad,#,gv,dir,"
     "wir,nodeusage "
     "now,dc,dcmt,dd,ddmt,drp,dp,DumpResourceTreePowerUsageMyTarget,c,cp,crew,jt,jtmt,"
     "jtna,jtst,so,sm 44,sm -1,tractor off,gbp,lf 9,lf 9 1 Nobody",
     "Stop"},
};

TEST_F(Console, EachOrderBringsItsPlanAndBearsAMissingShip) {
    play([&] {
        const auto expectPlans = [&](std::span<const Row> rows, const Ship* ship,
                                     const char* Row::*plan) {
            for (const Row& row : rows)
                for (const std::string_view line : textSplit(row.lines, ',')) {
                    if (shipIsValid(foe)) shipSetTargetObject(own, foe);
                    EXPECT_EQ(planAfter(std::string(line), ship), row.*plan) << line;
                }
        };
        expectPlans(aboutTheTarget, nullptr, &Row::plan);
        expectPlans(aboutShips, foe, &Row::plan);
        expectPlans(alone, nullptr, &Row::plan);
        shipDelete(foe);
        expectPlans(aboutTheTarget, nullptr, &Row::withoutShip);
        expectPlans(aboutShips, nullptr, &Row::withoutShip);
    });
}

TEST_F(Console, EarlierRowsTakeTheLineFirst) {
    play([&] {
        RShipAI* agent = GetOrMakeShipAI(own);
        type("learn off");
        EXPECT_FALSE(agent->learns);
        type("Learn off");
        EXPECT_TRUE(agent->learns);
        EXPECT_TRUE(type("learn nothing"));
        EXPECT_TRUE(agent->learns);

        type("as escort_one");
        type("asd 1234");
        EXPECT_EQ(agent->avoidedShip, escort);
        EXPECT_EQ(agent->avoidDistance, 1234);

        type("j 7");
        EXPECT_EQ(shipGetPlayer(), foe);
        shipDismissTarget(foe);
        type("j 7");
        EXPECT_EQ(foe->team, 7);
        EXPECT_FALSE(type("j"));
    });
}

TEST_F(Console, PlacesAndTurnsTheShipAtOnce) {
    play([&] {
        type("xg 9000 0 -50000");
        type("zp t");
        expectNear(shipAxisZ(own), {0, 0, -1});
        type("xrgoto 0 0 1000");
        expectNear(shipPosition(own), {9000, 0, -51000});
        type("yp 1 0 0");
        expectNear(shipAxisY(own), {1, 0, 0});
        EXPECT_FALSE(type("zp Escort_One"));

        shipSetSubtarget(own, foe->warp);
        type("jtst");
        EXPECT_NEAR(shipGapDistance(own, foe), 3000, 1);
        expectNear(shipAxisZ(own), shipVectorTo(own, foe));

        type("cf2 0 100 -900");
        EXPECT_EQ(GetShipCurrentPlanName(shipGetCameraShip()), "CameraFollowPlan2");

        type("swc 8000");
        const Ship *camera = shipGetCameraShip(), *first = shipGetNext(camera);
        EXPECT_EQ(shipGetPlayer(), camera);
        expectNear(shipAxisZ(camera), {0, -1, 0});
        expectNear(shipPosition(shipGetNext(first)), {4000, 0, 0});
        EXPECT_EQ(GetShipCurrentPlanName(first), "WarpToPlanetInAnotherSystemPlan");
    });
}

TEST_F(Console, MakesTeamsSquadronsWingmenAndBattles) {
    play([&] {
        teamSetRelationship(1, 2, teamNeutral);
        type("mjte $ 9", foe);  // a ship of another team counts before the pair
        EXPECT_EQ(teamGetRelationship(2, 1), teamEnemy);
        type("mjtf Foe");
        EXPECT_EQ(teamGetRelationship(1, 2), teamFriend);
        type("MakeJamTeamsFriends 5 4");
        EXPECT_EQ(teamGetRelationship(4, 5), teamFriend);
        type("mjte 0 4");
        type("mjtf 0 4");
        EXPECT_EQ(teamGetRelationship(4, 0), teamEnemy);

        EXPECT_FALSE(type("createsquadron $", own));
        EXPECT_FALSE(type("stopsquadron"));
        type("createsquadron $ " + numberOf(escort), own);
        EXPECT_TRUE(type("stopsquadron"));
        UpdateSquadronAIs();
        EXPECT_EQ(GetShipCurrentPlanName(escort), "Stop");

        type("mwom Escort_One");
        type("amt Escort_One");
        EXPECT_EQ(GetShipCurrentPlanName(escort), "FightPlan");

        type("sbnew 3");
        type("sbsideb 3");
        AICommandConsole(foe, "sbsidea 3");
        EXPECT_FALSE(type("sbtd 3"));
        type("sbtd 3 0.5");
        type("sbstartstat 3");
        EXPECT_EQ(statBatFind(3)->timeDilation, 0.5);
        EXPECT_EQ(foe->team, 0);
        EXPECT_TRUE(foe->flags2.has(ShipState2::inStatisticalBattle));
    });
}

}  // namespace
