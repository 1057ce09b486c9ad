#include "game/weapon/aim.h"

#include "game/ai/agent/shipai.h"
#include "game/ai/gunnery/bearing.h"
#include "game/ai/gunnery/ranges.h"
#include "game/ai/gunnery/targetvalue.h"
#include "game/ai/gunnery/trigger.h"
#include "game/ai/motion/path.h"
#include "game/core/options.h"
#include "game/weapon/effects/gdds.h"
#include "tests/game/weapon/range.h"

class Aim : public Range {
protected:
    Aim() {
        shipDefaults().scanner = {.fullDistance = 1e5, .floorDistance = 2e5, .floorQuality = 1};
        target->impulse->outputParams = testCurve(10, 100, 20, 2000);
        resourcePrepareTree(target->impulse);
        shipSetTargetObject(gun, target);
    }

    Ship* gun = addBox("Gun");
    Ship* target = addBox("Target", {0, 0, 4000});
    static constexpr ShootFlags ahead = shootAllGroups | Shoot::fore;
};

TEST_F(Aim, TheTriggerLeadsAShipThatCrossesAndBoreSightDoesNot) {
    WeaponMount* mount = armTorpedo(gun);
    for (const bool boreSight : {true, false}) {
        mount->group->flags.set(WeaponFlag::boreSight, boreSight);
        place(target, {0, 0, 4000});
        target->object->localVelocity = {1500, 0, 0};
        gun->object->localVelocity = {0, 800, 0};
        place(gun, {});
        run(step);
        shipFireWeaponsAtTarget(gun, ahead);
        run(1.2);
        EXPECT_NEAR(loss(target->ShieldAft), boreSight ? 0 : 50, 0.01);
    }
}

TEST_F(Aim, ATorpedoGoesAlongItsAxisOnlyForWhoeverSeesWhereThatLeads) {
    const WeaponMount* mount = armTorpedo(gun);
    place(target, {3000, 0, 3000});
    run(step);
    const struct {
        bool inGunneryChair, followsTarget;
        int left;
    } rows[] = {{true, true, 100}, {true, false, 99}, {false, true, 98}};
    for (const auto& [inGunneryChair, followsTarget, left] : rows) {
        gun->flags2.set(ShipState2::gunnery, inGunneryChair);
        optionsPadlock() = followsTarget;
        shipFireWeaponsAtTarget(gun, ahead);
        run(1.2);
        EXPECT_EQ(mount->group->ammunition, left);
    }
}

TEST_F(Aim, TheMarkerStandsWhereTheShotWouldMeetTheTarget) {
    armTorpedo(gun);
    target->object->localVelocity = {1500, 0, 0};
    run(step);
    const AimSolution aim = WhereToAim(gun, {Shoot::secondary, Shoot::fore});
    ASSERT_TRUE(aim.found);
    EXPECT_NEAR(aim.point.x, 660, 45);
    EXPECT_FALSE(WhereToAim(gun, ahead).found) << "of several groups";

    shipClearTarget(gun);
    Vector point;
    EXPECT_FALSE(shipWhereToAim(gun, {Shoot::secondary, Shoot::fore}, point));
    EXPECT_EQ(point, (Vector{0, 0, 5000}));
}

TEST_F(Aim, NothingIsSpentOutsideTheConeBeyondReachOrThroughAThirdShip) {
    WeaponMount* mount = armTorpedo(gun);
    const auto fires = [&](const Vector& where) {
        place(target, where);
        run(step);
        return shipTryFire(gun, mount, target, DVector(where), true, true);
    };
    EXPECT_FALSE(fires({3000, 0, 3000}));
    EXPECT_FALSE(fires({0, 0, 9000}));
    Ship* third = addBox("Third", {100, 0, 2000});
    EXPECT_FALSE(fires({0, 0, 4000}));
    EXPECT_EQ(mount->group->ammunition, 100);
    shipDelete(third);
    EXPECT_TRUE(fires({0, 0, 4000}));
}

