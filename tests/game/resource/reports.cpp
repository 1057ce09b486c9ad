// What the player's officers say. No line has a file here, so each is missed whenever it is queued.
#include "base/log.h"
#include "game/core/netstate.h"
#include "game/core/peers.h"
#include "game/core/teams.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/resource/transporter.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/breakdown.h"
#include "game/ship/life/death.h"
#include "game/ship/systems/activation.h"
#include "game/sound/sfx.h"
#include "game/sound/soundlib.h"
#include "game/weapon/effects/tractor.h"
#include "game/weapon/effects/tractorsounds.h"
#include "game/world/galaxy/locations.h"
#include "game/zrnet/sync/boarding.h"
#include "game/zrnet/sync/sync.h"
#include "game/zrnet/sync/wire.h"
#include "platform/directsound.h"
#include "tests/support/testship.h"

#include <gmock/gmock.h>
#include <regex>

namespace {

using testing::ElementsAre;

class CrewReports : public ShipTest {
protected:
    CrewReports() {
        EXPECT_EQ(soundInit(-1, 4, 4096, 4096, 22050), 0);
        folder.put("sounds.dat", "");
        EXPECT_EQ(sfxLoadTables(), sfxDone);
        said.clear();
        logSetOptionalTest([](std::string_view missing) {
            const std::string text(missing);
            std::smatch line;
            if (std::regex_search(text, line, std::regex("(secu|med|sci|weap)\\d\\d")))
                said.push_back(line[0]);
            return false;
        });
        shipStorePlayer(player);
    }
    ~CrewReports() override {
        logSetOptionalTest(nullptr);
        sfxUnloadTables();
        soundClose();
    }

    void board(Ship* from, Ship* to) {
        from->target = TargetRecord{.type = TargetType::ship, .ship = to, .object = {}};
        resourceDeactivate(shipGetShieldFacing(from, to));
        MarinesBeamOver(from->security, 10);
    }

