// The way into the stations and out of them, and what they share, in the real game.
#include "game/bridge/screens.h"
#include "game/core/clock.h"
#include "game/hud/keys/keys.h"
#include "game/hud/letterbox.h"
#include "game/shell/mainview.h"
#include "game/ship/life/player.h"
#include "game/ship/life/services.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/power.h"
#include "game/sound/sfx.h"
#include "game/station/frame/power.h"
#include "game/station/layout/medical.h"
#include "game/station/medical.h"
#include "tools/stage/stage.h"
#include "Wbx/color.h"
#include "Wbx/input.h"

#include <gtest/gtest.h>

namespace {

// The player sits down in the sick bay within the first half second.
Stage::Source inSickBay(const std::string& cues = "", const std::string& more = "") {
    return {
        "include \"shared/space.script\"\nopenSpace()\n"
        "var other = loadshipat(\"Dask Cruiser\", 0, 0, 9000)\n"
        "var ship = loadshipat(\"Varkesh Cruiser\", 0, 0, 0)\n"
        "board(ship)\nshipsetbridgeview(ship, \"mainview\")\n" +
            more + "\nwait 60000\nfinish()",
        "0.1 click 570 370\n" + cues};
}

void expectBridge() {
    EXPECT_FALSE(stationIsActive());
    EXPECT_TRUE(keyFlightControlsEnabled());
    EXPECT_EQ(mainHasView(), shipGetPlayer() != nullptr);
    for (const Ship& ship : ships()) EXPECT_LE(ship.interfaceStack.size(), 1u) << ship.name;
    EXPECT_TRUE(std::ranges::equal(colorGetPalette(), colorGetTablePalette()));
    EXPECT_FALSE(colorPaletteStackPop());
    EXPECT_FALSE(sfxSlot(SoundSlot::medicalStation).flags);
    EXPECT_EQ(nwinFindButton("OnOff"), -1);
}

struct Ending {
    const char *name, *script, *playerAfter;
};
class StationEnd : public testing::TestWithParam<Ending> {};

TEST_P(StationEnd, LeavesAWorkingBridge) {
    // With the selection bar open, which has a loop of its own.
    Stage stage(inSickBay("0.5 point 200 0", std::string("wait 800\n") + GetParam().script));
    stage.at(0.7, [] {
        EXPECT_TRUE(stationIsActive() && nwinExists("StationSelect") &&
                    sfxSlot(SoundSlot::medicalStation).flags);
        EXPECT_FALSE(mainHasView());
    });
    bool checked = false;
    stage.at(1.2, [&] {
        checked = true;
        expectBridge();
        EXPECT_EQ(shipGetPlayer() ? shipGetPlayer()->displayName : "", GetParam().playerAfter);
    });
    stage.endAt(1.3);
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_TRUE(checked);
}

INSTANTIATE_TEST_SUITE_P(By, StationEnd,
                         testing::Values(Ending{"Scene", "hudmessagesstart()", "Varkesh Cruiser"},
                                         Ending{"Death", "shipHulkifyShip(ship, -1)", ""},
                                         Ending{"OtherShip", "board(other)", "Dask Cruiser"},
                                         Ending{"Deletion", "deleteobject(ship)\nboard(other)",
                                                "Dask Cruiser"},
                                         Ending{"EndOfMission", "endmission()", ""}),
                         [](const auto& row) { return row.param.name; });

TEST(BridgeHotSpots, LeadToAViewThatTheirCommandNames) {
    Stage stage(inSickBay("0.5 click 80 20"));  // which this bridge doesn't lead to
    stage.put("screens/vbridge.sdf",
              "background vbridge.gfx\n3d 112,40,416,236\nregion LEAN 8,8,90,8,90,90 Fullview\n");
    stage.at(0.4, [] { EXPECT_EQ(shipGetScreen(shipGetPlayer())->name, "mainview"); });
    stage.at(0.8, [] { EXPECT_EQ(shipGetScreen(shipGetPlayer())->name, "Fullview"); });
    stage.endAt(0.9);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(StationBar, EscClosesOnlyTheBarAndTheOwnButtonStartsAnew) {
    Stage stage(
        inSickBay("0.5 point 200 0\n0.7 key Esc\n1.0 point 200 200\n1.1 point 200 0\n"
                  "1.2 click 200 52"));
    Ref<NamedButton> button;
    stage.at(0.95, [&] {
        EXPECT_FALSE(nwinExists("StationSelect"));
        button = nwinGetButton("OnOff");
        EXPECT_TRUE(button);
    });
    stage.at(1.7, [&] { EXPECT_TRUE(!button && nwinGetButton("OnOff")); });
    stage.endAt(1.8);  // which is a request to quit from inside the station
    EXPECT_EQ(stage.run().failure, "");
}

TEST(StationTabs, LeadToTheBarAndToTheBridge) {
    Stage stage(inSickBay("0.5 point 285 8\n0.7 point 355 90\n0.9 click 355 471"));
    stage.at(0.65, [] { EXPECT_TRUE(nwinExists("StationSelect")); });
    stage.at(0.85, [] { EXPECT_TRUE(!nwinExists("StationSelect") && stationIsActive()); });
    stage.at(1.4, [] { EXPECT_FALSE(stationIsActive()); });
    stage.endAt(1.5);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(StationTabs, TheBattleGoesOnAtAFifthOfItsSpeed) {
    Stage stage(inSickBay());
    double before = 0;
    stage.at(1, [&] { before = clockGetGameTime(); });
    stage.at(2, [&] { EXPECT_NEAR(clockGetGameTime() - before, 0.2, 0.02); });
    stage.endAt(2.1);
    EXPECT_EQ(stage.run().failure, "");
}

TEST(StationBar, ClosingTheGameEndsIt) {
    Stage stage(inSickBay("0.5 point 200 0"));
    stage.at(0.9, [] { EXPECT_TRUE(nwinExists("StationSelect")); });
    stage.endAt(1);
    EXPECT_NEAR(stage.run().gameSeconds, 1.1, 0.2);
}

TEST(MedicalStation, AlertButtonCyclesWhileTheSickBayIsOn) {
    Stage stage(
        inSickBay("0.5 click 96 358\n1.0 click 96 358\n1.5 click 96 358\n"
                  "2.0 click 30 358\n2.5 click 96 358\n3.0 click 186 358"));
    std::string shown;
    for (const double second : {0.9, 1.4, 1.9, 2.4, 2.9})
        stage.at(second, [&] {
            shown +=
                medicalLevelText(medicalPowerLevel(shipGetPlayer()->medical)) + std::string(",");
        });
    stage.at(3.4, [] { EXPECT_EQ(shipGetPlayer()->priorityResource, shipGetPlayer()->medical); });
    stage.endAt(3.5);
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_EQ(shown, "MEDICAL ALERT,EMERGENCY,STANDBY,OFFLINE,OFFLINE,");
}

TEST(MedicalStation, RanksBeginAtTheirThresholds) {
    for (const auto& [experience, rank] :
         {std::pair(0.99f, "Trainee"), {1.0f, "Green"}, {1.1f, "Experienced"}, {1.45f, "Elite"}})
        EXPECT_STREQ(medicalRankText(experience), rank);
}

TEST(StationControls, SliderMovesPowerOnlyByThePlayersHand) {
    namespace medical = stationLayout::medical;
    const stationLayout::PowerControls place{
        medical::onOff, {{100, 100, 105, 8}, {0, 0}}, medical::priority};
    const stationLayout::Button radio[] = {
        {"A", {300, 100, 31, 14}, stationLayout::Kind::radio, {0, 80}, {0, 20}},
        {"B", {340, 100, 31, 14}, stationLayout::Kind::radio, {0, 80}, {0, 20}}};
    Stage::Source source = inSickBay();
    source.cues =
        "0.6 point 202 104\n0.7 left 0.2\n0.8 point 152 104\n1.1 click 30 358\n"
        "1.6 click 180 104\n2.1 click 350 104\n2.6 key Esc";
    Stage stage(source);
    std::vector<float> requests;
    std::vector<int> chosen;
    float half = 0, low = 0;
    // Stands in for a station; like those, it runs inside a tick.
    const auto run = [&](Region&, int, int event) {
        if (event != eventEnter || half != 0) return;
        Ship* const ship = shipGetPlayer();
        half = float(shipGetGeneratorMaxPower(ship) / 2);
        low = resourceGetPowerLow(ship->medical);
        resourceSetPowerRequest(ship->medical, half + 7);
        fullScreenEnter(ship, FullScreenUse::station);
        {
            StationScreen screen(ship, Station::medical);
            PowerBox box(screen, place, ship->medical);
            screen.addRadioGroup(radio, 0, [&](int index) { chosen.push_back(index); });
            screen.show();
            while (screen.poll()) {
                box.update();
                const float request = resourceGetPowerRequest(ship->medical);
                if (requests.empty() || requests.back() != request) requests.push_back(request);
            }
            EXPECT_TRUE(screen.isDown("B") && !screen.isDown("A"));
        }
        fullScreenLeave();
    };
    stage.at(0.2, [&] {
        nwinSetRegionCallback("Fullview", run, 0);
        nwinGetRegion("Fullview")->hovered = false;
    });
    stage.endAt(2.9);
    EXPECT_EQ(stage.run().failure, "");
    ASSERT_EQ(requests.size(), 3u);
    EXPECT_EQ(requests[0], half + 7);
    EXPECT_NEAR(requests[1], (low + half) / 2, 0.01);
    EXPECT_EQ(requests[2], 0);
    EXPECT_EQ(chosen, std::vector{1});
}

}  // namespace
