// The weapons and the engineering station in the real game, and the rules behind them.
#include "base/text.h"
#include "game/bridge/viewer.h"
#include "game/hud/colors.h"
#include "game/ship/flight/target.h"
#include "game/ship/lifecycle.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/macros.h"
#include "game/ship/systems/power.h"
#include "game/station/energy/banks.h"
#include "game/station/energy/gauges.h"
#include "game/station/energy/repairtimes.h"
#include "game/station/frame/power.h"
#include "game/station/sickbay.h"
#include "game/weapon/effects/tractor.h"
#include "tests/support/fulldisk.h"
#include "tests/support/reading.h"
#include "tests/support/testship.h"
#include "tools/stage/stage.h"

namespace {

// The player sits down within the first half second. A neutral ship lies ahead.
Stage::Source at(const char* console, const std::string& cues, const std::string& more) {
    return {
        "include \"shared/home.script\"\nopenSpace()\n"
        "var other = place(\"Dask Cruiser\", \"Other\", neutrals, 0, 0, 2000)\n"
        "var ship = place(\"Varkesh Cruiser\", \"Own\", friends, 0, 0, 0)\n"
        "board(ship)\nshipsetbridgeview(ship, \"mainview\")\n" +
            more + "\nwait 60000\nfinish()",
        std::string("0.2 click ") + console + " 400\n" + cues};
}
Stage::Source atWeapons(const std::string& cues, const std::string& more = "") {
    return at("196", cues, more);
}
Stage::Source atEngineering(const std::string& cues) { return at("444", cues, ""); }

Ship& own() { return *shipGetPlayer(); }
Resource* system(const char* name) { return shipFindResource(&own(), name); }
bool isDown(const char* button) { return winsysButtonIsDown(nwinFindButton(button)); }

void runUntil(Stage& stage, double second) {
    stage.endAt(second);
    const SceneVerdict verdict = stage.run();
    EXPECT_EQ(verdict.failure, "");
    EXPECT_GE(verdict.frames, int(second * 60) - 1);
}

// What a macro holds of each system.
std::string settings() {
    std::string text;
    resourceForEach(own().resources, [&](const Resource& each) {
        text += each.name + ' ' + std::to_string(stationAskedPower(&each)) + ' ' +
                std::to_string(each.abovePowerLowPriority) + '\n';
    });
    return text;
}

// --- Weapons

TEST(WeaponsStation, ButtonsGiveOrders) {
    Stage stage(
        atWeapons("0.6 click 70 288\n0.9 click 190 270\n1.2 click 586 286\n1.5 click 275 196\n"
                  "1.8 click 480 286\n2.1 click 415 255",
                  "shipsettarget(ship, other)"));
    stage.at(2.5, [] {
        EXPECT_EQ(own().gunnerMode, GunnerMode::ceaseFire);
        EXPECT_TRUE(isDown("CeaseFire") && !isDown("FireAtWill"));
        EXPECT_TRUE(own().weaponGroups[3].flags.has(WeaponFlag::boreSight));
        EXPECT_EQ(own().targetingMode, TargetingMode::neutrals);
        EXPECT_EQ(own().scanMode, 1);
        EXPECT_TRUE(own().lockedTarget && isDown("Lock"));
        EXPECT_EQ(own().priorityResource, own().tractorBeam);
        resourceSetPowerFraction(system("Fwd Phasers"), 0.25);
    });
    stage.shoot(2.8, [](const Picture32& picture) {
        const auto isAmber = [](Tint seen) { return seen.red > 160 && seen.red > seen.green + 30; };
        EXPECT_GT(countPixels(picture, {175, 396, 10, 10}, isAmber), 20) << "an overloaded bank";
    });
    runUntil(stage, 2.9);
}

TEST(WeaponsStation, ButtonsChooseTheTargetAndWhereToHitIt) {
    // From the list of all the next and the one before, the warp drive and the hull; the range.
    Stage stage(
        atWeapons("0.6 click 586 324\n0.9 click 515 250\n1.2 click 453 250\n1.6 click 453 102\n"
                  "1.9 click 453 87\n2.2 click 275 196\n2.5 click 257 196",
                  "shipsettarget(ship, other)"));
    const auto target = [] { return shipTargetShip(&own()) ? shipTargetShip(&own())->name : ""; };
    stage.at(1.1, [=] { EXPECT_NE(target(), "Other"); });
    stage.at(1.5, [=] { EXPECT_EQ(target(), "Other"); });
    stage.at(1.8,
             [] { EXPECT_EQ(shipGetSubtargetResource(&own()), shipTargetShip(&own())->warp); });
    stage.at(2.1, [] { EXPECT_FALSE(shipGetSubtargetResource(&own())); });
    stage.at(2.4, [] { EXPECT_EQ(own().scanMode, 1); });
    stage.at(2.7, [] { EXPECT_EQ(own().scanMode, 0); });
    runUntil(stage, 2.8);
}

TEST(WeaponsStation, OutlivesItsTarget) {
    Stage stage(
        atWeapons("0.6 click 453 132\n0.9 click 480 286\n1.5 click 515 250\n"
                  "1.8 click 484 250\n2.1 click 480 286\n2.5 key Esc",
                  "shipsettarget(ship, other)\nwait 1300\ndeleteobject(other)"));
    stage.at(1.2, [] {
        EXPECT_EQ(shipGetSubtargetResource(&own()), shipTargetShip(&own())->sensors);
        EXPECT_TRUE(isDown("Sub3") && !isDown("Sub0") && isDown("Lock"));
    });
    stage.at(2.4, [] {
        EXPECT_FALSE(shipGetSubtarget(&own()) || isDown("Lock") || nwinGetButton("Sub0"));
        EXPECT_TRUE(viewerGetModel());
    });
    stage.at(2.8, [] { EXPECT_FALSE(viewerIsActive() || viewerGetModel()); });
    runUntil(stage, 2.9);
}

TEST(WeaponsStation, ArcsStepThroughTheirStates) {
    // The level of an arc that only charges; overload, 150%; off, which is its bank's last arc.
    Stage stage(
        atWeapons("0.6 click 162 439\n1.0 click 304 380\n1.4 click 256 380\n"
                  "1.8 click 304 380\n2 point 500 200\n2.2 click 256 380\n2.6 click 162 382"));
    std::vector<float> fractions;
    for (const double second : {1.3, 1.7, 2.1, 2.5})
        stage.at(second, [&] { fractions.push_back(resourceGetPowerFraction(system("Fwd QCB"))); });
    stage.shoot(2.15, [](const Picture32& picture) {
        EXPECT_TRUE(readText(picture, "150%", stationFont10));
    });
    stage.at(2.9, [] {
        EXPECT_FALSE(isDown("OnBtn03") || isDown("ExpandBtn03"));
        EXPECT_TRUE(nwinGetButton("BankBtn05"));  // of the shields
    });
    runUntil(stage, 3);
    EXPECT_EQ(fractions, (std::vector{0.f, 0.25f, 0.5f, -1.f}));
}

TEST(WeaponsStation, BeamLetsGoWithoutATarget) {
    Stage stage(
        atWeapons("1.0 click 484 250\n1.4 click 330 294", "wait 50\nmanualtractoron(ship, other)"));
    stage.at(1.3,
             [] { EXPECT_TRUE(own().tractoredShip && !own().target && isDown("TractorBtn")); });
    stage.at(1.7, [] { EXPECT_FALSE(own().tractoredShip || isDown("TractorBtn")); });
    runUntil(stage, 1.8);
}

// --- Engineering

TEST(EngineeringStation, OnlyThePlayersHandChangesTheShip) {
    // The priority system's arrow, the sick bay's alert, and the impulse slider's thumb, which is
    // dragged past its left end.
    Stage stage(
        atEngineering("0.8 click 303 306\n1 click 200 266\n1.2 point 277 93\n1.3 left 0.3\n"
                      "1.4 point 100 93"));
    std::string before;
    stage.at(0.1, [&] {
        resourceSetPowerRequest(own().scanners, 1234.567);
        resourceSetPowerRequest(own().impulse, 5000);
        resourceSetPriorities(system("Aft Phasers"), 2);
        shipSetPriorityResource(&own(), own().scanners);
        before = settings();
    });
    stage.at(0.7, [&] {
        EXPECT_TRUE(stationIsActive());
        EXPECT_EQ(settings(), before);
        EXPECT_EQ(own().priorityResource, own().scanners);
        resourceSetPriorities(own().scanners, 7);
    });
    stage.at(1.8, [] {
        EXPECT_EQ(own().priorityResource, nullptr);
        EXPECT_EQ(own().scanners->powerLowPriority, 1);
        EXPECT_FALSE(own().impulse->has(ResourceFlag::switchedOn));
        EXPECT_EQ(medicalPowerLevel(own().medical), MedicalLevel::alert);
    });
    runUntil(stage, 1.9);
}

TEST(EngineeringStation, TellsWhatIsInUseFromTheReserve) {
    Stage stage(atEngineering(""));
    stage.shoot(0.9, [](const Picture32& picture) {
        const auto litPixels = [&](int left) {
            return countPixels(picture, {left, 304, 90, 124},
                               [](Tint seen) { return seen.brightest() > 110; });
        };
        EXPECT_GT(litPixels(500), 5 * litPixels(390));  // nearly all of it
    });
    runUntil(stage, 1);
}

// Anywhere else it only moves a notch.
TEST(EngineeringStation, AClickAtOffStopsADrive) {
    Stage stage(atEngineering("0.9 click 180 108\n1.2 click 124 108\n1.5 click 275 108"));
    const auto asked = [] { return stationAskedPower(own().warp); };
    float most = 0;
    stage.at(0.7,
             [&] { stationSetDrivePower(own().warp, most = resourceGetPowerHigh(own().warp)); });
    stage.at(1.1, [&] { EXPECT_TRUE(asked() > 0 && asked() < most); });
    stage.at(1.4, [&] { EXPECT_EQ(asked(), 0); });
    stage.at(1.7, [&] { EXPECT_NEAR(asked(), most, 0.01f * most); });
    runUntil(stage, 1.8);
}

// Also after it has been at the top with the others.
TEST(EngineeringStation, AnArcStaysBeforeTheRestOfItsBank) {
    constexpr int clicks = 8;
    std::string cues;
    for (int i = 0; i < 2 * clicks; ++i)
        cues += textFormat("%g click %d 427\n", 0.8 + 0.2 * i, i < clicks ? 313 : 303);
    Stage stage(atEngineering(cues));
    const auto priorities = [] {
        return std::pair(system("Fwd Photons")->abovePowerLowPriority,
                         system("Aft Photons")->abovePowerLowPriority);
    };
    stage.at(0.7, [&] { EXPECT_EQ(priorities(), std::pair(5, 9)); });
    stage.at(0.9, [&] { EXPECT_EQ(priorities(), std::pair(4, 8)); });
    stage.at(2.3, [&] { EXPECT_EQ(priorities(), std::pair(1, 1)); });
    stage.at(3.9, [&] { EXPECT_EQ(priorities(), std::pair(5, 9)); });
    runUntil(stage, 4);
}

// Also after it has been at the top while the player was on the bridge.
TEST(EngineeringStation, ADriveThatIsRaisedKeepsWhatItNeedsToWork) {
    Stage stage(
        atEngineering("0.9 click 313 94\n1.1 click 313 94\n1.3 click 313 94\n1.5 key Esc\n"
                      "2 click 444 400\n2.7 click 303 94\n2.9 click 303 94"));
    const auto priorities = [] {
        return std::pair(own().impulse->powerLowPriority, own().impulse->abovePowerLowPriority);
    };
    stage.at(0.7, [] {
        resourceSetPriorities(own().impulse, 4);
        resourceSetPowerLowPriority(own().impulse, 1);
    });
    stage.at(1, [&] { EXPECT_EQ(priorities(), std::pair(1, 3)); });
    stage.at(1.4, [&] { EXPECT_EQ(priorities(), std::pair(1, 1)); });
    stage.at(1.9, [] { EXPECT_FALSE(stationIsActive()); });
    stage.at(3, [&] { EXPECT_EQ(priorities(), std::pair(1, 3)); });
    runUntil(stage, 3.1);
}

// As a power macro may.
TEST(EngineeringStation, AnArcThatWasMovedAloneKeepsItsNewPlace) {
    Stage stage(atEngineering("0.9 click 313 427"));
    stage.at(0.7, [] { resourceSetPriorities(system("Fwd Photons"), 7); });
    stage.at(1, [] {
        EXPECT_EQ(system("Fwd Photons")->abovePowerLowPriority, 6);
        EXPECT_EQ(system("Aft Photons")->abovePowerLowPriority, 8);
    });
    runUntil(stage, 1.1);
}

TEST(EngineeringStation, SavedMacroComesBackWithItsTitle) {
    Stage stage(atEngineering(
        "0.6 click 240 306\n0.9 click 303 49\n1.2 click 420 116\n1.5 key 2\n1.7 click 440 246\n"
        "2.0 click 363 114\n2.3 click 363 210\n2.7 click 363 114\n3.1 click 129 211"));
    std::string saved;
    stage.at(1.9, [&] {
        resourceSetPowerFraction(system("Aft Photons"), 0.75);
        saved = settings();
    });
    stage.at(2.6, [&] {
        EXPECT_NE(settings(), saved);
        EXPECT_FALSE(isDown("OnBtn08"));  // the first weapons
        EXPECT_EQ(loadPowerMacroName(&own(), 1), "Attack2");
    });
    stage.at(3.0, [&] {
        EXPECT_EQ(settings(), saved);
        EXPECT_TRUE(isDown("F2") && isDown("OnBtn08"));
    });
    stage.at(3.4, [] { EXPECT_FALSE(isDown("F2")); });
    runUntil(stage, 3.5);
}

TEST(EngineeringStation, FailedSaveLeavesTheOldMacro) {
    Stage stage(atEngineering(""));
    stage.at(0.1, [] {
        EXPECT_TRUE(savePowerMacro(&own(), 1, "Old"));
        const bool saved = (FullDisk(100), savePowerMacro(&own(), 1, "New"));
        EXPECT_FALSE(saved);
        EXPECT_EQ(loadPowerMacroName(&own(), 1), "Old");
    });
    runUntil(stage, 0.15);
}

TEST(EngineeringStation, MacroKeepsThePlayersWarpPowerAndNotThatOfAWarp) {
    Stage stage(atEngineering(""));
    stage.at(0.1, [] {
        const auto savedPower = [](Flags<ShipState> state) {
            resourceTurnOn(own().warp);
            resourceSetPowerRequest(own().warp, 100);
            own().flags.set(state);
            EXPECT_TRUE(savePowerMacro(&own(), 0, "Standard"));
            own().flags.clear(state);
            applyPowerMacro(&own(), 0);
            return stationAskedPower(own().warp);
        };
        EXPECT_EQ(savedPower({}), 100);
        EXPECT_EQ(savedPower(ShipState::warpEntering), 0);
        EXPECT_EQ(savedPower(ShipState::warping), 0);
    });
    runUntil(stage, 0.15);
}

TEST(EngineeringStation, SelfDestructNeedsASecondPressInTime) {
    Stage stage(atEngineering(
        "0.6 click 588 170\n7.4 click 588 170\n8.4 click 588 170\n8.9 click 320 160"));
    stage.at(8.3, [] {
        EXPECT_TRUE(stationIsActive());
        EXPECT_FALSE(own().flags2.has(ShipState2::coreBreach));
    });
    stage.at(8.8, [] {
        EXPECT_FALSE(stationIsActive());
        EXPECT_TRUE(own().flags2.has(ShipState2::coreBreach));
    });
    stage.shoot(9.4, [](const Picture32& picture) {  // in the view ahead
        EXPECT_TRUE(readText(picture, "SELF DESTRUCT", hudFont));
    });
    runUntil(stage, 9.5);
}

TEST(EngineeringStation, SelfDestructWorksWithoutItsAnimation) {
    Stage stage(atEngineering("0.6 click 588 170\n0.9 click 588 170"));
    stage.put("anims/venga.flc", "damaged");
    bool breached = false;
    stage.at(1.2, [&] { breached = own().flags2.has(ShipState2::coreBreach); });
    stage.endAt(1.3);
    stage.run();
    EXPECT_TRUE(breached);
}

// --- Both

TEST(EnergyStations, ShareTheCloak) {
    Stage stage(atWeapons("0.6 click 138 364\n0.9 point 200 0\n1.1 click 346 24\n1.6 click 129 379",
                          "ship = place(\"Morivanth Cruiser\", \"Next\", friends, 9000, 0, 0)\n"
                          "board(ship)\nshipsetbridgeview(ship, \"mainview\")"));
    stage.at(1.5, [] { EXPECT_TRUE(stationSystemIsOn(own().cloak) && isDown("OnBtn07")); });
    stage.at(1.9, [] { EXPECT_FALSE(stationSystemIsOn(own().cloak)); });
    runUntil(stage, 2);
}

// A base can't move, and a fighter lacks most systems. The station is open when it goes.
class SparseShip : public testing::TestWithParam<std::tuple<const char*, Station>> {};

TEST_P(SparseShip, SurvivesClicksAndItsDeletion) {
    const auto [className, station] = GetParam();
    const std::string openIt = station == Station::weapons ? "7" : "1";
    Stage stage(Stage::Source{
        std::string("include \"shared/home.script\"\nopenSpace()\nvar ship = place(\"") +
            className +
            "\", \"Own\", friends, 0, 0, 0)\nboard(ship)\nwait 2400\ndeleteobject(ship)\nwait "
            "60000",
        "0.1 key 9\n0.3 key " + openIt +
            "\n0.6 click 250 93\n0.8 click 250 108\n1.0 click 586 305\n1.2 click 515 250\n"
            "1.4 click 330 294\n1.6 click 162 382\n1.8 click 154 395\n2.0 click 252 382"});
    stage.at(2.3, [station] {
        EXPECT_TRUE(stationIsActive() && stationGetCurrent() == station);
        EXPECT_TRUE(std::isfinite(own().unallocatedPower));
    });
    stage.at(2.8, [] { EXPECT_FALSE(stationIsActive() || viewerIsActive()); });
    runUntil(stage, 2.9);
}

INSTANTIATE_TEST_SUITE_P(At, SparseShip,
                         testing::Combine(testing::Values("Varkesh Base", "Varkesh Fighter"),
                                          testing::Values(Station::weapons, Station::engineering)));

// --- Without a screen

class Energy : public ShipTest {
protected:
    Ship* ship = addShip("Ember");
};

TEST_F(Energy, OverloadsReadBackAsTheyWereSet) {
    Resource* const arc = switchOn(addSystem(ship, "Arc"));
    for (float low = 0.7f; low < 40; low *= 1.37f) {
        arc->outputParams = testCurve(low, 1, low * 2.3f, 2);
        for (const int level : {0, 1, 2, 3}) {
            resourceSetPowerFraction(arc, 0.25 * (level + 1));
            EXPECT_EQ(weaponChargeState(arc), WeaponChargeState::overload) << low;
            EXPECT_EQ(weaponOverloadLevel(arc), level) << low;
        }
    }
}

TEST_F(Energy, GaugesSplitTheirDotsIntoShares) {
    addSystem(ship, "Impulse")->receivedPower = 30;
    addSystem(ship, "Transporter")->receivedPower = 20;
    addSystem(ship, "ShieldFore", addSystem(ship, "Shields"))->receivedPower = 10;
    const auto rows = engineeringRowsOf(*ship);
    EXPECT_EQ(engineeringPowerInUse(rows, 210), (GaugeReading{2, 6, 12}));
    EXPECT_EQ(engineeringPowerInUse(rows, 0), GaugeReading{});
    ship->unallocatedPower = 500;
    ship->generators = {};
    EXPECT_EQ(engineeringReserve(*ship, 210), (GaugeReading{0, 0, 42}));
}

class RepairTimes : public Energy {
protected:
    using Times = std::vector<float>;