    OpenDataFolder folder;
    SoundMixer mixer;
    Installed<DirectSound> installedMixer{mixer};
    Ship *player = addCruiser("Ember", {}, 1), *enemy = addCruiser("Fang", {0, 0, 3000}, 2);
    static inline std::vector<std::string> said;
};

TEST_F(CrewReports, APlainTractorBeamIsToldWhenItHoldsAndWhenItLetsGo) {
    Ship* const escort = addCruiser("Spark", {0, 3000, 3000}, 1);
    const auto target = [this](Ship* ship) {
        enemy->target = TargetRecord{.type = TargetType::ship, .ship = ship, .object = {}};
    };
    const auto holdAndTurnTo = [&](Ship* held, Ship* next) {
        target(held);
        tractorEngageEffects(enemy, nullptr);
        tractorEngage(enemy, held, nullptr);
        target(next);
        tractorRelease(enemy);
    };
    holdAndTurnTo(escort, player);
    EXPECT_TRUE(said.empty());
    holdAndTurnTo(player, escort);
    EXPECT_THAT(said, ElementsAre("weap00", "weap02"));
}

TEST_F(CrewReports, TheDoctorWarnsAtATenthAndAQuarter) {
    PeopleTransfer(enemy->crew.get(), PeopleKind::healthy, PeopleKind::dead, 50);
    PeopleTransfer(player->crew.get(), PeopleKind::healthy, PeopleKind::wounded, 9);
    EXPECT_TRUE(said.empty());
    PeopleTransfer(player->crew.get(), PeopleKind::healthy, PeopleKind::wounded, 1);
    EXPECT_THAT(said, ElementsAre("med03"));
    PeopleTransfer(player->crew.get(), PeopleKind::healthy, PeopleKind::dead, 15);
    EXPECT_THAT(said, ElementsAre("med03", "med04"));
}

TEST_F(CrewReports, AScientistWarnsOfACoreThatBreaksWithinReach) {
    spaceStoreLocation({});
    for (const float hullClass : {2, 20}) {
        EXPECT_TRUE(said.empty());
        Ship* const ship = addCruiser("Spark", {0, 0, 3000}, 2);
        ship->HullClass = hullClass;
        ship->generators[0]->ratedOutput = 10;
        shipStartCoreBreach(ship, true, 60);
    }
    EXPECT_THAT(said, ElementsAre("sci01"));
}

TEST_F(CrewReports, OurMarinesLandAreOutmatchedAndFall) {
    shipGetMarines(enemy)->count[0] = 150;
    board(player, enemy);
    runSystems(25, 0.5);
    EXPECT_THAT(said, ElementsAre("secu08", "secu03", "secu11", "secu12"));
}

TEST_F(CrewReports, OurMarinesWhoFallAtOnceDontAskForMore) {
    shipGetMarines(enemy)->count[0] = 500;
    board(player, enemy);
    runSystems(25, 0.5);
    EXPECT_THAT(said, ElementsAre("secu08", "secu03", "secu12"));
}

TEST_F(CrewReports, OurMarinesAreLostWithAShipThatBursts) {
    board(player, enemy);
    runSystems(7, 0.5);
    ASSERT_TRUE(FindBoardingParty(player, enemy));
    shipStartExplosion(enemy);
    EXPECT_EQ(said.back(), "secu12");
}

TEST_F(CrewReports, OurMarinesAreOutmatchedWhileTheOthersCantFollow) {
    shipGetMarines(enemy)->count[0] = 15;
    player->MarineGroupSize = 5;
    board(player, enemy);
    runSystems(7, 0.5);
    resourceActivate(shipGetShieldFacing(player, enemy));
    runSystems(12, 0.5);
    EXPECT_THAT(said, ElementsAre("secu08", "secu04", "secu11"));
}

TEST_F(CrewReports, ATransportThatAWebBreaksOffEndsQuietly) {
    board(player, enemy);
    enemy->flags2.set(ShipState2::caged);
    runSystems(7, 0.5);
    EXPECT_FALSE(FindBoardingParty(player, enemy));
    EXPECT_TRUE(said.empty());
}

// The fight is on its owner's machine, which only tells how it has ended.
TEST_F(CrewReports, OurMarinesReportFromAPeersShipToo) {
    netState().gameActive = true;
    peersInstall(&netPeers());
    std::vector<Packet> sent;
    netDivertMessages([&sent](int, const Packet& packet) { sent.push_back(packet); });
    enemy->netId = 0x01000001;
    player->netId = 1;
    shipGetMarines(enemy)->count[0] = 150;
    board(player, enemy);
    runSystems(25, 0.5);
    EXPECT_THAT(said, ElementsAre("secu08", "secu03", "secu11"));
    Outgoing(NetMessage::systemDestroyed).system(enemy->warp).flag(false).toAll();
    netDispatchSyncMessage(sent.back());
    EXPECT_EQ(said.back(), "secu13");

    const auto endParty = [&] {
        netSendBoardingRemoved(enemy, FindBoardingParty(player, enemy));
        ASSERT_FALSE(sent.empty());
        netDispatchSyncMessage(sent.back());
    };
    // Friends of theirs have taken the ship, and they are its crew now.
    enemy->team = player->team;
    endParty();
    EXPECT_FALSE(FindBoardingParty(player, enemy));
    EXPECT_EQ(said.back(), "secu14");
    EXPECT_EQ(shipGetMarines(player)->count[3], 0);

    enemy->team = 2;
    teamSetRelationship(player->team, enemy->team, teamEnemy);
    AddBoardingParty(player, enemy)->people.count[0] = 5;
    endParty();
    EXPECT_EQ(said.back(), "secu12");
    EXPECT_EQ(shipGetMarines(player)->count[3], 5);

    AddBoardingParty(player, enemy);
    Outgoing(NetMessage::shipCaptured).ship(enemy).ship(player).toAll();
    netDispatchSyncMessage(sent.back());
    EXPECT_EQ(said.back(), "secu14");
    netDivertMessages({});
    peersInstall(nullptr);
    netState() = {};
}

TEST_F(CrewReports, TheirsHeadForTheWarpDriveAndAreBeaten) {
    shipGetMarines(player)->count[0] = 150;
    enemy->MarineGroupSize = 10;
    board(enemy, player);
    player->MaxEnemies = 200;
    const auto land = [this](const char* goal) {
        BoardingParty* const others = AddBoardingParty(addCruiser("Claw", {}, 2), player);
        others->people.count[0] = 60;
        others->targets = {goal};
        MarinesScheduleBattle(player, others);
        return others;
    };
    BoardingParty *const first = land("Bridge"), *const second = land("Warp");
    runSystems(25, 0.5);
    EXPECT_THAT(said, ElementsAre("secu29", "secu20", "secu05")) << "each goal once";
    for (BoardingParty* const party : {first, second}) RemoveBoardingParty(player, party);
    EXPECT_EQ(said.back(), "secu07");
}

TEST_F(CrewReports, OurMarinesAreDownOnlyOnceHoweverManyTheSickBaySendsBack) {
    for (Ship* const from : {enemy, addCruiser("Claw", {}, 2)})
        AddBoardingParty(from, player)->people.count[0] = 100;
    for (int turn = 0; turn < 3; ++turn)
        for (const auto& party : player->boardingParties) {
            shipGetMarines(player)->count = {1};
            EXPECT_TRUE(BoardingPartyFight(player, party.get()));
        }
    EXPECT_THAT(said, ElementsAre("secu06"));
}

}  // namespace
