#include "math/profiles.h"

#include "math/interpolate.h"

#include <gtest/gtest.h>

namespace {

TEST(Profiles, MatchTheirClosedForms) {
    const double rows[][2] = {
        // 10 down to 0 at the rate 2 takes 5 seconds and 25 units.
        {PositionTimeDtFromNowForStepDown(-45, 1, 0, 10, 2), -35},
        {PositionTimeDtFromNowForStepDown(-45, 4, 0, 10, 2), -9},
        {PositionTimeDtFromNowForStepDown(-24, 5, 2, 10, 2), 2},
        {PositionTimeDtFromNowForStepDown(-5, 1, 3, 10, 0), -2},
        {PositionTimeDtFromNowForStepUp(-10, 2, 5, 10, 1), 0},
        {PositionTimeDtFromNowForStepUp(0, 6, 0, 10, 2), 35},
        {PositionTimeDtFromNowForStepUp(-1, 6, 0, 10, 2), -1},
        {PositionTimeDtFromNowForStepDownThenUpNoHold(-25, 7, 0, 10, 2, 1), 2},
        {PositionTimeDtFromNowForStepDownThenUp(-24, 8, 6, 2, 10, 2, 4), 10},
        {PositionTimeDtFromNowForStepDownThenUp(-25, 7, 6, 0, 10, 2, 1), 0},
        {PositionTimeDtFromNowForStepDownThenUpCentred(-3, 3, 6, 2, 10, 2, 4), 3},
        {PositionTimeDtFromNowForStepUpThenDown(0, 13, 100, 0, 10, 0, 2, 2), 96},
        {PositionTimeDtFromNowForStepUpThenDown(0, 3, 8, 0, 10, 0, 2, 2), 7},
        {PositionTimeDtFromNowForStepUpThenDown(9, 3, 8, 0, 10, 0, 2, 2), 9},
        {PositionTimeDtFromNowForStepUpThenDown(0, 1, 1, 0, 10, 8, 2, 2), 1},
        {PositionTimeDtFromNowForStepDown2x(-33, 6, -12, 0, 4, 10, 2), -1},
        {PositionTimeDtFromNowForStepDown2x(-33, 60, -12, 0, 0, 10, 2), -12},
        {PositionTimeDtFromNowForStepUp2x(0, 4, 11, 2, 4, 10, 2), 16},
        {TimeToTravelDistance(100, 0, 10, 2), 12.5},
        {TimeToTravelDistance(100, 0, 10, 0), never},
        {MinTimeToTravel(100, 10, 2, 2), 15},
        {MinTimeToTravel(8, 10, 2, 2), 4},
    };
    for (const auto& row : rows) EXPECT_NEAR(row[0], row[1], 1e-9) << "row " << &row - rows;
}

TEST(Profiles, AStopIsReachedExactlyAndOnTime) {
    double s = -45;
    int steps = 0;
    for (; s != 0 && steps < 1000; ++steps) s = PositionTimeDtFromNowForStepDown(s, 0.03, 0, 10, 2);
    EXPECT_EQ(steps, 234);  // 7 seconds
}

}  // namespace