    static void equip(Ship* whose) {
        addSystem(whose, "Bridge");  // which can't be hit
        for (const char* name : {"Warp", "Impulse", "Sensors"})
            addSystem(whose, name)->flags.set(ResourceFlag::damagePainted);
        for (const auto& each : whose->resources) each->repairRate = each->defaultRepairRate = 1000;
    }
    static Times timesOf(const Ship* whose) {
        Times times;
        for (const auto& each : whose->resources) times.push_back(each->repairRate);
        return times;
    }
};

TEST_F(RepairTimes, WhatOneGainsTheUnlockedOthersLose) {
    equip(ship);
    repairAllocInit(ship);
    repairAllocSliderChanged(ship->warp, 1);
    EXPECT_EQ(timesOf(ship), (Times{1000, 500, 1250, 1250}));
    repairAllocSliderChanged(ship->warp, 0);  // more than the others can take
    EXPECT_EQ(timesOf(ship), (Times{1000, 500, 1250, 1250}));
    repairAllocSetLocked(ship->warp, true);
    repairAllocSliderChanged(ship->warp, 0.8f);
    repairAllocSliderChanged(ship->impulse, 1);
    EXPECT_EQ(timesOf(ship), (Times{1000, 500, 500, 2000}));

    repairAllocReset();
    repairAllocStep();
    EXPECT_EQ(timesOf(ship), Times(4, 1000));
    EXPECT_FALSE(repairAllocIsLocked("warp"));
}

TEST_F(RepairTimes, GoWithThePlayerToHisNextShip) {
    Ship* const next = addShip("Next");
    equip(ship);
    equip(next);
    repairAllocSetFraction(ship->warp, 1);
    engineerRestoreDCValues(next);
    EXPECT_EQ(timesOf(next), (Times{1000, 500, 1250, 1250}));

    next->warp->repairRate = 777;
    engineeringResetRepairAllocation();
    engineerRestoreDCValues(next);
    EXPECT_EQ(next->warp->repairRate, 777);
}

}  // namespace