TEST_F(Aim, OnlyWhatTheShotPassesOnItsWayHoldsTheFire) {
    const struct {
        const char* what;
        Vector place;
        float radius;
        bool fires;
    } rows[] = {
        {"a planet behind the target", {0, 0, 44000}, 20000, true},
        {"a planet just behind it", {0, 0, 11000}, 5000, true},
        {"a planet in front of it", {0, 0, 2000}, 1000, false},
        {"a friend in between", {100, 0, 2000}, 174, false},
        {"a friend beside the shot", {600, 0, 2000}, 174, true},
        {"a friend behind the gun", {0, 0, -600}, 174, true},
    };
    WeaponMount* const mounts[] = {armBeam(gun), armTorpedo(gun)};
    mounts[1]->group->startSpeed = 5000;
    mounts[1]->group->acceleration = 20000;
    Ship* third = addBox("Third");
    for (const auto& [what, where, radius, fires] : rows) {
        place(third, where);
        third->radius = radius;
        run(1.2);
        for (Ship& ship : ships()) shipPredictPath(&ship);
        for (WeaponMount* mount : mounts)
            EXPECT_EQ(shipTryFire(gun, mount, target, {0, 0, 4000}, true, true), fires)
                << what << (mount == mounts[0] ? ", beam" : ", torpedo");
    }
}

TEST_F(Aim, TheTriggerLeavesTheOwnFieldUpUntilItsKeyIsPressed) {
    armBeam(gun);
    arm(gun, 4, WeaponFlag::gdds, weaponFireGDDS);
    shipFireWeaponsAtTarget(gun, {Shoot::special, Shoot::fore});
    run(2.1);
    shipFireWeaponsAtTarget(gun, {Shoot::primary, Shoot::fore});
    run(0.5);
    EXPECT_NEAR(loss(target->ShieldAft), 50, 0.01);
    EXPECT_NE(shipGetGdds(gun), nullptr);
    shipFireWeaponsAtTarget(gun, {Shoot::special, Shoot::fore});
    EXPECT_EQ(shipGetGdds(gun), nullptr);
}

TEST_F(Aim, AHeldShipIsUpdatedRightAfterItsHolder) {
    Ship* last = addBox("Last");
    EXPECT_TRUE(shipUpdatedBefore(target, last));
    tractorEngage(gun, last, nullptr);
    EXPECT_TRUE(shipUpdatedBefore(gun, last));
    EXPECT_TRUE(shipUpdatedBefore(last, target));
    EXPECT_FALSE(shipUpdatedBefore(target, last));
}

TEST_F(Aim, GunneryKnowsRangesArcsAndHowLongAKillTakes) {
    armBeam(gun)->group->damage = 110;
    armTorpedo(gun, WeaponFlag::dissipating)->group->range = 6000;
    gun->weaponGroups[1].ammunition = 0;
    EXPECT_EQ(shipMaxWeaponRange(gun), 6000);
    EXPECT_EQ(shipShortestWeaponRange(gun), 4500);
    EXPECT_TRUE(shipFiringArcTest(target, gun, 0));
    EXPECT_FALSE(shipFiringArcTest(gun, target, 3));
    EXPECT_NEAR(shipTimeToDestroy(gun, 0, target, 1), 100, 0.01);
    EXPECT_EQ(shipTimeToDestroy(gun, 1, target, 1), 1e30);
    EXPECT_TRUE(shipAIOutgunnedBy(GetOrMakeShipAI(target), gun));
    EXPECT_EQ(mountShotLifetime(&gun->weaponGroups[0].mounts[0]), 534);
}

TEST_F(Aim, OfASystemWithoutItsOwnPlaceThePartOnTheGunnersSideIsHit) {
    Resource* phasers = addSystem(target, "Phasers");
    Object3D* hull = target->scenes[0].scene->objects[0];
    for (const auto& [name, side] : {std::pair{"Fwd Bank", fore}, {"Aft Bank", aft}})
        addSystem(target, name, phasers)->paintObjects.push_back({hull, {side}, {}, {}});
    shipSetSubtarget(gun, phasers);
    for (const auto& [from, nearest] : {std::pair{0.0f, 3900}, {8000.0f, 4100}}) {
        place(gun, {0, 0, from});
        EXPECT_EQ(shipAttackPointOn(gun, target).z, nearest);
    }
}

TEST(Intercept, AShotFromAMovingShipPassesThroughThePoint) {
    const DVector target{300, -200, 4000}, before{10, 380, 0}, now{11, 400, 3};
    const auto direction = computeInterceptDirection(target, now, before, 4100, 3900);
    ASSERT_TRUE(direction);
    const DVector from = before + *direction * 3900, to = now + *direction * 4100;
    EXPECT_NEAR(vec3dLength(vec3Cross(target - from, vec3Normalized(to - from))), 0, 1e-6);
    EXPECT_EQ(computeInterceptDirection({0, 0, 9}, {}, {}, 10, 8), DVector(0, 0, 1));
    EXPECT_FALSE(computeInterceptDirection({0, 0, 900}, {50, 0, 0}, {}, 2, 1)) << "too slow";
}
