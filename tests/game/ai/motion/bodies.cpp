#include "game/ai/motion/bodies.h"

#include "game/world/galaxy/starsystem.h"
#include "tests/support/testship.h"

namespace {

class Bodies : public ShipTest {
protected:
    Bodies() {
        systemsAllocate(1);
        systemClaimPlace({}, 0);
        system = systemRecordAt({});
        system->bodies.reserve(maxSystemBodies);
        add("Sun", BodyType::sun).coordinates = {100, 0, 0};
    }
    ~Bodies() override { systemsFree(); }

    SystemBody& add(const std::string& name, BodyType type) {
        SystemBody& body = system->bodies.emplace_back();
        body.name = name;
        body.type = type;
        return body;
    }

    StarSystem* system = nullptr;
};

TEST_F(Bodies, StandOnTheirOrbitsOrAtTheirCoordinates) {
    EXPECT_EQ(GetNumberOfOutermostPlanetInSystem({}), 0);
    SystemBody& planet = add("Planet", BodyType::planet);
    planet.major = planet.minor = 1000;
    planet.period = 40;
    add("Moon", BodyType::moon).coordinates = {1, 2, 3};
    EXPECT_EQ(GetNumberOfOutermostPlanetInSystem({}), 1);
    EXPECT_NEAR(GetPositionOfCelestialBodyInSystem(system, 1, 10)->x, 1100, 0.01);
    const auto moon = systemBodyPositionAndSpin(system, 2, 10);
    EXPECT_EQ(moon->position, DVector(1, 2, 3));
    EXPECT_EQ(moon->spin, DMatrix());
    EXPECT_FALSE(GetPositionOfCelestialBodyInSystem(system, 3, 0));
    EXPECT_FALSE(systemPlanetBeltBody(system, 3).body);
}

TEST_F(Bodies, ABeltObstructsItsPlane) {
    SystemBody& belt = add("Rocks", BodyType::belt);
    belt.parentName = "SUN";
    belt.belt.innerRadius = 2e4;
    belt.belt.outerRadius = 3e4;
    belt.belt.height = 1000;
    Ship *sun = addShip("Sun"), *own = addShip("Own", {0, 9e4, 0});
    sun->location = own->location = {};
    sun->flags2.set(ShipState2::celestialBody);
    EXPECT_EQ(shipPointObstructed(own, system, {0, 0, 25000}, true, 0), sun);
    EXPECT_EQ(shipPointObstructed(own, system, {0, 25000, 0}, true, 0), nullptr);
    EXPECT_EQ(shipPointObstructed(own, system, {15000, 0, 0}, true, 0), nullptr);
    EXPECT_EQ(shipPointObstructed(own, system, {15000, 0, 0}, false, 0), sun);
    EXPECT_EQ(shipPointObstructed(own, system, {0, 5900, 0}, true, 0), sun);
    EXPECT_EQ(shipPointObstructed(own, system, {0, 8e4, 0}, true, 2e4), own);
}

}  // namespace
