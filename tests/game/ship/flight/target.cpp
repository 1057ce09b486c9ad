#include "game/ship/flight/target.h"

#include "game/ai/combat/evaluation.h"
#include "game/ship/flight/targetchoice.h"
#include "game/ship/life/death.h"
#include "game/ship/load/classes.h"
#include "game/ship/load/shipdefaults.h"
#include "game/world/objects.h"
#include "tests/game/ship/flying.h"

namespace {

class Targets : public Flying {
protected:
    Ship* player = addPlayer();
    Ship* far = addCruiser("Far", {0, 0, 900}, 1);
    Ship* near = addCruiser("Near", {0, 0, 500}, 1);
    Ship* ally = addCruiser("Ally", {0, 0, -200}, 0);

    const ShipDefaults defaults = shipDefaults();

    Targets() { player->targetingMode = TargetingMode::enemies; }
    ~Targets() override { shipDefaults() = defaults; }
    Ship* target() const { return shipTargetShip(player); }
};

TEST_F(Targets, CyclingWrapsAndKeepsToTheMode) {
    for (const Ship* expected : {far, near, far}) {
        shipTargetNext(player);
        EXPECT_EQ(target(), expected);
    }
    shipTargetPrev(player);
    EXPECT_EQ(target(), near);
    EXPECT_FALSE(player->lockedTarget);

    optionValues().targetAutoSelect = false;
    player->targetingMode = TargetingMode::friends;
    shipTargetNext(player);
    EXPECT_EQ(target(), ally);
    EXPECT_EQ(player->lockedTarget, ally);

    far->flags2.set(ShipState2::celestialBody);
    player->targetingMode = TargetingMode::celestial;
    shipTargetNext(player);
    EXPECT_EQ(target(), far);

    player->scanners->efficiency = 0.2f;
    shipTargetNext(player);
    EXPECT_FALSE(player->target);
}

TEST_F(Targets, WhatCantBeScannedIsLetGoAndNotChosenAgain) {
    shipSetTargetObject(player, near);
    near->flags.set(ShipState::unscannable);
    fly(0.1);
    EXPECT_EQ(target(), far);
}

TEST_F(Targets, AChoiceStandsForFourSecondsAndALockedOneForGood) {
    addCruiser("Farther", {0, 0, 700}, 1);
    shipSetTargetObject(player, far);
    fly(3.9);
    EXPECT_EQ(target(), far);
    fly(0.3);
    EXPECT_EQ(target(), near);

    shipSetTargetObject(player, far);
    shipLockTarget(player);
    fly(5);
    EXPECT_EQ(target(), far);

    // A station does so, and a script again and again. The brackets round it are still.
    shipSetTargetObject(player, ally);
    fly(1);
    EXPECT_EQ(target(), ally);
    EXPECT_EQ(player->target->lockTime, 0);
}

TEST_F(Targets, APauseCountsForNoChoice) {
    for (Ship* const choice : {far, static_cast<Ship*>(nullptr)}) {
        choice ? shipSetTargetObject(player, choice) : shipDismissTarget(player);
        fly(2);
        shipsSetPaused(1);
        passTime(5);
        shipsSetPaused(0);
        fly(1.8);
        EXPECT_EQ(target(), choice);
        fly(0.4);
        EXPECT_EQ(target(), near);
    }
}

TEST_F(Targets, ALockEndsWithItsShip) {
    shipSetTargetObject(player, near);
    shipLockTarget(player);
    fly(5);
    EXPECT_EQ(target(), near);
    near->Scale = 2;  // it leaves a hulk, which still lies nearest
    shipDie(near, 0);
    fly(5);
    EXPECT_EQ(target(), far);
}

TEST_F(Targets, WhatTheSensorsOnlyGlimpseIsLostWhenItCloaks) {
    shipDefaults().MinimumSensorLevelForSeeingShips = 1e9;
    shipDefaults().glimpse.MaxTimeInSecWithAGlimpse = -1;
    shipSetTargetObject(player, far);
    fly(1);
    EXPECT_FALSE(shipCanSee(player, far));
    EXPECT_EQ(target(), far);
    far->flags.set(ShipState::cloaking);
    fly(0.1);
    EXPECT_EQ(target(), nullptr);
}

TEST_F(Targets, AnEnemyStaysWhateverListIsChosen) {
    for (const TargetingMode list :
         {TargetingMode::friends, TargetingMode::neutrals, TargetingMode::all}) {
        player->targetingMode = list;
        shipSetTargetObject(player, far);
        fly(5);
        EXPECT_EQ(target(), far);
    }
}

TEST_F(Targets, ALockedShipComesBackWithTheSensors) {
    shipSetTargetObject(player, far);
    shipLockTarget(player);
    player->scanners->efficiency = 0.1f;
    shipUpdateTarget(player);
    EXPECT_EQ(target(), nullptr);
    player->scanners->efficiency = 1;
    shipUpdateTarget(player);
    ASSERT_EQ(target(), far);
    EXPECT_TRUE(player->target->locked);
}

TEST_F(Targets, ASubtargetIsRememberedAndGoesWithItsShip) {
    shipSetTargetObject(player, far);
    shipSetSubtarget(player, near->warp);
    EXPECT_EQ(shipGetSubtarget(player), nullptr);
    shipSetSubtarget(player, far->warp);
    shipSetTargetObject(player, near);
    EXPECT_EQ(shipGetSubtarget(player), nullptr);
    shipSetTargetObject(player, far);
    EXPECT_EQ(shipGetSubtargetResource(player), far->warp);

    shipDelete(far);
    EXPECT_NE(target(), far);
    EXPECT_EQ(shipGetSubtarget(player), nullptr);
}

TEST_F(Targets, AnObjectsPointsGoRound) {
    const ObjectTree place(objectCreate());
    WorldObject rock;
    rock.object = place.get();
    rock.targetPoints = {{"a"}, {"b"}, {"c"}};
    shipSetTargetObject(player, &rock);
    for (const int expected : {0, 1, 2, 0}) {
        ASSERT_TRUE(shipGetSubtarget(player));
        EXPECT_EQ(shipGetSubtarget(player)->point, expected);
        shipNextSubtarget(player);
    }
}

TEST_F(Targets, TheFacingIsThatOfTheLongestAxisInTheOthersFrame) {
    far->object->position = {};
    matrixRotationY(far->object->orientation, 1);
    const std::pair<Vector, Resource*> cases[] = {
        {{0, 0, 9}, far->ShieldFore},      {{3, 3, -9}, far->ShieldAft},
        {{9, 8, 8}, far->ShieldStarboard}, {{-9, 0, 1}, far->ShieldPort},
        {{1, 9, 8}, far->ShieldTop},       {{0, -9, 0}, far->ShieldBottom}};
    for (const auto& [where, facing] : cases) {
        player->object->position = far->object->orientation * where;
        EXPECT_EQ(shipGetShieldFacing(player, far), facing) << facing->name;
    }
}

}  // namespace
