#include "game/hud/keys/joykeys.h"

#include "tests/support/windowsystem.h"

#include <gtest/gtest.h>

TEST(JoyKeys, AHeldKeyComesAgainEveryHalfSecond) {
    WindowSystem system;
    system.input.press(0x4F);  // keypad 1
    system.input.press(0x38);  // Alt
    system.poll();
    EXPECT_EQ(joyKeyPoll('a'), 'a');
    std::vector<int> codes;
    for (int i = 0; i < 12; ++i) {
        for (int code; (code = joyKeyPoll(-1)) != -1;) codes.push_back(code);
        system.clock.advance(100);
    }
    EXPECT_EQ(codes, (std::vector{513, 527, 513, 527, 513, 527}));
    EXPECT_FALSE(joyKeyIsDown(256));
}
