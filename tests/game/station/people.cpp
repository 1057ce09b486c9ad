// What scripts can't see of damage control, security, the sick bay and communications.
#include "engine3d/scene.h"
#include "game/ai/agent/shipai.h"
#include "game/bridge/viewer.h"
#include "game/resource/marines.h"
#include "game/ship/flight/target.h"
#include "game/ship/ship.h"
#include "game/ship/systems/damagecontrol.h"
#include "game/ship/systems/macros.h"
#include "game/station/awayteams.h"
#include "game/station/frame/screen.h"
#include "game/station/layout/comm.h"
#include "game/station/layout/damage.h"
#include "game/station/layout/medical.h"
#include "tests/support/fulldisk.h"
#include "tests/support/reading.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

// The cruiser of shared/command.script, whose captain goes to the station of this digit.
Stage::Source atStation(char digit, const std::string& cues, const std::string& script = "") {
    return {"include \"shared/command.script\"\ntakeCommand()\n" + script + "\nwait 60000",
            std::string("0.1 key 9\n0.2 key ") + digit + '\n' + cues};
}

void runUntil(Stage& stage, double second, std::function<void()> last) {
    bool reached = false;
    stage.at(second, [&] {
        reached = true;
        last();
    });
    stage.endAt(second + 0.1);
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_TRUE(reached);
}

bool isDown(const char* button) { return winsysButtonIsDown(nwinFindButton(button)); }

std::vector<uint8_t> pixelsOf(stationLayout::Box box) {
    std::vector<uint8_t> pixels;
    for (int y = box.y; y < box.bottom(); ++y)
        for (int x = box.x; x < box.right(); ++x)
            pixels.push_back(nwinGetBuffer()[y * nwinGetWidth() + x]);
    return pixels;
}

TEST(DamageStation, LocksCapASliderAndAMoveEndsTheMacro) {
    // The second macro, a lock to renew the limits, the macro again; then Warp's thumb dragged from
    // the left end to the right.
    Stage stage(atStation('9',
                          "0.4 click 475 100\n0.6 click 350 131\n"
                          "0.8 click 475 100\n"
                          "1.2 point 236 117\n1.3 left 0.3\n1.4 point 345 117\n"
                          "1.9 click 186 405"));
    stage.put("macros/vcru01.dmc", "Hull\nHull:0.875:1\nWarp:0:0\nImpulse:0:0\n");
    stage.at(0.55, [] { EXPECT_TRUE(isDown("F10") && isDown("0Lock")); });
    stage.at(1.8, [] {
        const Ship* const ship = shipGetPlayer();
        EXPECT_FALSE(isDown("F10"));
        EXPECT_EQ(ship->hull->repairPriority, 0.875);
        EXPECT_EQ(ship->warp->repairPriority, 0.125);
        double sum = 0;
        for (const Resource* section : damageRepairSections(ship)) sum += section->repairPriority;
        EXPECT_NEAR(sum, 1, 1e-5);
    });
    runUntil(stage, 2.2, [] {  // the torpedoes' banks
        EXPECT_TRUE(nwinFindButton("0SubLock") != -1 && nwinFindButton("1SubLock") != -1);
        EXPECT_EQ(nwinFindButton("2SubLock"), -1) << "of the beams";
    });
}

TEST(DamageStation, KeepsCommittedTitlesOfThirtyOneCharacters) {
    // The second edit is still open when he leaves.
    Stage stage(atStation('9', "0.4 click 540 86\n0.6 key X\n0.8 click 540 102\n1.0 key X"));
    stage.put("macros/vcru00.dmc", std::string(40, 'a') + "\n");
    stage.at(1.1, [] { stationRequestExit(); });
    runUntil(stage, 1.15, [] {
        EXPECT_EQ(loadDamageMacroName(shipGetPlayer(), 0), std::string(31, 'a'));
        EXPECT_EQ(loadDamageMacroName(shipGetPlayer(), 1), "Weapons");
    });
}

