#include "platform/directinput.h"
#include "platform/process.h"

#include <gtest/gtest.h>
#include <SDL.h>

namespace {

// Joysticks that SDL makes up take the way of real ones.
struct JoystickTest : testing::Test {
    JoystickTest() {
        EXPECT_TRUE(Process::real().loadLibrary(Library::input));
        stick = plug();
    }
    ~JoystickTest() override {
        unplug(stick);
        Process::real().freeLibrary(Library::input);
    }
    static SDL_Joystick* plug() {
        return SDL_JoystickOpen(SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_FLIGHT_STICK, 4, 8, 1));
    }
    static void unplug(SDL_Joystick*& joystick) {
        if (!joystick) return;
        for (int i = SDL_NumJoysticks(); i-- > 0;)
            if (SDL_JoystickGetDeviceInstanceID(i) == SDL_JoystickInstanceID(joystick))
                SDL_JoystickDetachVirtual(i);
        SDL_JoystickClose(std::exchange(joystick, nullptr));
    }
    DirectInput& input = DirectInput::real();
    SDL_Joystick* stick;
};

TEST_F(JoystickTest, AxesButtonsAndHatAreRead) {
    ASSERT_TRUE(stick);
    const auto info = input.joystickInfo(0);
    ASSERT_TRUE(info);
    EXPECT_TRUE(info->hat && info->rudder);
    SDL_JoystickSetVirtualAxis(stick, 0, -32768);
    SDL_JoystickSetVirtualAxis(stick, 1, 32767);
    SDL_JoystickSetVirtualAxis(stick, 2, 100);
    SDL_JoystickSetVirtualButton(stick, 5, 1);
    SDL_JoystickSetVirtualHat(stick, 0, SDL_HAT_LEFT);
    JoystickReading reading;
    ASSERT_EQ(input.readJoystick(0, reading), JoystickError::none);
    EXPECT_EQ(reading.x, 0);
    EXPECT_EQ(reading.y, 65535);
    EXPECT_EQ(reading.rudder, 32868);
    EXPECT_EQ(reading.buttons, 0x20u);
    EXPECT_EQ(reading.hat, 27000);
    SDL_JoystickSetVirtualHat(stick, 0, SDL_HAT_CENTERED);
    ASSERT_EQ(input.readJoystick(0, reading), JoystickError::none);
    EXPECT_EQ(reading.hat, hatCentred);
    EXPECT_EQ(input.readJoystick(2, reading), JoystickError::badDevice);
}

TEST_F(JoystickTest, AStickMayBePulledOutAndComeBack) {
    SDL_Joystick* second = plug();
    ASSERT_TRUE(input.joystickInfo(0) && input.joystickInfo(1));
    unplug(stick);
    JoystickReading reading;
    EXPECT_EQ(input.readJoystick(0, reading), JoystickError::unplugged);
    EXPECT_EQ(input.readJoystick(1, reading), JoystickError::none);
    stick = plug();
    EXPECT_EQ(input.readJoystick(0, reading), JoystickError::none);
    unplug(second);
    EXPECT_EQ(input.readJoystick(1, reading), JoystickError::unplugged);
}

}  // namespace
