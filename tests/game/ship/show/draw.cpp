#include "game/ship/show/draw.h"

#include "engine3d/light.h"
#include "tests/game/ship/flying.h"

namespace {

TEST_F(Flying, EachLevelOfDetailBeginsAtItsDistance) {
    Ship* ship = addShip("Ember");
    for (const float distance : {0.0f, 5000.0f, 20000.0f}) giveModel(ship, 100, distance);
    const std::pair<float, size_t> cases[] = {{4999, 0}, {5000, 1}, {90000, 2}, {19999, 1}, {0, 0}};
    for (const auto& [distance, level] : cases) {
        shipChooseDetail(ship, distance);
        EXPECT_EQ(ship->scene, ship->scenes[level].scene) << distance;
    }
}

TEST_F(Flying, AFireRidesOnItsPartAndStaysWhenTheShipGoes) {
    Ship* ship = addShip("Ember", {100, 0, 0});
    const ObjectTree part(objectCreate());
    part->position = {0, 10, 0};
    matrixRotationZ(part->orientation, 1);
    effectAttachToObject({.owner = ship->object,
                          .anchor = part.get(),
                          .position = {100, 10, 5},
                          .location = {},
                          .light = true});
    const Light* const flash = lightNext(nullptr);
    ASSERT_TRUE(flash);
    ship->object->position = {300, 0, 0};
    effectsDraw();
    EXPECT_LT(vectorDistance(flash->position, {300, 10, 5}), 1e-3);
    shipDelete(ship);
    effectsDraw();
    EXPECT_LT(vectorDistance(flash->position, {300, 10, 5}), 1e-3);
}

TEST_F(Flying, WrongLinesOfTheExplosionsAddNoGraphic) {
    explosionsRead(
        "fire1: opaque: nowhere\nfire9: opaque: a\nfire1: transparent: 99,0\nfire1\n:::");
    EXPECT_EQ(explosionPick(ExplosionClass::fire1), nullptr);
    EXPECT_EQ(explosionFind("nowhere"), nullptr);
}

}  // namespace