TEST(DamageStation, TellsAFailedSaveFromAGoodOne) {
    Stage stage(atStation('9',
                          "0.4 click 540 171\n0.6 click 475 84\n"
                          "1.0 click 540 171\n1.2 click 475 84"));
    constexpr auto line = stationLayout::damage::macros.message;
    std::vector<uint8_t> empty, saved;
    std::optional<FullDisk> full;
    stage.at(0.35, [&] { empty = pixelsOf(line); });
    stage.at(0.9, [&] {
        saved = pixelsOf(line);
        full.emplace(20);
    });
    runUntil(stage, 1.5, [&] {
        full.reset();
        EXPECT_NE(saved, empty);
        EXPECT_NE(pixelsOf(line), empty);
        EXPECT_NE(pixelsOf(line), saved);
        EXPECT_FALSE(isDown("Save"));
    });
}

TEST(SecurityStation, ARefusedTeamWaitsAndACancelledOneIsFree) {
    // Two marines, with the transporter off; then with it on, but Transport is raised again.
    Stage stage(atStation('4',
                          "0.4 click 60 367\n0.6 click 400 351\n0.8 click 400 351\n"
                          "1.0 click 336 457\n1.3 click 484 452\n1.5 click 572 452\n"
                          "2.5 click 336 457\n2.8 click 336 457",
                          "setGameSpeed(15)"));
    const auto expectTeam = [](TeamState state, int marines) {
        const SecurityTeam& team = securityTeams(shipGetPlayer())[0];
        EXPECT_EQ(team.state, state);
        EXPECT_EQ(team.marines, marines);
        EXPECT_EQ(team.objective, marines > 0 ? 0 : securityCapture);
        EXPECT_EQ(isDown("Transport"), state == TeamState::beamingOver);
        EXPECT_EQ(securityIsBoarding(shipGetPlayer()), state == TeamState::beamingOver);
    };
    stage.at(1.25, [&] { expectTeam(TeamState::assembled, 2); });
    stage.at(2.75, [&] { expectTeam(TeamState::beamingOver, 2); });
    runUntil(stage, 3.1, [&] { expectTeam(TeamState::free, 0); });
}

TEST(SecurityStation, ShowsIntrudersWithoutATargetOnAShipWithoutMarines) {
    Stage stage(atStation('4', "0.4 click 400 351\n0.6 click 336 457\n0.8 click 414 457"));
    stage.at(0.1, [] {
        Ship* const ship = shipGetPlayer();
        ship->security->marines.reset();
        for (int i = 0; i < 4; ++i) AddBoardingParty(shipTargetShip(ship), ship)->targets.clear();
        ship->boardingParties.front()->targets = {"Bridge"};
    });
    stage.shoot(1, [](const Picture32& picture) {
        EXPECT_TRUE(readText(picture, "Bridge", stationFont10)) << "where the first ones are";
    });
    runUntil(stage, 1.1, [] {
        EXPECT_EQ(stationGetCurrent(), Station::security);
        EXPECT_EQ(securityTeams(shipGetPlayer())[0].state, TeamState::free);
    });
}

TEST(SecurityStation, ATeamsButtonTurnsToItsShip) {
    Stage stage(atStation('4', "1 click 50 56"));
    Ship* prize = nullptr;
    stage.at(0.8, [&] {
        Ship* const player = shipGetPlayer();
        prize = shipTargetShip(player);
        BoardingParty* const party = AddBoardingParty(player, prize);
        party->people.count[0] = 9;
        party->targets = {"Bridge"};
        securityTeams(player)[0] = {TeamState::aboard, 9, securityCapture, prize};
        shipSetTargetObject(player, player->wingmen[0].get());
    });
    runUntil(stage, 1.3, [&] { EXPECT_EQ(shipTargetShip(shipGetPlayer()), prize); });
}

