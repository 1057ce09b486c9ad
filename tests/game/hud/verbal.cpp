// The verbal orders in the real game, on the ships of the scene "orders".
#include "game/ai/motion/agentmotion.h"
#include "game/ai/order/warporders.h"
#include "game/hud/hudoptions.h"
#include "game/hud/multidisplay.h"
#include "game/hud/verbal/engine.h"
#include "game/hud/verbal/weapons.h"
#include "game/resource/crew.h"
#include "game/resource/marines.h"
#include "game/ship/flight/commands.h"
#include "game/ship/flight/place.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/commlist.h"
#include "game/ship/lifecycle.h"
#include "game/ship/navobjectives.h"
#include "game/ship/ship.h"
#include "game/ship/shipload.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damage.h"
#include "game/ship/systems/generators.h"
#include "game/ship/systems/power.h"
#include "game/sound/voices.h"
#include "game/station/awayteams.h"
#include "game/station/sickbay.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/wingmen.h"
#include "platform/fakes.h"
#include "tests/support/named.h"
#include "tools/stage/stage.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

Stage::Source onCommand(int seconds, const std::string& more = {}) {
    return {
        "include \"shared/command.script\"\ntakeCommand()\nturnon(player, \"Transporter\")\n"
        "throttleResource(player, \"Transporter\", 20, 0, 0)\n" +
        more + "\nwait " + std::to_string(seconds * 1000) + "\nfinish()"};
}

Ship& own() { return *shipGetPlayer(); }

void press(int code) {
    verbalMenuSelect(10);
    verbalMenuTimeout();
    for (const char digit : std::to_string(code)) verbalMenuSelect(digit - '0');
}

// As it would be shown now. None when the way to it is greyed.
std::optional<VerbalMenuItem> itemAt(int code) {
    const auto parent = code < 10 ? std::nullopt : itemAt(code / 10);
    if (code >= 10 && !(parent && parent->available && parent->builder)) return {};
    const VerbalMenu menu = parent ? parent->builder(own()) : verbalRootMenu();
    const auto index = static_cast<size_t>(code % 10 - 1);
    return index < menu.size() ? std::optional(menu[index]) : std::nullopt;
}

bool isOffered(int code) { return itemAt(code) && itemAt(code)->available; }

// One letter a line: '-' greyed, '*' marked, 'o' plain.
std::string shownLines() {
    std::string lines;
    for (const VerbalMenuItem& item : verbalOpenMenu())
        lines += !item.available ? '-' : item.current ? '*' : 'o';
    return lines;
}

std::string linesOf(int code) {
    press(code);
    return shownLines();
}

std::string answerTo(int code) {
    return isOffered(code) ? std::string(itemAt(code)->order(own())) : "greyed";
}

void collectOrders(int code, std::vector<int>& codes) {
    if (!isOffered(code)) return;
    if (itemAt(code)->order) return codes.push_back(code);
    for (int digit = 9; digit >= 1; --digit) collectOrders(code * 10 + digit, codes);
}

// Presses the digits of every order but the stations'. An answer without a file fails the scene.
int giveAll(const std::vector<int>& codes) {
    int given = 0;
    for (const int code : codes) {
        shipSetTargetObject(&own(), named("Prism"));
        securityCancelTransport(&own());
        const bool offered = isOffered(code);
        press(code);
        // A greyed order tells why, and what follows a greyed menu is passed over.
        if (offered) {
            EXPECT_TRUE(verbalOrderGiven()) << code;
        } else if (isOffered(code / 10)) {
            EXPECT_TRUE(verbalShowsNotice()) << code;
        }
        given += offered;
        sfxCancelVoicesByType(voiceAcknowledge | voiceReport, 0, 0);
    }
    return given;
}

TEST(VerbalOrders, AllAreReachedByTheirDigitsOrGreyedOnAHealthyShipAndOnAWreck) {
    Stage stage(onCommand(9));
    std::vector<int> codes;
    stage.at(8, [&] {
        for (int department = 8; department >= 1; --department) collectOrders(department, codes);
        EXPECT_GT(codes.size(), 300u);
        // Only the tractor beam is lost on the way, to the order that switches it off.
        EXPECT_GE(giveAll(codes) + 1, std::ssize(codes));
    });
    stage.at(8.2, [&] {
        for (Resource* const system : {own().impulse, own().warp, own().shields, own().tractorBeam,
                                       own().ecm, own().security, own().transporter,
                                       own().damageControl, own().medical, own().comm, own().probe})
            resourceOnDestroyed(system);
    });
    stage.at(8.4, [&] {
        for (const int code : {11, 21, 22, 24, 41, 43, 45, 46, 51, 63, 71, 76})
            EXPECT_FALSE(isOffered(code)) << code;
        EXPECT_GT(giveAll(codes), 200);
    });
    EXPECT_EQ(stage.run().failure, "");
}

