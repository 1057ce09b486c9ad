// Each child of the fight plan: a situation in which it is chosen, and what it then brings about.
#include "game/ai/agent/conditions.h"
#include "game/ai/combat/fighters.h"
#include "game/ai/motion/bodies.h"
#include "game/ai/motion/emergency.h"
#include "game/ai/order/motionorders.h"
#include "game/ai/order/switches.h"
#include "game/ai/order/warporders.h"
#include "game/ai/warp/warpstate.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/fire.h"
#include "tests/game/ai/fight/arena.h"

namespace {

constexpr DVector sameWay{0, 0, 1}, headOn{0, 0, -1}, crossing{1, 0, 0};

struct Case {
    const char* child;
    DVector foePlace, foeHeading;   // the captain starts at the origin, along z
    std::function<bool()> outcome;  // before the child ends
    double ownSpeed = 0, foeSpeed = 0;
    const char* ownClass = "Allumbrine Cruiser";
    std::function<void()> prepare = [] {};
    double lead = 0.2;  // seconds from there to the order
};

void PrintTo(const Case& each, std::ostream* out) { *out << each.child; }

// Moves both ships, so that the captain has the planet so far below him.
void overPlanet(double height) {
    const DVector place = shipPosition(planet()) + DVector(0, planet()->radius + height, 0);
    shipStorePosition(foe(), shipPosition(foe()) - shipPosition(own()) + place);
    shipStorePosition(own(), place);
}
void nearPlanet() { overPlanet(20000); }

void readyToChase() {
    captain().lastWarpTime = -100;
    orderFollowEnemiesOutOfSystem(&captain(), true);
}

void spendHeavies() {
    for (WeaponMount& mount : own()->weaponGroups[2].mounts) mount.system->charge = 0;
}

void weakenFoe() { foe()->hull->efficiency = 0.4f; }
void ruinDrive() { own()->impulse->efficiency = own()->impulse->maxEfficiency = 0.01f; }

bool chosenIsEnough() { return true; }
bool hasHit() {
    return foe()->lastAttacker == own() ||
           std::ranges::any_of(shipShieldFacings(foe()), [](const Resource* facing) {
               return facing->charge < facing->maxCharge - 25;
           });
}
bool hasFled() { return facing() < -0.5 && speed() > 500; }
bool isNearAndHasHit() { return gap() < 6000 && facing() > 0.9 && hasHit(); }
bool hasReversed() { return speed() < -100; }

std::function<bool()> inOrder(std::function<bool()> first, std::function<bool()> second) {
    return [=, begun = false]() mutable { return (begun |= first()) && second(); };
}

const Case cases[] = {
    {"RetrieveFightersPlan",
     {0, 0, -150000},
     sameWay,
     chosenIsEnough,
     0,
     0,
     "Varkesh Cruiser",
     [] {
         readyToChase();
         launchFighter(own(), 0, fighterFormUp, nullptr);
     },
     3},
    {"LeaveTerrainBeforeWarpingPlan",
     {0, 150000, 0},
     sameWay,
     [] { return shipAxisZ(own()).y > 0.9; },
     0,
     0,
     "Allumbrine Cruiser",
     [] {
         readyToChase();
         overPlanet(9000);
     }},
    {"TurningWarManeuverPlan",
     {4000, 0, 0},
     headOn,
     chosenIsEnough,
     900,
     0,
     "Allumbrine Cruiser",
     [] {
         captain().SetTargetOnly(foe());
         captain().aspectTimer = 11;
     }},
    {"GDDSRamAttackPlan",
     {1000, 0, 6000},
     crossing,
     [] { return gddsGetLevel(own()) > 0 && gap() < 500; },
     0,
     0,
     "Dask Cruiser"},
    {"StickToTargetShipNearPlanetPlan",
     {0, 0, 9000},
     crossing,
     isNearAndHasHit,
     0,
     0,
     "Allumbrine Cruiser",
     nearPlanet},
    {"FlyAwayFromTargetShipNearPlanetPlan",
     {0, 2000, -4000},
     sameWay,
     [] { return gap() > 6000 && shipAxisZ(own()).y > 0; },
     0,
     0,
     "Allumbrine Cruiser",
     nearPlanet},
    {"DiveAtTargetShipNearPlanetPlan",
     {0, 0, 11000},
     crossing,
     inOrder(isNearAndHasHit, [] { return facing() < 0.5; }),
     0,
     0,
     "Allumbrine Cruiser",
     nearPlanet},
    {"CloakFlyToSideDecloakUnloadHeaviesPlan",
     {0, -7000, 17000},
     sameWay,
     inOrder(cloaked, [] { return !cloaked() && shipAxisZ(own()).y < -0.7 && hasHit(); }),
     1000,
     0,
     "Morivanth Cruiser",
     [] {
         own()->uncloakedTime = 100;
         spendHeavies();
     }},
    {"WebCannonAndPummelPlan",
     {0, 0, 5000},
     crossing,
     [] { return foe()->flags2.has(ShipState2::caged); },
     0,
     0,
     "Nolvari Cruiser",
     [] {},
     4},
    {"HighSpeedPotShotsFromDistancePlan",
     {0, 0, 13000},
     crossing,
     inOrder(hasHit, [] { return hasFled() && gap() > 5000; })},
    {"FollowTargetShipDuringInSystemWarpPlan",
     {0, 0, 9000},
     crossing,
     chosenIsEnough,
     0,
     0,
     "Allumbrine Cruiser",
     [] {
         readyToChase();
         aiWarpToLocationInSameSystem(agentOf("Foe"), {400000, 0, 0});
     }},
    {"FollowTargetShipDuringOutSystemWarpPlan",
     {0, 0, 9000},
     crossing,
     chosenIsEnough,
     0,
     0,
     "Allumbrine Cruiser",
     [] {
         readyToChase();
         orderWarpToPlanetInSystem(agentOf("Foe"), "Kelmarr", -1);
     }},
    {"WarpToTargetShipDuringCombat",
     {0, 0, -150000},
     crossing,
     [] { return ShipIsWarping(own()); },
     0,
     0,
     "Allumbrine Cruiser",
     readyToChase},
    {"LookForEnemyNearPlanetPlan",
     {20000, 0, 0},
     crossing,
     [] { return speed() > 300; },
     0,
     0,
     "Allumbrine Cruiser",
     [] {
         nearPlanet();
         foe()->flags.set(ShipState::hidden);
     }},
    {"FlyToDistantShipPlan", {0, 0, 75000}, crossing, [] { return gap() < 71000; }},
    {"AttackFleeingEnemyPlan", {2000, 0, 8000}, sameWay, isNearAndHasHit, 0, 400},
    {"SearchForCloakedShipWhileFightingPlan",
     {0, 0, 20000},
     crossing,
     [] { return captain().mode.has(AgentMode::searchingForCloaked) && speed() > 300; },
     0,
     0,
     "Allumbrine Cruiser",
     [] {
         foe()->flags.set({ShipState::cloaked, ShipState::hidden});
     }},
    {"DiveFullVelPlan", {0, 0, 15000}, crossing, [] { return speed() > 1100 && hasHit(); }},
    {"DiveHalfVelPlan", {0, 0, 15000}, crossing, [] { return speed() > 600 && hasHit(); }},
    {"DiveQuarterVelPlan",
     {0, 0, 15000},
     crossing,
     inOrder([] { return speed() > 1100; }, [] { return speed() < 800 && hasHit(); })},
    {"FightInPlacePlan", {0, 3000, 3500}, crossing, [] { return hasHit() && speed() < 50; }},
    {"SimpleRetreatPlan", {3000, 0, 0}, crossing, hasFled},
    {"FlyAwayFromTargetShipPlan_PId2", {3000, 0, 3000}, crossing, hasFled},
    {"FlyAwayFromTargetShipPlan_PId3", {3000, 0, 3000}, crossing, hasFled},
    {"PolarRetreatPlan", {3000, 500, 0}, sameWay, [] { return shipAxisZ(own()).y < -0.8; }},
    {"HideBehindPlanetPlan",
     {0, 9000, 0},
     crossing,
     [] { return speed() > 500; },
     0,
     0,
     "Allumbrine Cruiser",
     [] {
         overPlanet(45000);
         own()->hull->efficiency = 0.4f;
     }},
    {"FastOrbitAttackPlan",
     {3500, 0, 0},
     {0, 1, 0},
     [] { return shipPosition(own()).z > 2000 && std::abs(facing()) < 0.3 && gap() < 2500; },
     600},
    {"CircleBehindEnemyPlan",
     {0, 0, 4000},
     headOn,
     [] { return vec3Dot(shipAxisZ(foe()), shipVectorTo(own(), foe())) > 0.6 && gap() > 1000; }},
    {"FaceAndFollowPlan",
     {0, 0, 6000},
     headOn,
     [] { return gap() < 2500 && facing() > 0.9; },
     0,
     0,
     "Allumbrine Cruiser",
     [] {
         for (WeaponGroup& group : own()->weaponGroups) group.damage /= 100;
     }},
    {"FaceAndFollowEnemyPlan", {5000, 0, 5000}, crossing, isNearAndHasHit},
    {"TractorChooseTargetPlan",
     {0, 0, 3000},
     headOn,
     [] { return captain().mode.has(AgentMode::fightingTractoring); },
     0,
     0,
     "Allumbrine Cruiser",
     [] { orderTractor(agentOf("Foe"), own()); }},
    {"FaceAndShootPlan2", {4000, 0, 4000}, crossing, hasHit},
    {"MainFightPlan",
     {0, 0, 9000},
     crossing,
     [] { return captain().mode.has(AgentMode::attacking); }},
    {"EmergencyReverseManeuverPlan1",
     {300, 0, -4000},
     sameWay,
     inOrder(hasReversed, [] { return facing() > 0.9; }),
     900,
     900},
    {"EmergencyReverseManeuverPlan2", {300, 0, -5000}, sameWay, hasReversed, 900, 900},
    {"EmergencyStopManeuverPlan1",
     {3000, 0, -3000},
     sameWay,
     [] { return speed() < 100 && facing() > -0.3; },
     900,
     600},
    {"TractorAndPummelSubPlan",
     {0, 0, 4000},
     crossing,
     [] { return foe()->tractorHolder == own(); },
     0,
     0,
     "Allumbrine Cruiser",
     weakenFoe},
    {"TractorAndPummelSubPlanB",
     {0, 0, 4000},
     crossing,
     [] { return foe()->tractorHolder == own(); },
     0,
     0,
     "Allumbrine Cruiser",
     weakenFoe},
    {"LastStandPlan", {0, 0, 4000}, crossing, hasHit, 0, 0, "Allumbrine Cruiser", ruinDrive},
    {"BoardingPartyAttackResourcePlan",
     {0, 0, 3000},
     crossing,
     chosenIsEnough,
     0,
     0,
     "Allumbrine Cruiser",
     [] {
         for (Resource* facing : shipShieldFacings(foe())) shieldSetStrength(facing, 1e6);
         foe()->hull->efficiency = 0.3f;
     }},
    {"EvadePlan",
     {3000, 0, 0},
     crossing,
     [] { return captain().mode.has(AgentMode::fleeing) && speed() > 300; },
     0,
     0,
     "Allumbrine Cruiser",
     [] {
         SetAIDifficulty(0);
         for (const char* line : {"begin", "Hull < 2", "end"})
             ParseConditionLine(own(), own()->fleeConditions, line);
     }},
};

class FightChild : public testing::TestWithParam<Case> {};

TEST_P(FightChild, IsChosenAndDoesItsWork) {
    const Case& each = GetParam();
    Story story(duellists(each.ownClass, each.foePlace));
    story.then([&] {
        SetAIDifficulty(1);
        setOff(own(), {}, sameWay, each.ownSpeed);
        setOff(foe(), each.foePlace, each.foeHeading, each.foeSpeed);
        each.prepare();
    });
    story.wait(each.lead);
    story.then([&] {
        favor(each.child);
        orderAttack(&captain(), foe());
    });
    story.until("the choice", 20, [&] { return runs(each.child); });
    story.until("the outcome", 40, [&, outcome = each.outcome] {
        if (outcome()) return true;
        EXPECT_TRUE(runs(each.child)) << "it has ended before, at a gap of " << gap();
        return false;
    });
    story.run();
}

INSTANTIATE_TEST_SUITE_P(All, FightChild, testing::ValuesIn(cases),
                         [](const auto& each) { return std::string(each.param.child); });

}  // namespace
