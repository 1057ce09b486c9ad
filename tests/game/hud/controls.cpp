#include "game/core/options.h"
#include "game/hud/hudoptions.h"
#include "game/hud/keys/bindings.h"
#include "game/hud/keys/controllers.h"
#include "game/hud/keys/joystick.h"
#include "game/hud/keys/keycodes.h"
#include "tests/support/windowsystem.h"

#include <gtest/gtest.h>

namespace {

TEST(Bindings, ComeFromThePlayersFileOrTheDefaultsWhichAreThenWritten) {
    OpenDataFolder folder;
    folder.put("custom.kbf", "");
    keyLoadBindings();
    const KeyLists defaults = *keyGetLists();
    EXPECT_EQ(defaults.ascii['9'], 24);
    EXPECT_EQ(defaults.shift[88], 50);
    EXPECT_EQ(keyFunction(50).list, KeyListKind::shift);

    KeyLists read;
    ASSERT_TRUE(keyReadBindingsFile(GamePath("default.kbf"), read));
    EXPECT_TRUE(read.ascii == defaults.ascii && read.direct == defaults.direct &&
                read.shift == defaults.shift);

    folder.put("custom.kbf", "# mine\n3 67 43\n2 67 47\n4 1 1\n1 541 1\n1 5 60\nnonsense\n");
    keyLoadBindings();
    EXPECT_EQ(keyGetLists()->direct[67], 43);
    EXPECT_EQ(keyGetLists()->shift[67], 47);
    EXPECT_EQ(keyGetLists()->ascii, KeyLists().ascii);
}

TEST(ControllerMaps, WrongLinesAreLeftOutAndAssignmentsComeBack) {
    OpenDataFolder folder;
    folder.put("keyfuncs.dat",
               "Comment \"A label\" 40 30\ncomment \"case\" 1 1\nFunction \"short\" 1 2 3\n"
               "Function \"order\" 1 2 3 4 vb1\nFunction \"minus\" 1 2 3 4 VB-5\n"
               "Function \"unknown\" 1 2 3 4 Fly\nComment\nComment \"cut # here\" 1 2\n");
    folder.put("keyfunc2.dat", "Function \"Torpedoes\" 40 50 120 12 firesecondary # held\n");
    folder.put("default.kmf", "0 0\n1 83\n3 0\n2 49\n");
    keyfuncLoadAll();
    ASSERT_EQ(keyfuncRecords().size(), 3u);
    EXPECT_EQ(keyfuncSelectFile("KEYFUNC2.DAT")[0].width, 120);
    EXPECT_EQ(keyfuncFindFunction("FireSecondary"), 2);  // not the order with its row's number

    keyfuncLoadAssignments("default.kmf");
    ASSERT_TRUE(keyfuncSaveAssignments("custom.kmf"));
    keyfuncLoadAll();
    keyfuncLoadAssignments("custom.kmf");
    keyfuncLoadAssignments("none.kmf");
    EXPECT_EQ(keyfuncAssigned(0), nullptr);
    ASSERT_NE(keyfuncAssigned(keyfuncFindButton("space")), nullptr);
    EXPECT_TRUE(keyfuncAssigned(keyfuncFindButton("space"))->held);
}

TEST(KeyCodes, AKeyIsKnownByItsSmallLetter) {
    WindowSystem system;
    keyTablesBuild();
    EXPECT_EQ(keyScanToAscii(30), 'a');
    EXPECT_EQ(keyCodeToScan(532), 259);
    EXPECT_EQ(keyCodeToScan(533), -1);
    EXPECT_EQ(keyScanToAscii(250), 0);
}

TEST(Joystick, HasADeadZoneAndOnlyStraightWaysOfItsHat) {
    FakeMachine machine;
    machine.input.joysticks[0].info = {.hat = true};
    JoystickReading& stick = machine.input.joysticks[0].reading;
    joystickInit();
    joystickSetCalibration(0, {0, 5, 0}, {65535, 5, 65535}, {32768, 5, 32768}, {100, 100, 100});
    int x, y, rudder, buttons;
    for (const auto& [raw, wanted] :
         {std::pair{0, -100}, {26216, 0}, {39327, 0}, {52440, 50}, {65535, 99}}) {
        stick.x = raw;
        joystickReadCalibrated(0, x, y, rudder, buttons);
        EXPECT_EQ(x, wanted) << raw;
    }
    stick.buttons = 0x21;
    stick.hat = 4500;
    EXPECT_EQ(joystickGetRawPosition(0, buttons), 0x201);
    stick.hat = 27000;
    EXPECT_EQ(joystickGetRawPosition(0, buttons), 0x281);
    EXPECT_FALSE(joystickIsPresent(1) || joystickIsCalibrated(2));
}

TEST(HudOptions, SwitchTheirElementsTogether) {
    EXPECT_FALSE(hudTestOption(HudOption::border));
    hudSetOption(HudOption::radar, false);
    hudSetOption(HudOption{10}, false);
    EXPECT_EQ(optionValues().shownGauges, 0xFFBF7FFEu);
}

}  // namespace
