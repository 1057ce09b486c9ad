#include "game/ai/process/leaveterrain.h"

#include "game/ai/plan/builders.h"
#include "game/world/galaxy/starsystem.h"
#include "tests/game/ai/process/airfield.h"

namespace {

using LeaveTerrain = Airfield;

TEST_F(LeaveTerrain, ABeltIsLeftByItsNearerFaceAndAShellOutward) {
    SystemBody planet, terrain;
    planet.ship = addPlanet({}, 1000);
    terrain.parent = &planet;
    const std::pair<BodyType, DVector> rows[] = {{BodyType::belt, {0, -1, 0}},
                                                 {BodyType::shell, {1, 0, 0}}};
    for (const auto& [type, way] : rows) {
        terrain.type = type;
        Ship* ship = launch({50000, -100, 0});
        order(ship, leafPlan("Leave", [&](const PlanKit& kit) {
                  return RDisabling(LeaveTerrainProcess(&terrain, kit.point, kit.up, kit.heading),
                                    kit.flyU());
              }));
        fly(10);
        EXPECT_GT(vec3Dot(shipWorldVelocity(ship), way), 0.95 * topSpeed);
    }
}

}  // namespace
