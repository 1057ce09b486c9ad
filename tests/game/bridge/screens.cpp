#include "game/bridge/interfacestack.h"
#include "game/bridge/screenfile.h"
#include "game/bridge/screenshow.h"
#include "game/bridge/sensorstatic.h"
#include "game/core/options.h"
#include "game/screen/namedwindows.h"
#include "game/ship/ship.h"
#include "tests/support/windowsystem.h"

#include <gtest/gtest.h>

namespace {

class Screens : public testing::Test {
protected:
    Screens() {
        nwinSetScreenSize(640, 480);
        shipInitScreens(&ship);
    }
    Screen& read(std::string_view text, std::string_view name = "main") {
        shipParseScreenText(&ship, name, text, "test.sdf");
        return *shipFindScreen(&ship, name);
    }

    WindowSystem system;
    Ship ship;
};

TEST_F(Screens, ADefinitionGivesViewHotSpotsAndAnimations) {
    nwinSetScreenSize(800, 600);
    const Screen& screen = read(
        "# a comment\nnoblank\nunknown 1\nBACKGROUND room.gfx\n3d 8,16,320, 240,glass.gfx\n"
        "region door 1,2,3,4,5,6 Science hand.mdf 3\nregion odd 1,2,3 Medical\n"
        "anim 10,20,30,40 blink.flc\nbridgeanim crew,5,6,sit\naddbridgeanim crew,walk\n");
    EXPECT_EQ(screen.background, "room.gfx");
    EXPECT_EQ(screen.view3D->width, 400);
    EXPECT_EQ(screen.view3D->picture, "glass.gfx");
    ASSERT_EQ(screen.menuItems.size(), 2u);
    EXPECT_EQ(screen.menuItems[0].points.size(), 3u);
    EXPECT_EQ(screen.menuItems[0].command, "Science");
    EXPECT_EQ(screen.menuItems[0].pointerValue, 3);
    EXPECT_EQ(screen.menuItems[1].points.size(), 1u);
    EXPECT_EQ(screen.menuItems[1].command, "");
    EXPECT_EQ(screen.anims.at(0).x, 13);
    EXPECT_EQ(screen.anims.at(0).name, "blink.flc");
    EXPECT_EQ(screen.animGroups.front().movies, (std::vector<std::string>{"sit", "walk"}));
}

TEST_F(Screens, ControlsGatherModesAndKeepTheirFirstPictures) {
    Screen& screen = read(
        "interface aVeryLongNameOfAControl 7 1,2,30,40\ninterface aVeryLongNameOfAControl 0 "
        "0,0,5,5\n"
        "interface huge 0 0,0,30000,30000\ninterface flat 0 0,0,10,0\ninterface second 0 0,0,5,5\n"
        "radar aVeryLongNameOfAControl 0 a.gfx,b.gfx\nleftRadar aVeryLongNameOfAControl c.gfx\n"
        "submenu second 2\nradar second 4 a,b\n");
    ASSERT_EQ(screen.controls.size(), 2u);
    const InterfaceControl& first = screen.controls.front();
    EXPECT_EQ(first.modes.word(), 0x8001u);
    EXPECT_EQ(first.subImages.at(1).name, "b.gfx");
    EXPECT_EQ(screen.controls.back().modes.word(), 0x808009u);

    shipLoadMenuPictures(&screen);
    EXPECT_EQ(first.kind, ControlKind::radar);
    EXPECT_EQ(shipGetRadarControl(), &screen.controls.back());
    ship.screens.reset();
    EXPECT_EQ(shipGetRadarControl(), nullptr);
}

TEST_F(Screens, TheStackHasFourLevelsAndEachKeepsItsScreen) {
    read("");
    ASSERT_TRUE(shipSelectView(&ship, "MAIN"));
    for (const bool fits : {true, true, true, false})
        EXPECT_EQ(shipPushInterface(&ship, 1, {}), fits);
    read("", "later");
    EXPECT_TRUE(shipSelectView(&ship, "later"));
    EXPECT_FALSE(shipSelectView(&ship, "none"));
    for (const bool pops : {true, true, true, false}) EXPECT_EQ(shipPopInterface(&ship), pops);
    EXPECT_EQ(shipGetScreen(&ship)->name, "main");

    read("", "Fullview");
    optionsFlagSet(optionFullscreen);
    shipSelectScreen(&ship, "later");
    EXPECT_EQ(shipGetScreen(&ship)->name, "Fullview");
}

TEST_F(Screens, AControlThatChangesItsKindIsPaintedOnlyInsideItsWindow) {
    Screen& screen = read("interface edge 0 90,-5,40,40\nverbalOrders edge 1\n");
    shipSelectView(&ship, "main");
    shipStorePlayer(&ship);
    nwinSelect(nwinCreate("small", 0, 0, 100, 20, 0, {}));
    std::fill_n(nwinGetBuffer(), 2000, 77);
    shipLoadMenuPictures(&screen);

    shipSetInterfaceMode("edge", ControlKind::alert);
    EXPECT_EQ(screen.controls.front().kind, ControlKind::radar);
    shipSetInterfaceMode("edge", ControlKind::verbalOrders);
    EXPECT_EQ(screen.controls.front().kind, ControlKind::verbalOrders);
    EXPECT_EQ(std::count(nwinGetBuffer(), nwinGetBuffer() + 2000, 77), 1800);
    nwinDelete("small");
    shipSetInterfaceMode("edge", ControlKind::radar);
}

TEST_F(Screens, StaticNeedsWeakSensorsAndEveryKindStaysInItsArea) {
    Resource sensors;
    sensors.efficiency = 1;
    ship.sensors = &sensors;
    const float clear = 0.7f / resourceGetEffectiveEfficiency(&sensors);
    for (const int kind : {1, 2, 4, 8, 16}) {
        ship.sensorStatic.reset();
        std::vector<uint8_t> pixels(20 * 10, 200);
        EXPECT_FALSE(shipDrawSensorStatic(&ship, pixels.data(), 16, 10, 20, kind, clear, 0));
        EXPECT_TRUE(shipDrawSensorStatic(&ship, pixels.data(), 16, 10, 20, kind, 0, 0));
        EXPECT_LT(std::ranges::count(pixels, 200), 200) << kind;
        for (size_t i = 0; i < pixels.size(); ++i) EXPECT_TRUE(i % 20 < 16 || pixels[i] == 200);
    }
}

}  // namespace
