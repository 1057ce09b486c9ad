#include "game/ai/motion/avoidance.h"

#include "game/ai/motion/agentmotion.h"
#include "game/ai/motion/path.h"
#include "game/ai/motion/shipgeometry.h"
#include "tests/game/weapon/range.h"

namespace {

// A ship that flies along z at 500, a little to starboard of a gun's line of fire.
class Avoidance : public Range {
protected:
    Avoidance() {
        gun = addBox("Gun");
        ship = addBox("Ship", {60, 0, 4000});
        ship->impulse->outputParams = testCurve(10, 0, 20, 1000);
        resourcePrepareTree(ship->impulse);
    }

    // How far the helm moves the desired point and the heading to starboard.
    std::pair<double, double> bend(const std::function<void(Course&)>& adjust) {
        ship->object->localVelocity.z = 500;
        ship->emergencyTurnTime = 0;
        for (Ship& each : ships()) {
            each.lastFrameMs = 0;  // no history is kept here
            shipPredictPath(&each);
        }
        Course course{shipPosition(ship) + DVector(0, 0, 500 * step), {0, 0, 1}};
        adjust(course);
        return {course.point.x - shipPosition(ship).x, course.heading.x};
    }
    bool dodges(Flags<SteerFlag> flags) {
        const auto [point, heading] =
            bend([&](Course& course) { collisionAvoidanceAdjust(ship, nullptr, flags, course); });
        EXPECT_EQ(point > 0, heading > 0);
        EXPECT_GE(heading, 0) << "into the line of fire";
        return heading > 0;
    }

    void expectDodgeOf(WeaponMount* mount) {
        weaponMountFire(mount);
        run(2 * step);
        EXPECT_FALSE(dodges(SteerFlag::avoidShips));
        EXPECT_TRUE(dodges(SteerFlag::avoidShots));
        place(ship, {3000, 0, 1000});
        EXPECT_FALSE(dodges(SteerFlag::avoidShots)) << "out of its way";
        place(ship, {60, 0, 3000});
        shipAgentMotion(ship).mode.set(AgentMode::shotAvoidanceOff);
        EXPECT_FALSE(dodges(SteerFlag::avoidShots));
    }

    Ship *gun = nullptr, *ship = nullptr;
};

TEST_F(Avoidance, ATorpedoIsDodgedToTheNearerSide) { expectDodgeOf(armTorpedo(gun)); }
TEST_F(Avoidance, ABoltIsDodgedToTheNearerSide) { expectDodgeOf(armBeam(gun, {})); }

TEST_F(Avoidance, AFighterKeepsClearOfItsTargetButNotOfItsCarrier) {
    place(gun, {0, 0, 4900});
    const auto bends = [&] {
        return bend([&](Course& course) {
                   collisionAvoidanceAdjust(ship, gun, SteerFlag::avoidShips, course);
               }).second > 0;
    };
    EXPECT_FALSE(bends()) << "a cruiser's manoeuvres see to it themselves";
    ship->flags2.set(ShipState2::carriedFighter);
    EXPECT_TRUE(bends());
    shipAgentMotion(ship).mode.set(AgentMode::ramming);
    EXPECT_FALSE(bends()) << "or it never rams it";
    shipAgentMotion(ship).mode.clear(AgentMode::ramming);
    gun->fighters.push_back(ship);
    EXPECT_FALSE(bends()) << "or it never gets into its bay";
}

TEST_F(Avoidance, InWarpOnlyShipsOnThisSideOfTheWarpPointCount) {
    run(step);
    place(gun, {0, 0, 4900});
    gun->flags.set(ShipState::cloaked);
    for (const double warpPoint : {4500, 9000}) {
        const auto [point, heading] = bend([&](Course& course) {
            shipWarpCollisionAvoidance(ship, {60, 0, warpPoint}, course);
        });
        EXPECT_EQ(heading > 0, warpPoint > 4900) << heading;
    }
}

}  // namespace
