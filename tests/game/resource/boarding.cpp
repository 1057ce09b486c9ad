#include "game/core/teams.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/ship/life/death.h"
#include "game/ship/lifecycle.h"
#include "game/ship/load/shipdefaults.h"
#include "game/ship/shipcallbacks.h"
#include "game/ship/show/effects.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/statistics.h"
#include "tests/support/testship.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using Counts = std::array<int, 4>;

std::vector<uint32_t> codes;  // that the boarded callbacks got

// The enemy lies dead ahead with its shields down, and its defenders can't fight back.
class Boarding : public ShipTest {
protected:
    Boarding() {
        codes.clear();
        shipAddBoardedCallback(
            [](Ship*, Ship*, int code) { codes.push_back(static_cast<uint32_t>(code)); });
        shipDefaults().SensorThresholdForTransporters = 0;
        home->target = TargetRecord{.type = TargetType::ship, .ship = enemy, .object = {}};
        enemy->MaxEnemies = 100;
        enemy->BoardingPartyOffenseMultiplier = 0;
        for (Resource* system : {enemy->ShieldAft, enemy->security, home->ShieldFore})
            resourceDeactivate(system);
        runSystems();
    }

    BoardingParty* aboard() { return FindBoardingParty(home, enemy); }
    BoardingParty* landed(Counts people, std::vector<std::string> targets) {
        BoardingParty* const party = AddBoardingParty(home, enemy);
        party->people.count = people;
        party->targets = std::move(targets);
        return party;
    }

    Ship *home = addCruiser("Ember", {}, 1), *enemy = addCruiser("Fang", {0, 0, 3000}, 2);
    BoardingParty& marines = *home->security->marines;
};

TEST_F(Boarding, TheBeamFadesWithDistanceAndNeedsAGapInTheShields) {
    for (auto [distance, strength] :
         {std::pair{3000.f, 1.0}, {10000, 0.75}, {15000, 0.5}, {15001, 0.00001}}) {
        objectSetPosition(enemy->object, 0, 0, distance);
        EXPECT_DOUBLE_EQ(TransporterStrength(home->transporter, enemy), strength) << distance;
    }
    using enum Transportable;
    EXPECT_EQ(IsTransportable(enemy, home).result, beamTooWeak);
    objectSetPosition(enemy->object, 0, 0, 10000);
    EXPECT_EQ(IsTransportable(enemy, home).result, yes);
    objectSetPosition(enemy->object, 0, 0, -3000);  // its open stern points away
    EXPECT_EQ(IsTransportable(enemy, home).result, targetShieldsUp);
    objectSetPosition(enemy->object, 3000, 0, 0);
    EXPECT_EQ(IsTransportable(enemy, home).result,
              targetShieldsUp);  // a gap elsewhere doesn't help
    resourceDeactivate(enemy->ShieldPort);
    runSystems();
    EXPECT_EQ(IsTransportable(enemy, home).result, ownShieldUp);
    EXPECT_EQ(IsTransportable(enemy, home).facing, home->ShieldStarboard);
    shipDefaults().SensorThresholdForTransporters = 1000;
    EXPECT_EQ(IsTransportable(enemy, home).result, outOfRange);
    enemy->team = home->team;
    EXPECT_EQ(IsTransportable(enemy, home).result, unboardable);
    enemy->team = 2;
    EXPECT_NE(IsTransportable(enemy, home).result, unboardable);
    shipStartExplosion(enemy);
    EXPECT_EQ(IsTransportable(enemy, home).result, unboardable);
}

TEST_F(Boarding, MarinesGoOverInGroupsAndAllComeBack) {
    marines.people.count[0] = 25;
    MarinesBeamOver(home->security, -1);
    runSystems(5.9);
    EXPECT_EQ(aboard(), nullptr);
    runSystems(12.5);
    EXPECT_THAT(codes, ElementsAre(0x5000000A, 0x4000000A, 0x40000005));
    EXPECT_EQ(MarinesGetTransitCount(&marines), 0);
    ASSERT_NE(aboard(), nullptr);
    EXPECT_EQ(aboard()->targets.back(), "Bridge");

    codes.clear();
    aboard()->people.count = {12, 2, 0, 1};
    MarinesBeamBack(home->security);
    runSystems(12.5);
    EXPECT_THAT(codes, ElementsAre(0x3000000A, 0x30000005));
    EXPECT_EQ(marines.people.count, (Counts{12, 2, 0, 1}));
    EXPECT_EQ(aboard(), nullptr);
}