// Also what lies behind greyed menus, where digits that are typed on lead to.
void openAll(const VerbalMenu& menu) {
    for (const VerbalMenuItem& item : menu)
        if (item.builder) openAll(item.builder(own()));
}

TEST(VerbalOrders, AShipWithoutSystemsSurvivesThemAll) {
    Stage stage(onCommand(1));
    stage.at(0.2, [] {
        Ship* const cruiser = &own();
        shipStorePlayer(loadShipSystems("probe", false, 0, 3000, 0));
        own().MaxVelocity = 0;
        EXPECT_FALSE(isOffered(21) || isOffered(22) || isOffered(23) || isOffered(32));
        std::vector<int> codes;
        for (int department = 1; department <= 8; ++department) collectOrders(department, codes);
        for (const int code : codes) answerTo(code);
        openAll(verbalRootMenu());
        shipDismissTarget(&own());
        openAll(verbalRootMenu());
        shipStorePlayer(cruiser);
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, ChangeTheShipAndAreAnswered) {
    const auto request = [](Resource* system) { return resourceGetPowerRequest(system); };
    const auto isOn = [](Resource* system) { return system->has(ResourceFlag::switchedOn); };
    struct Row {
        int code;
        const char* answer;
        std::function<bool()> holds;
    };
    // In this order: some answers depend on the row before.
    const Row rows[] = {
        {11, "veng01", [&] { return !isOn(own().damageControl); }},
        {125, "veng02", [&] { return request(own().damageControl) == 72; }},
        {124, "veng03", [&] { return linesOf(12) == "ooo*oooo"; }},
        {124, "", [] { return own().priorityResource == own().damageControl; }},
        {245, "vhelm06", [] { return own().priorityResource == own().damageControl; }},
        {242, "vhelm03", [] { return own().velocity.z == 900 && linesOf(24) == "o*ooooo"; }},
        {246, "vhelm07", [&] { return own().velocity.z == -300 && request(own().impulse) > 0; }},
        {247, "vhelm09", [] { return own().velocity.z == named("Prism")->speed; }},
        {245, "vhelm06",  // and W still has the power for what was ordered before
         [&] { return shipImpulseSpeedForPower(&own(), request(own().impulse)) > 899; }},
        {251, "vhelm10", [] { return own().emergencyTurnTime > 0; }},
        {253, "vhelm12", [] { return own().velocity.z == -300; }},  // she lies still
        {262, "", [] { return linesOf(26) == "o*oo"; }},
        {79, "vweap20", [] { return own().flags2.has(ShipState2::gunnery); }},
        {263, "vhelm15", [] { return !own().aiFlags.has(AiFlag::AI_FLYS_SHIP); }},
        {34, "", [] { return shipGetCommList(&own())->selection.ship == named("Long Patience"); }},
        {3214, "vcomm20", [] { return linesOf(32) == "o-------o"; }},
        {336, "vcomm15", [] { return own().fighters[0]->flags.has(ShipState::hidden); }},
        {421, "vsecu01", [&] { return !isOn(own().security); }},
        {421, "", [] { return itemAt(41)->text == "Activate Security Systems"; }},
        {513, "vmed02", [] { return medicalPowerLevel(own().medical) == MedicalLevel::alert; }},
        {514, "vmed03", [] { return linesOf(51) == "ooo*"; }},
        {511, "vmed00", [&] { return !isOn(own().medical) && linesOf(51) == "*ooo"; }},
        {654, "vsci08", [] { return own().scanMode == 3; }},
        {652, "vsci09", [] { return linesOf(65) == "o*oo"; }},
        {684, "vsci15", [] { return hudGetMagnify() == 4; }},
        {7224, "vweap02",
         [] { return std::abs(resourceGetPowerFraction(own().ShieldFore) - 0.5f) < 0.001f; }},
        {71, "vweap01", [&] { return !isOn(own().ShieldAft); }},
        {74221, "vweap04",
         [&] {
             return !isOn(resourceGetForeChild(own().weaponSystems[0])) &&
                    isOn(resourceGetForeChild(own().weaponSystems[1]));
         }},
        {823, "vweap23",
         [] { return shipGetSubtargetResource(&own()) == named("Prism")->impulse; }},
        {89, "", [] { return !own().target && !own().subtarget && !isOffered(247); }},
        {862, "", [] { return own().targetingMode == TargetingMode::friends; }},
        {84, "", [] { return shipTargetShip(&own()) == named("Prism") && linesOf(86) == "o*ooo"; }},
    };
    Stage stage(onCommand(1));
    stage.at(0.5, [&] {
        named("Prism")->speed = 250;  // for the helm to match
        for (const Row& row : rows) {
            EXPECT_EQ(answerTo(row.code), row.answer) << row.code;
            EXPECT_TRUE(row.holds()) << row.code;
        }
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, ReportsTellHowTheShipIs) {
    struct Row {
        int report;
        const char *label, *value;
    };
    constexpr Row rows[] = {{15, "Auxiliary", "50%"},       {15, "Fwd Primary", "25%"},
                            {16, "Available Power", "10%"}, {52, "  Active", "50%"},
                            {52, "  Wounded", "30%"},       {52, "  Critical", "20%"}};
    Stage stage(onCommand(1));
    stage.at(0.5, [&] {
        own().auxiliary->efficiency = 0.5f;
        resourceGetForeChild(own().weaponSystems[0])->efficiency = 0.25f;
        own().crew->count = {50, 30, 20, 0};
        for (const Row& row : rows) {
            own().unallocatedPower = static_cast<float>(shipTotalMaxPower(&own()) * 0.101);
            EXPECT_EQ(answerTo(row.report).substr(0, 1), "v");
            std::string value = "missing";
            for (int line = 12; line > 0; --line)  // the crew comes before the marines
                if (const auto shown = hudReadTimedTexts(line); shown.first == row.label)
                    value = shown.second;
            EXPECT_EQ(value, row.value) << row.label;
        }
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, ASlowSpeedTakesNoPowerFromTheShields) {
    Stage stage(onCommand(6));
    stage.at(1, [] { EXPECT_EQ(answerTo(128), "veng02"); });  // repairs take half of it
    stage.at(3, [] { EXPECT_EQ(answerTo(244), "vhelm05"); });
    stage.at(5, [] {
        EXPECT_TRUE(resourceIsOnline(own().ShieldFore));
        EXPECT_GT(resourceGetOutput(own().impulse), own().MaxVelocity / 4);
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, ASpeedForAWreckOfADriveHoldsOnceItIsMended) {
    Stage stage(onCommand(4));
    stage.at(1, [] {
        own().impulse->efficiency = 0.05f;
        resourceTurnOff(own().impulse);
    });
    stage.at(2, [] {
        EXPECT_EQ(answerTo(244), "vhelm05");
        own().impulse->efficiency = 0.5f;
    });
    stage.at(3, [] { EXPECT_TRUE(resourceIsOnline(own().impulse)); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, AllStopCallsOffAWarpThatHasNotBegun) {
    constexpr uint8_t keyX = 0x2D;
    Stage stage(onCommand(16));
    const auto expectStop = [&](double second, std::function<void()> tell) {
        stage.at(second, [] {
            EXPECT_TRUE(shipWarpToLocationInSameSystem(&own(), {0, 0, -500000}));
        });
        stage.at(second + 4, [=] {
            EXPECT_TRUE(own().flags.has(ShipState::warpEntering));
            tell();
        });
        stage.at(second + 6, [] {
            EXPECT_FALSE(own().flags.hasAny(shipWarpStates));
            EXPECT_EQ(own().velocity.z, 0);
            EXPECT_NE(own().priorityResource, own().warp);
        });
    };
    expectStop(1, [] { EXPECT_EQ(answerTo(245), "vhelm06"); });
    expectStop(9, [&] { stage.input().type(keyX); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, TellWhyTheyAreRefused) {
    struct Row {
        int code;
        std::function<void()> prepare;
        const char* reason;
        bool isSpoken = false;
    };
    const Row rows[] = {
        {76,
         [] {
             shipSetTargetObject(&own(), named("Prism"));
             shipPlaceAt(named("Prism"), {0, 0, 15000});
         },
         "They are too far away for the tractor beam.", true},
        {23, [] {}, "They are too near for the warp drive."},
        {447, [] { press(448); }, "It has all the power that it can use."},
        {261, [] {}, "You have the helm, Captain. I take it while you are at the guns: 7 9.", true},
        {45222, [] { shipSetTargetObject(&own(), named("Shielded")); },
         "Their shields are up, sir.", true},
        {453, [] { shipGetMarines(&own())->count[0] = 8; }, "We don't have so many marines."},
        {31, [] {}, "They don't answer, Captain.", true},
        {333,
         [] {
             for (const auto& escort : own().wingmen) shipGetMarines(escort.get())->count[0] = 0;
         },
         "They can't send any marines."},
        {332, [] { shipSetTargetObject(&own(), named("Long Patience")); }, "They are on our side."},
        {335, [] { own().target = {}; }, "We have no target."},
        {21, [] { navFreeObjectives(&own()); },
         "Our orders name no other system: the chart at 9 2 has them all."},
        {22, [] {}, "Our orders name no place here: the chart at 9 2 has them all."},
        {332, [] { own().wingmen.clear(); },
         "Our fighters are in their bays: 3 2 9 launches them."},
        {7222, [] { resourceOnDestroyed(own().ShieldFore); }, "That shield is wrecked."},
        {253, [] { resourceOnDestroyed(own().impulse); }, "We have no impulse drive."},
        {74221, [] { resourceOnDestroyed(own().weaponSystems[0]->children[0].get()); },
         "That weapon is wrecked."},
        {67, [] { own().ProbeCount = 0; }, "No probes available on this ship.", true},
        {84, [] { own().scanners->efficiency = 0.2f; }, "The sensors need repairs.", true},
        {61, [] {}, "The sensors need repairs.", true},
        {87, [] { own().scanners->flags.clear(ResourceFlag::online); },
         "The sensors have no power.", true},
        {66, [] { resourceOnDestroyed(own().scanners); }, "The sensors are destroyed.", true},
        {41, [] { resourceOnDestroyed(own().security); }, "That system is wrecked."},
        {424, [] {}, "That system is wrecked."},
        {61, [] {}, "The sensors are destroyed.", true},
    };
    Stage stage(onCommand(9, R"(
        place("Dask Cruiser", "Shielded", 2, 900, 0, 3000)
        turnon(player, "Tractor Beam")
        throttleResource(player, "Tractor Beam", 60, 0, 0))"));
    stage.at(8, [&] {
        for (const Row& row : rows) {
            row.prepare();
            press(row.code);
            EXPECT_EQ(verbalBreadcrumb(), row.reason) << row.code;
            EXPECT_TRUE(verbalShowsNotice()) << row.code;
            const int playing = soundCountPlaying();
            sfxVoiceService();
            EXPECT_EQ(soundCountPlaying() - playing, row.isSpoken) << row.code;
            sfxCancelVoicesByType(voiceReport, 0, 0);
        }
        // The key for an order that is greyed.
        own().target = {};
        verbalRunOrder(83);
        EXPECT_EQ(verbalBreadcrumb(), "We have no target.");
    });
    EXPECT_EQ(stage.run().failure, "");
}

// Who types "ten marines to their bridge" doesn't want his own security switched off. He may type
// it again and again until it works.
TEST(VerbalOrders, WhatFollowsAGreyedMenuIsNoOtherOrder) {
    const auto type = [](std::string_view digits) {
        for (const char digit : digits) verbalMenuSelect(digit - '0');
    };
    constexpr uint8_t one = 0x02, four = 0x05;
    Stage stage(onCommand(13));
    stage.at(8, [&] {
        shipSetTargetObject(&own(), named("Prism"));
        own().transporter->flags.clear(ResourceFlag::online);
        type("4521452");
        EXPECT_EQ(verbalBreadcrumb(), "The transporter has no power: 4 4 2 gives it some.");
        own().transporter->flags.set(ResourceFlag::online);
        type("14521");
        EXPECT_TRUE(securityIsBoarding(&own()));
        EXPECT_TRUE(own().security->has(ResourceFlag::switchedOn));
        type("46");
        EXPECT_EQ(verbalBreadcrumb(), "The transporter is busy: 4 5 calls it off.");
        type("4591");  // meant for more marines
        EXPECT_EQ(verbalBreadcrumb(), "Security - Cancel Transport");
        EXPECT_FALSE(securityIsBoarding(&own()));
        // A greyed order ends there, so the next one begins anew.
        own().target = {};
        type("8371");
        EXPECT_EQ(verbalBreadcrumb(), "Weapons - Lower Shields");
        type("326171");
        EXPECT_EQ(verbalBreadcrumb(), "Weapons - Raise Shields");
        type("2132");  // there are two systems, and the last digit is a warp factor
        EXPECT_EQ(verbalBreadcrumb(), "3: not possible now");
        EXPECT_FALSE(verbalMenuIsOpen());
        type("728");  // a slip: there are six shields
        EXPECT_TRUE(verbalMenuIsOpen());
        verbalMenuSelect(10);
    });
    stage.at(9, [&] {
        shipDismissTarget(&own());
        type("82");
    });
    stage.at(10.1, [&] {
        type("84");  // no longer behind the greyed one
        EXPECT_EQ(verbalBreadcrumb(), "Target - Nearest Enemy");
    });
    // Nor is the rest of an order that was begun while the ship was out of control.
    stage.at(12, [&] {
        shipAgentMotion(&own()).breakdownCountdown = 1;
        stage.input().type(four);
    });
    stage.at(12.2, [&] {
        shipAgentMotion(&own()).breakdownCountdown = 0;
        stage.input().type(one);
    });
    stage.at(12.4, [&] {
        EXPECT_FALSE(verbalMenuIsOpen());
        EXPECT_TRUE(own().security->has(ResourceFlag::switchedOn));
        type("24");
        shipAgentMotion(&own()).breakdownCountdown = 1;
        type("1");
        EXPECT_EQ(verbalBreadcrumb(), "");  // it would flash as a given order does
    });
    EXPECT_EQ(stage.run().failure, "");
}

// By the order and by its key. He flies by his standing order while the player is at the guns.
TEST(VerbalOrders, AHelmsmanWhoPursuesStopsWhenHeIsTold) {
    constexpr uint8_t keyX = 0x2D;
    Stage stage(onCommand(17, "moveToOffset(prize, player, 0, 0, 60000)"));
    const auto expectStop = [&](double second, std::function<void()> tell) {
        stage.at(second, [] { press(262); });
        stage.at(second + 2, [=] {
            EXPECT_GT(own().velocity.z, 0);
            tell();
        });
        stage.at(second + 2.5, [] { EXPECT_EQ(own().velocity.z, 0); });
    };
    stage.at(0.5, [] { press(79); });
    expectStop(1, [] { press(245); });
    expectStop(5, [&] { stage.input().type(keyX); });
    expectStop(9, [] { press(252); });
    stage.at(16, [] { EXPECT_EQ(own().speed, 0) << "for longer than the maneuver takes"; });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, ShowWhatTheScriptHasToldTheGunner) {
    Stage stage(onCommand(1));
    stage.at(0.2, [] { EXPECT_EQ(linesOf(85), "oo*"); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, OfferNoWarpToWhereTheShipIs) {
    Stage stage(onCommand(1));
    stage.at(0.2, [] {
        EXPECT_TRUE(isOffered(221));
        shipPlaceAt(&own(), {20000, 0, 870000});
        EXPECT_FALSE(isOffered(221));
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, OnlyANonZeroIntegerOfTheScriptAllowsOneAlsoByNumber) {
    Stage stage(onCommand(1, R"(
        critical proc judge(order) {
            if order == "241" { return 0 }
            if order == "242" { return 1.0 }
            if order == "243" { return "yes" }
            return 7
        }
        setverbalhandler(judge))"));
    stage.at(0.2, [] {
        for (const auto give : {press, verbalRunOrder}) {
            own().velocity.z = 0;
            for (const int code : {241, 242, 243}) give(code);
            EXPECT_EQ(own().velocity.z, 0);
            give(244);
            EXPECT_EQ(own().velocity.z, 300);
        }
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, AnOpenMenuGreysWhatHasBecomeImpossible) {
    Stage stage(onCommand(9));
    stage.at(8, [] {
        press(2);
        EXPECT_TRUE(verbalOpenMenu()[3].available);
        resourceOnDestroyed(own().impulse);
    });
    stage.at(8.2, [] {
        EXPECT_FALSE(verbalOpenMenu()[3].available);
        EXPECT_TRUE(verbalOpenMenu()[4].available);
        verbalMenuSelect(4);
        EXPECT_EQ(verbalBreadcrumb(), "We have no impulse drive.");
        press(7);
        EXPECT_EQ(verbalOpenMenu()[0].text, "Lower Shields");
        verbalSwitchSubResources(own().shields, false);
    });
    stage.at(8.4, [] {
        verbalMenuSelect(1);
        EXPECT_EQ(verbalBreadcrumb(), "Lower Shields: not possible now");
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, AnOpenMenusLinesKeepTheirPlacesAndMeanTheSame) {
    Stage stage(onCommand(9, R"(
        AddInSystemPtObjective(player, "First", "Orrowen", "Buoy", 0, 0, 500000)
        AddInSystemPtObjective(player, "Second", "Orrowen", "Buoy", 0, 0, 1000))"));
    stage.at(8, [] {
        EXPECT_EQ(linesOf(22), "oo-");  // we are at the second buoy
        for (const char* gone : {"Meeting Place", "Second"}) navSetObjectiveValue(&own(), gone, 0);
    });
    stage.at(8.2, [] {
        EXPECT_EQ(shownLines(), "-o-");
        EXPECT_EQ(verbalOpenMenu()[1].order(own()), "vhelm01");
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, TheMenuReturnsToItsTopByItself) {
    Stage stage(onCommand(20));
    stage.setFrameRate(5);
    stage.at(0.4, [] { press(245); });
    stage.at(2, [] { EXPECT_EQ(verbalBreadcrumb(), "Helm - Impulse Speed - All Stop"); });
    stage.at(3, [] {
        EXPECT_EQ(verbalBreadcrumb(), "");
        press(245);
        verbalMenuSelect(7);  // begins anew at once
    });
    stage.at(18.6, [] { EXPECT_EQ(verbalBreadcrumb(), "Weapons - "); });
    stage.at(19.6, [] { EXPECT_FALSE(verbalMenuIsOpen()); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, WhatIsGoneOrOutOfReachIsGreyed) {
    Stage stage(onCommand(9));
    stage.setFrameRate(10);
    stage.at(8, [] {
        EXPECT_EQ(linesOf(2), "oo-ooo");
        EXPECT_EQ(linesOf(21), "-o");  // we are in the first system
        shipSetPeople(&own(), 12, ShipPeople::marines, PeopleKind::healthy);
        named("Prism")->MaxEnemies = 8;
        EXPECT_EQ(linesOf(45), "*o------o");
        EXPECT_EQ(linesOf(451), "oooooooo-");  // it has no cloak

        EXPECT_EQ(linesOf(3), "ooooo");
        shipDelete(named("Long Patience"));
        for (const Ref<Ship>& fighter : std::vector(own().fighters)) shipDelete(fighter.get());
        EXPECT_EQ(linesOf(32), "---------");
        EXPECT_EQ(itemAt(34)->text, "Hail Fleet Commander");
        EXPECT_FALSE(isOffered(34));
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, TheReticlePicksTheNearestShipThatIsInItNow) {
    Stage stage(onCommand(1, R"(
        var near = place("Dask Cruiser", "Near", 1, 0, 0, 2000)
        wait 400
        moveobject(near, 0, 0, -2000))"));
    stage.at(0.3, [] {
        own().targetingMode = TargetingMode::enemies;
        press(81);
        EXPECT_EQ(shipTargetShip(&own()), named("Near"));
        EXPECT_TRUE(own().target->locked);
    });
    stage.at(0.8, [] {
        press(81);
        EXPECT_EQ(shipTargetShip(&own()), named("Prism"));
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, TheHelmWarpsWhereItIsTold) {
    const auto goOn = [](float reached, int code) {
        EXPECT_NEAR(own().object->position.z, reached, 50000);
        EXPECT_FALSE(own().flags.hasAny(shipWarpStates));
        EXPECT_EQ(answerTo(code), "vhelm01");
    };
    Stage stage(onCommand(116, "moveobject(prize, 0, 0, -150000)"));
    stage.setFrameRate(10);
    stage.at(0.5, [&] {
        shipSetTargetObject(&own(), named("Prism"));
        goOn(0, 23);
    });
    stage.at(35, [&] { goOn(-150000, 221); });
    stage.at(70, [&] { goOn(900000, 2126); });
    stage.at(115, [] { EXPECT_EQ(spaceGetSystemName(own().location), "Drumhal"); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(VerbalOrders, FightersLeaveTheirBayAndComeBack) {
    const auto out = [] {
        return std::ranges::count_if(own().fighters, [](const Ref<Ship>& fighter) {
            return !fighter->flags.has(ShipState::hidden);
        });
    };
    Stage stage(onCommand(70));
    stage.setFrameRate(10);
    stage.at(0.5, [] { press(3294); });
    stage.at(12, [&] {
        EXPECT_EQ(out(), 2);
        EXPECT_EQ(linesOf(32), "ooo-----o");
        press(3297);
    });
    stage.at(69, [&] { EXPECT_EQ(out(), 0); });
    EXPECT_EQ(stage.run().failure, "");
}

// Alone with their carrier they fly on the wrong side of it for their bays.
TEST(VerbalOrders, FightersDontMeetBeforeTheirBays) {
    Stage stage(onCommand(45, "op_AICommandWith1Arg(\"deleteWingman\", escort)"));
    stage.at(0.5, [] { press(3294); });
    stage.at(14, [] { press(3297); });
    stage.at(44, [] {
        for (const Ref<Ship>& fighter : own().fighters)
            EXPECT_TRUE(fighter && fighter->flags.has(ShipState::hidden));
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(AwayTeams, FollowTheirMarinesAlsoWithoutTheMultiDisplay) {
    const auto expectTeam = [](TeamState state, std::string_view lines) {
        EXPECT_EQ(linesOf(4).substr(4, 2), lines);
        EXPECT_EQ(securityTeams(&own())[0].state, state);
    };
    Stage stage(onCommand(42));
    stage.setFrameRate(10);
    stage.at(8, [&] {
        hudSetOption(HudOption::multiDisplay, false);
        EXPECT_EQ(answerTo(45222), "vsecu09");
        expectTeam(TeamState::beamingOver, "o-");
        // As if the first of them had fallen already: the others still try to follow.
        securityTeams(&own())[0].state = TeamState::aboard;
        expectTeam(TeamState::beamingOver, "o-");
        EXPECT_EQ(answerTo(45), "");  // cancels
        expectTeam(TeamState::assembled, "oo");
        EXPECT_EQ(answerTo(46), "");  // nobody is there
        press(45222);
        resourceTurnOff(own().transporter);
    });
    stage.at(14.5, [&] {
        expectTeam(TeamState::assembled, "--");  // the transport has ended without a word
        press(445);
    });
    stage.at(21, [] { EXPECT_EQ(answerTo(45222), "vsecu09"); });
    stage.at(27.5, [&] {
        press(4);
        EXPECT_EQ(securityTeams(&own())[0].state, TeamState::aboard);
        EXPECT_EQ(securityGetLabel(securityTeams(&own())[0].objective), "Impulse");
    });
    stage.at(34, [&] {
        EXPECT_EQ(answerTo(46), "vsecu10");
        expectTeam(TeamState::beamingBack, "-o");
        press(46);  // cancels
        expectTeam(TeamState::aboard, "oo");
        press(46);
    });
    stage.at(41, [&] {
        press(4);
        EXPECT_EQ(securityTeams(&own())[0].state, TeamState::free);
        EXPECT_FALSE(FindBoardingParty(&own(), named("Prism")));
    });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(AwayTeams, AreFreeAgainWhenTheyJoinAnotherOrLoseTheirShipOrTheirTargets) {
    Stage stage(onCommand(9));
    stage.setFrameRate(10);
    stage.at(8, [] {
        SecurityTeams& teams = securityTeams(&own());
        for (float x = 0; SecurityTeam & team : teams) {
            Ship* const boarded = loadShipSystems("cfre", false, x += 3000, 9000, 0);
            AddBoardingParty(&own(), boarded)->targets = {"WARP"};
            team = {TeamState::beamingOver, 5, securityCapture, boarded};
        }
        EXPECT_EQ(answerTo(4511), "");  // no team is left
        EXPECT_EQ(teams[0].objective, 0);

        teams[1].ship = teams[0].ship;
        shipDelete(teams[2].ship.get());
        FindBoardingParty(&own(), teams[3].ship.get())->targets.clear();
        securityUpdateTeams(&own());
        for (const SecurityTeam& team : teams)
            EXPECT_EQ(team.state, &team == &teams[0] ? TeamState::aboard : TeamState::free);
    });
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
