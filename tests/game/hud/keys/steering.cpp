#include "game/hud/keys/steering.h"

#include "game/frontend/options.h"
#include "game/hud/keys/joystick.h"
#include "game/ship/ship.h"
#include "tests/support/windowsystem.h"

#include <gtest/gtest.h>

TEST(Steering, TurnsTheShipOrItsGuns) {
    Ship ship;
    ship.MaxAngularVelocity = {1, 1, 1};
    mainSteerShip(&ship, 24, -480, 48);
    EXPECT_FLOAT_EQ(ship.angularVelocity[1], 0.5f);
    EXPECT_FLOAT_EQ(ship.angularVelocity[0], 1);
    EXPECT_FLOAT_EQ(ship.angularVelocity[2], 0);  // no rudder
    ship.flags2.set(ShipState2::gunnery);
    mainSteerShip(&ship, 0, 0, 0);  // Padlock: still the ship
    EXPECT_FLOAT_EQ(ship.angularVelocity[1], 0);
    optionsPadlock() = 0;
    mainSteerShip(&ship, 64, 64, 0);
    mainSteerShip(&ship, 1, 1, 0);
    EXPECT_FLOAT_EQ(ship.gunneryPitch.commandedRate, -0.838f);
    EXPECT_FLOAT_EQ(ship.gunneryYaw.commandedRate, 0.838f);
    EXPECT_FLOAT_EQ(ship.angularVelocity[1], 0);
}

TEST(Steering, ThePointerDragsItsAnchor) {
    WindowSystem system;
    Ship ship;
    ship.MaxAngularVelocity = {1, 1, 1};
    int dx, dy;
    const auto drag = [&](int x) {
        system.input.move(x, 0);
        steerByMouse(&ship);
        EXPECT_TRUE(mainGetSteeringOffset(dx, dy));
        return dx;
    };
    steerByMouse(&ship);
    EXPECT_FALSE(mainGetSteeringOffset(dx, dy));
    system.input.buttons(false, true);
    EXPECT_EQ(drag(0), 0);
    EXPECT_TRUE(system.input.mouseHeld);
    EXPECT_EQ(drag(300), 120);
    EXPECT_GT(ship.angularVelocity[1], 0) << "to the right";
    EXPECT_EQ(drag(-30), 90);
    system.input.buttons(false, false);
    steerByMouse(&ship);
    EXPECT_FALSE(mainGetSteeringOffset(dx, dy));
    EXPECT_FLOAT_EQ(ship.angularVelocity[1], 0);
    system.input.buttons(false, true);
    EXPECT_EQ(drag(50), 0);  // a new anchor
}

TEST(Steering, AMouseOrStickAtRestLeavesTheShipToTheKeys) {
    WindowSystem system;
    Ship ship;
    ship.MaxAngularVelocity = {1, 1, 1};
    system.input.joysticks[0].reading = {32768, 32768, 32768, 0, hatCentred};
    joystickInit();
    joystickSetCalibration(0, {0, 0, 0}, {65535, 65535, 65535}, {32768, 32768, 32768},
                           {64, 64, 64});
    steeringSetJoystick(true);
    const auto rateAfter = [&](void (*steer)(Ship*), float keys) {
        ship.angularVelocity[1] = keys;
        steer(&ship);
        return ship.angularVelocity[1];
    };
    EXPECT_FLOAT_EQ(rateAfter(steerByMouse, 0.3f), 0.3f);
    EXPECT_FLOAT_EQ(rateAfter(steerByJoystick, 0.3f), 0.3f);

    system.input.joysticks[0].reading.x = 65535;
    EXPECT_FLOAT_EQ(rateAfter(steerByJoystick, 0.3f), 1);
    EXPECT_TRUE(mainStickIsHeld());
    system.input.joysticks[0].reading.y = 65535;
    steerByJoystick(&ship);
    EXPECT_LT(ship.angularVelocity[0], 0) << "pulled back, it lifts the nose";
    system.input.joysticks[0].error = JoystickError::unplugged;  // its battery is empty
    EXPECT_FLOAT_EQ(rateAfter(steerByJoystick, 1), 0);
    EXPECT_FLOAT_EQ(rateAfter(steerByJoystick, 0.3f), 0.3f);
    EXPECT_FALSE(mainStickIsHeld());
}

TEST(Steering, AnUncalibratedJoystickStaysOff) {
    mainToggleJoystick(0);
    EXPECT_FALSE(mainGetUseJoystick());
    mainEnableJoystick(0);
    EXPECT_TRUE(mainGetUseJoystick());
    mainToggleJoystick(0);
    EXPECT_FALSE(mainGetUseJoystick());
}