TEST_F(Boarding, WhoeverIsSentDuringARetrievalStaysUntilTheNext) {
    switchOn(home->ShieldFore);
    marines.people.count[0] = 5;
    landed({20}, {"Warp"});
    MarinesBeamBack(home->security);
    runSystems(3);
    MarinesBeamOver(home->security, -1);
    runSystems(9.5);
    ASSERT_NE(aboard(), nullptr);
    EXPECT_EQ(aboard()->people.count, (Counts{5}));
    EXPECT_EQ(marines.people.count, (Counts{20}));

    MarinesBeamBack(home->security);
    runSystems(3);
    aboard()->people.count = {5, 6};
    runSystems(10);
    EXPECT_EQ(marines.people.count, (Counts{25, 6}));
    EXPECT_EQ(aboard(), nullptr);
}

TEST_F(Boarding, CasualtiesFollowTheLastWhoCouldFight) {
    MarinesScheduleBattle(enemy, landed({10, 15, 0, 0}, {"Warp"}));
    marines.people.count = {};
    MarinesBeamBack(home->security);
    runSystems(18.5);
    EXPECT_EQ(marines.people.count, (Counts{10, 15, 0, 0}));
    EXPECT_EQ(aboard(), nullptr);

    // The gunner would spare the ship for as long as they lie there.
    MarinesScheduleBattle(enemy, landed({0, 5, 0, 0}, {"Warp"}));
    MarinesBeamBack(home->security);
    resourceDeactivate(home->transporter);
    runSystems(6);
    EXPECT_EQ(aboard(), nullptr);

    MarinesScheduleBattle(enemy, landed({0, 5, 0, 0}, {"Warp"}));
    MarinesBeamBack(home->security);
    shipDelete(home);
    runSystems(6);
    EXPECT_TRUE(enemy->boardingParties.empty());
}

TEST_F(Boarding, TheOwnShieldDropsForTheBeamAndAlwaysComesBack) {
    const std::function<void()> endings[] = {
        [] {},
        [this] { MarinesCancelTransport(&marines); },
        [this] { MarinesBeamOver(home->security, 0); },
        [this] { home->flags2.set(ShipState2::caged); },
        [this] { shipDelete(enemy); },
    };
    shipStorePlayer(home);
    switchOn(home->ShieldFore);
    for (const auto& end : endings) {
        SCOPED_TRACE(&end - endings);
        home->flags2.clear(ShipState2::caged);
        runSystems(1);
        MarinesBeamOver(home->security, 2);
        runSystems(6.5);
        EXPECT_FALSE(resourceIsOnline(home->ShieldFore));
        ASSERT_NE(aboard(), nullptr);
        EXPECT_TRUE(aboard()->flags.has(PartyFlag::transportFinished));
        end();
        runSystems(6.5);
        EXPECT_TRUE(resourceIsOnline(home->ShieldFore));
        EXPECT_FALSE(marines.transport);
    }
}

TEST_F(Boarding, ABlockedTransportWaitsAndMakesNoEmptyParty) {
    enemy->MaxEnemies = 0;
    MarinesBeamOver(home->security, 5);
    runSystems(7);
    enemy->MaxEnemies = 2;
    switchOn(enemy->ShieldAft);
    runSystems(12);
    EXPECT_TRUE(enemy->boardingParties.empty());
    resourceDeactivate(enemy->ShieldAft);
    runSystems(12);
    EXPECT_THAT(codes, ElementsAre(0x50000002));
    EXPECT_EQ(MarinesGetTransitCount(&marines), 3);
}

TEST_F(Boarding, TheWeakestBeamLosesMarinesButFinishes) {
    objectSetPosition(enemy->object, 0, 0, 10000);
    marines.people.count[0] = 100;
    MarinesBeamOver(home->security, -1);
    runSystems(100, 0.5);
    EXPECT_FALSE(marines.transport);
    EXPECT_GT(marines.people.count[3], 0);
    ASSERT_NE(aboard(), nullptr);
    EXPECT_EQ(aboard()->people.count[0] + marines.people.count[3], 100);
}

TEST_F(Boarding, OneNamedTargetIsFollowedByTheDefaults) {
    SetShipSabotageTargets(home, std::array{std::string("shields")});
    EXPECT_THAT(marines.targets,
                ElementsAre("shields", "Warp", "Medical", "Impulse", "Life Support", "Auxiliary",
                            "Tractor Beam", "Security", "Transporter", "Cloak", "Bridge"));
    SetShipSabotageTargets(home, std::array{std::string("Sensors")});
    EXPECT_EQ(marines.targets.back(), "Cloak");
}

