#include "game/ship/flight/collide.h"

#include "game/ship/flight/probes.h"
#include "game/sound/sfx.h"
#include "tests/game/ship/flying.h"

namespace {

class Collisions : public Flying {
protected:
    Ship* addBody(const char* name, float z, float radius = 100) {
        Ship* ship = addCruiser(name, {0, 0, z});
        giveModel(ship, radius);
        return ship;
    }
};

TEST_F(Collisions, ShipsTouchAtFourFifthsOfTheirRadiiAndBothAreHurt) {
    Ship *a = addBody("A", 0), *b = addBody("B", 161);
    a->object->localVelocity = {0, 0, 200};
    EXPECT_FALSE(shipCollideShips(a, b));
    b->object->position.z = 159;
    b->parentShip = a;
    EXPECT_FALSE(shipCollideShips(a, b));
    b->parentShip.reset();
    b->flags.set(ShipState::hidden);
    shipsCollideAll();
    EXPECT_EQ(b->hull->efficiency, 1);
    b->flags.clear(ShipState::hidden);
    shipsCollideAll();
    EXPECT_LT(a->hull->efficiency, 1);
    EXPECT_LT(b->hull->efficiency, 1);
}

TEST_F(Collisions, ThePlayerHasToTouchPolygons) {
    Ship *player = addBody("Ember", 0), *other = addBody("Other", 50);
    shipStorePlayer(player);
    EXPECT_FALSE(shipCollideShips(player, other));
}

TEST_F(Collisions, APlanetDestroysWhatTouchesItWithABlast) {
    Ship *ship = addBody("Ember", 1000), *planet = addBody("Planet", 0, 950);
    planet->flags2.set(ShipState2::celestialBody);
    ship->Scale = 5;
    shipsCollideAll();
    EXPECT_TRUE(ship->flags.has(ShipState::destroyed));
    EXPECT_EQ(effectsCount(), 1u);
    EXPECT_EQ(planet->hull->efficiency, 1);
}

TEST_F(Collisions, TheWarningLooksFiveSecondsAhead) {
    ASSERT_TRUE(sfxGetSetting(sfxSoundEnabled));
    Ship *player = addBody("Ember", 0), *ahead = addBody("Ahead", 1000);
    addBody("Astern", -1000);
    addBody("Just launched", 170)->object->localVelocity = {0, 0, 200};
    shipStorePlayer(player);
    player->object->localVelocity = {0, 0, 155};
    shipsCollideAll();
    EXPECT_EQ(shipGetProximityShip(), nullptr);
    player->object->localVelocity = {0, 0, 165};
    shipsCollideAll();
    EXPECT_EQ(shipGetProximityShip(), ahead);
    sfxSetSetting(sfxSoundEnabled, 0);  // the display warns also without the alarm's sound
    shipsCollideAll();
    EXPECT_EQ(shipGetProximityShip(), ahead);
    sfxSetSetting(sfxSoundEnabled, 1);
    player->object->localVelocity = {};
    shipsCollideAll();
    EXPECT_EQ(shipGetProximityShip(), ahead) << "for a moment, since the forecast wavers";
}

TEST_F(Collisions, SteppingThroughProbesPassesOverDeadOnes) {
    Ship* ship = addShip("Ember");
    Ship *a = addShip("A"), *b = addShip("B"), *c = addShip("C");
    addSystem(ship, "Probe")->probes = {a, b, c};
    shipDelete(b);
    EXPECT_EQ(shipGetNextProbe(ship, nullptr), a);
    EXPECT_EQ(shipGetNextProbe(ship, a), c);
    EXPECT_EQ(shipGetNextProbe(ship, c), a);
    EXPECT_EQ(shipGetNextProbe(ship, b), c);
    EXPECT_EQ(shipGetPrevProbe(ship, b), a);
    EXPECT_EQ(shipGetPrevProbe(ship, nullptr), c);
    EXPECT_EQ(shipGetPrevProbe(ship, ship), nullptr);
}

}  // namespace
