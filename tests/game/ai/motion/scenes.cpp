#include "game/ai/motion/shipgeometry.h"
#include "game/core/frametime.h"
#include "game/ship/ship.h"
#include "tools/stage/stage.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

TEST(HelmScene, At30FramesTheKeysDoTheSameWithinTheLimitsOfTheClass) {
    constexpr double rounding = 1.01;
    Stage stage("helm");
    stage.setFrameRate(30);
    Vector lastSpin;
    double lastSpeed = 0, fastest = 0;
    stage.everyFrame([&] {
        const Ship* const ship = shipGetPlayer();
        if (!ship) return;
        const double step = mainGetFrameTime() * rounding, speed = shipVelocityInShipFrame(ship).z;
        const double gain = speed - std::exchange(lastSpeed, speed);
        fastest = std::max(fastest, speed / ship->MaxVelocity);
        EXPECT_LE(gain, ship->MaxAcceleration.z * step);
        EXPECT_GE(gain, ship->MaxAcceleration.z * step / -2);
        const Vector spin = ship->currentAngularVelocity;
        const Vector change = spin - std::exchange(lastSpin, spin);
        for (int axis = 0; axis < 3; ++axis) {
            EXPECT_LE(std::abs(spin[axis]), ship->MaxAngularVelocity[axis] * rounding);
            EXPECT_LE(std::abs(change[axis]), ship->MaxAngularAcceleration[axis] * step);
        }
    });
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_NEAR(fastest, 1, 0.02);
}

}  // namespace