TEST_F(Boarding, BothSidesStrikeAndTheMilitiaDrawsTheFire) {
    switchOn(enemy->security);
    runSystems();
    enemy->militia = PeopleCreate();
    enemy->militia->count[0] = 2000;
    shipGetMarines(enemy)->count[0] = 1000;
    enemy->Legendary = Officer::security;
    BoardingParty* party = landed({1000}, {});
    EXPECT_TRUE(BoardingPartyFight(enemy, party));
    EXPECT_NEAR(1000 - party->people.count[0], 1540 * 1.5 * 0.04, 11);
    EXPECT_NEAR(2000 - enemy->militia->count[0], 40 * 4 * 8 / 9.0, 16);
    EXPECT_NEAR(1000 - shipGetMarines(enemy)->count[0], 40 / 9.0, 2);
    EXPECT_EQ(damageStatsSum(enemy, home, tallyBoarders | 0x4003), party->people.count[3]);
}

TEST_F(Boarding, SaboteursWorkDownTheirListAndCaptureTheShip) {
    enemy->BoardingPartyOffenseMultiplier = 1;
    shipGetMarines(enemy)->count = {};
    shipStorePlayer(home);
    MarinesScheduleBattle(enemy, landed({120}, {"Teapot", "Warp", "Bridge"}));
    runSystems(5.5);
    EXPECT_FLOAT_EQ(enemy->warp->efficiency, 0.4f);
    enemy->bridge->flags.set(ResourceFlag::noRecharge);
    runSystems(10);
    EXPECT_TRUE(enemy->warp->has(ResourceFlag::destroyed));
    EXPECT_EQ(enemy->bridge->charge, 40);
    runSystems(5);
    EXPECT_THAT(codes, ElementsAre(0x80000000 | 120, 0x30000000));
    EXPECT_EQ(enemy->crew->count, (Counts{75, 0, 0, 25}));
    EXPECT_TRUE(enemy->flags.has(ShipState::friendly));
}

TEST_F(Boarding, TheVictorsHoldTheBridgeAndTheirFriendsFightNoMore) {
    constexpr int allied = 7;
    teamSetRelationship(allied, home->team, teamFriend);
    Ship* const friendly = addCruiser("Ash", {0, 0, 6000}, allied);
    landed({50}, {"Bridge"});
    BoardingParty* const friends = AddBoardingParty(friendly, enemy);
    friends->people.count = {20, 1, 0, 2};
    friends->targets = {"Bridge"};
    AddBoardingParty(enemy, home)->people.count = {5};  // who have lost their own ship now
    shipGetMarines(enemy)->count = {};
    enemy->bridge->charge = 0;
    MarinesBeamOver(home->security, 1);
    MarinesOnArrival(enemy, aboard());
    EXPECT_TRUE(home->boardingParties.empty());
    EXPECT_EQ(MarinesGetTransitCount(&marines), 0) << "a friendly ship can't be boarded";
    EXPECT_EQ(enemy->bridge->charge, enemy->bridge->maxCharge);
    EXPECT_EQ(shipGetMarines(enemy)->count, (Counts{70, 1, 0, 2}));
    EXPECT_TRUE(enemy->boardingParties.empty());
    EXPECT_THAT(codes, ElementsAre(0x30000000, 0x80000000 | 70, 0x30000000));
}

TEST_F(Boarding, TheFallenStayOnTheRollOfTheirShip) {
    marines.people.count = {9, 0, 0, 1};
    MarinesOnArrival(enemy, landed({0, 3, 1, 2}, {"Warp"}));
    EXPECT_EQ(marines.people.count, (Counts{9, 0, 0, 7}));
    landed({20, 1}, {"Warp"});
    MarinesBeamOver(home->security, -1);
    shipDie(enemy, -1);
    effectsFreeAll();  // the blast's light
    runSystems(7);
    EXPECT_EQ(marines.people.count, (Counts{9, 0, 0, 28}));
    EXPECT_TRUE(enemy->boardingParties.empty());
}

TEST_F(Boarding, AnEnemyCanCaptureAShipWithoutSecurity) {
    shipStorePlayer(addShip("Player"));
    teamSetRelationship(0, home->team, teamEnemy);
    enemy->security = nullptr;
    enemy->bridge->charge = 0;
    MarinesOnArrival(enemy, landed({5}, {"Bridge"}));
    EXPECT_THAT(codes, ElementsAre(0x80000000, 0x30000000));
    EXPECT_FALSE(enemy->flags.has(ShipState::friendly));
}

TEST_F(Boarding, PartiesSurviveTheirHomeAndACallbackThatFreesThem) {
    MarinesScheduleBattle(enemy, landed({5}, {"Warp"}));
    MarinesBeamBack(home->security);
    shipDelete(home);
    runSystems(7);
    EXPECT_EQ(enemy->boardingParties.size(), 1u);
    shipAddDamageCallback(
        [](Ship* ship, DamageKind, float, Ship*) { BoardingPartyFreeList(ship); });
    runSystems(12);
    EXPECT_TRUE(enemy->boardingParties.empty());
}

}  // namespace