TEST(MedicalStation, CountsCrewAndMarinesApart) {
    namespace layout = stationLayout::medical;
    Stage stage(atStation('5', ""));
    stage.at(0.1, [] {
        PeopleGroup& crew = *shipGetPlayer()->crew;
        crew.count[0] /= 2;
        crew.count[1] = crew.count[0];  // wounded
    });
    runUntil(stage, 0.8, [] {
        EXPECT_TRUE(pixelsOf(layout::marines.count(0)) != pixelsOf(layout::crew.count(0)));
        EXPECT_TRUE(pixelsOf(layout::marines.bar(0)) != pixelsOf(layout::crew.bar(0)));
    });
}

TEST(CommStation, TellsDoneAndFailedObjectivesByTheirColors) {
    Stage stage(atStation('3', "", R"(shipaddobjective(player, "done", "Done", 1)
                                      shipaddobjective(player, "failed", "Failed", 1)
                                      setobjectivestate(player, "done", 1)
                                      setobjectivestate(player, "failed", 4))"));
    stage.shoot(0.8, [](const Picture32& picture) {
        const auto done = readText(picture, "Done", stationFont12);
        const auto failed = readText(picture, "Failed", stationFont12);
        ASSERT_TRUE(done && failed);
        EXPECT_GT(done->letters.green, failed->letters.green + 60);
    });
    runUntil(stage, 0.9, [] {});
}

TEST(CommStation, HailsTheSelectedLineEachTimeAndDropsWhoHasGone) {
    Stage stage(atStation('3',
                          "0.4 click 540 322\n0.6 click 500 89\n0.8 click 540 322\n"
                          "1.2 click 540 322\n1.6 click 500 104",
                          "wait 600\nexpect(hailed == 0, \"no hail without a selection\")\n"
                          "wait 500\nexpect(hailed == prize, \"a hail\")\nhailed = 0\n"
                          "wait 400\nexpect(hailed == prize, \"another\")\n"
                          "wait 500\ndeleteobject(escort)"));
    stage.at(1.5, [] { EXPECT_EQ(nwinFindButton("escort00"), -1); });
    stage.at(1.9, [] {
        EXPECT_TRUE(viewerIsActive() && nwinFindButton("escort00") != -1);
        EXPECT_EQ(viewerGetModel()->radius,
                  shipGetPlayer()->wingmen[0]->scenes[0].scene->root->radius);
    });
    runUntil(stage, 2.4, [] {
        EXPECT_FALSE(viewerIsActive());
        EXPECT_EQ(nwinFindButton("escort00"), -1);
    });
}

TEST(CommStation, AnEscortTakesItsOrder) {
    Stage stage(atStation('3',
                          "0.4 click 500 104\n0.6 click 30 132\n0.8 click 30 168\n1 click 370 297\n"
                          "1.3 click 30 204",
                          R"(shipsettarget(player, place("Dask Cruiser", "Ally", 1, 0, 0, 9000))
                             scriptAddHudDialog("Long Patience", "On your wing.", "", 1, 0, 0, 0))"));
    const auto flies = [] { return shipGetPlayer()->wingmen[0]->aiFlags.has(AiFlag::AI_ON); };
    stage.at(0.55, [&] { EXPECT_FALSE(flies()); });
    stage.at(0.75, [&] { EXPECT_FALSE(flies()) << "against one of us"; });
    std::vector<uint8_t> briefing;
    stage.at(0.9, [&] { briefing = pixelsOf(stationLayout::comm::notes); });
    stage.at(1.2, [&] {
        EXPECT_TRUE(flies());
        EXPECT_TRUE(pixelsOf(stationLayout::comm::notes) != briefing) << "what was said";
    });
    runUntil(stage, 1.6, [] {
        const Ship* const escort = shipGetPlayer()->wingmen[0].get();
        EXPECT_EQ(GetShipCurrentPlanName(escort), "CeasefireWingmanPlan");
    });
}

}  // namespace
