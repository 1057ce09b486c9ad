#include "base/random.h"
#include "engine3d/light.h"
#include "game/resource/crew.h"
#include "game/weapon/blast.h"
#include "game/weapon/rayhit.h"
#include "game/weapon/shipshape.h"
#include "tests/game/weapon/range.h"

class Hits : public Range {
protected:
    Ship* gun = addBox("Gun");
    Ship* target = addBox("Target", {0, 0, 3000});
};

struct Arm {
    const char* name;
    Flags<WeaponFlag> flags;
    WeaponFireRoutine fire;
};
const Arm arms[] = {{"beam", {WeaponFlag::beam, WeaponFlag::notBolt}, weaponFireBeam},
                    {"bolt", WeaponFlag::beam, weaponFireBeam},
                    {"torpedo", WeaponFlag::projectile, weaponFireProjectile}};

class EachArm : public Hits, public testing::WithParamInterface<Arm> {
protected:
    WeaponMount* armWith(Flags<WeaponFlag> more = {}) {
        return arm(gun, 0, GetParam().flags | more, GetParam().fire);
    }
    void fire(WeaponMount* mount) {
        weaponMountFire(mount);
        run(1.2);
    }
};
INSTANTIATE_TEST_SUITE_P(, EachArm, testing::ValuesIn(arms),
                         [](const auto& each) { return each.param.name; });

TEST_P(EachArm, DrainsTheFacingOnceAndThenReachesTheHull) {
    Ship* behind = addBox("Behind", {0, 0, 3600});
    WeaponMount* mount = armWith();
    fire(mount);
    EXPECT_NEAR(loss(target->ShieldAft), 50, 0.01);
    EXPECT_NEAR(loss(target->ShieldFore), 0, 0.01);
    EXPECT_EQ(hullLoss(target), 0);

    target->ShieldAft->charge = 0;
    target->ShieldAft->rechargeDelay = 30;
    fire(mount);
    EXPECT_NEAR(hullLoss(target), 50, 0.1);
    EXPECT_NEAR(loss(behind->ShieldAft), 0, 0.01);
    EXPECT_EQ(target->scenes[0].scene->root->parent, nullptr);
}

// From some of these distances, the ship's own step carries its shell past the shot.
TEST_P(EachArm, NeverSlipsThroughTheShieldOfAShipThatComesToMeetIt) {
    WeaponMount* mount = armWith();
    target->object->localVelocity = {0, 0, -1400};
    for (float distance = 3000; distance < 3230; distance += 20) {
        place(target, {0, 0, distance});
        target->ShieldAft->charge = 100;
        fire(mount);
        EXPECT_NEAR(loss(target->ShieldAft), 50, 0.01) << distance;
    }
    EXPECT_EQ(hullLoss(target), 0);
}

TEST_P(EachArm, PassesWhatIsHiddenElsewhereOrOutOfRange) {
    target->flags.set(ShipState::hidden);
    Ship* elsewhere = addBox("Elsewhere", {0, 0, 2000});
    elsewhere->location.system[0] = 1;
    Ship* far = addBox("Far", {0, 0, 7000});
    fire(armWith());
    for (const Ship* ship : {target, elsewhere, far}) EXPECT_NEAR(loss(ship->ShieldAft), 0, 0.01);
    EXPECT_EQ(phaserNext(nullptr), nullptr);
    EXPECT_EQ(shotCount(), 0);
    effectsFreeAll();  // the fire in which a shot ends has a light of its own
    EXPECT_EQ(lightCount(), 0);
}

TEST_P(EachArm, AShieldWeaponDrainsAllFacingsAndLightsTheSideThatWasHit) {
    target->ShieldTop->charge = 60;
    fire(armWith(WeaponFlag::shieldWeapon));
    EXPECT_NEAR(target->ShieldTop->charge, 35, 0.01);
    for (const Resource* facing : {target->ShieldFore, target->ShieldAft, target->ShieldPort})
        EXPECT_NEAR(loss(facing), 5, 0.01);
    ASSERT_EQ(target->shield->hits.size(), 1u);
    EXPECT_EQ(target->shield->hits[0].polygon, aft);
}

TEST_P(EachArm, APeersHitOnlyIrradiatesHereEvenWhenItsShipIsGone) {
    Network network;
    gun->netId = peersShip;
    target->ShieldAft->charge = 0;
    target->ShieldAft->rechargeDelay = 30;
    target->HullHitsHurtsCrewFactor = 100;
    weaponMountFire(armWith(WeaponFlag::radiation));
    run(3 * step);
    if (!GetParam().flags.has(WeaponFlag::notBolt)) shipDelete(gun);
    run(1);
    EXPECT_EQ(hullLoss(target), 0);
    EXPECT_LT(shipGetPeople(target, ShipPeople::crew, PeopleKind::healthy), 100);
}

TEST_F(Hits, ABeamEndsWhenItsMountTurnsAwayAndABoltFliesOn) {
    WeaponMount* mount = armBeam(gun);
    for (const bool continuous : {true, false}) {
        mount->group->flags.set(WeaponFlag::notBolt, continuous);
        gun->object->orientation = {};
        weaponMountFire(mount);
        run(2 * step);
        matrixRotationY(gun->object->orientation, 1);
        run(step);
        EXPECT_EQ(phaserNext(nullptr) == nullptr, continuous);
        run(1.2);
    }
}

TEST_F(Hits, ABoltEndsWhereItHit) {
    weaponMountFire(armBeam(gun, {}));
    for (int frame = 0; frame < 30 && loss(target->ShieldAft) < 1; ++frame) run(step);
    ASSERT_NE(phaserNext(nullptr), nullptr);
    EXPECT_NEAR(phaserNext(nullptr)->front.z, 2800, 0.1);
}

TEST_F(Hits, ARayTellsWhatItMet) {
    const HullForRays hull(target);
    Object3D* shell = shipShieldObject(target);
    WeaponRay ray{.shooter = gun, .direction = {0, 0, 1}, .range = 2799, .damage = 10};
    EXPECT_EQ(weaponBeamHitShip(gun, gun->object, ray).outcome, RayOutcome::passed);
    EXPECT_EQ(weaponBeamHitShip(target, shell, ray).outcome, RayOutcome::missed);
    ray.range = 5600;
    ray.flags = RayFlag::fallsOff;
    EXPECT_EQ(weaponBeamHitShip(target, shell, ray).outcome, RayOutcome::shield);
    EXPECT_NEAR(loss(target->ShieldAft), 5, 0.01);

    target->ShieldAft->charge = 0;
    EXPECT_NEAR(weaponBeamHitShip(target, shell, ray).distance, 2900, 0.01);
    ray.origin.x = 150;  // between hull and shell
    EXPECT_EQ(weaponBeamHitShip(target, shell, ray).outcome, RayOutcome::passed);
}

TEST_F(Hits, ADissipatingShotKeepsWholeLargeNumbers) {
    Shot* shot = shotCreate(armTorpedo(gun, WeaponFlag::dissipating));
    shot->initialDamage = 700000;
    shot->lifetime = 1000;
    shot->age = 881;
    ASSERT_TRUE(shotUpdate(shot));
    EXPECT_EQ(shot->damage, 70000);
}

TEST_F(Hits, AShotBurstsIntoSixNearItsTarget) {
    shipSetTargetObject(gun, target);
    WeaponMount* carrier = armTorpedo(gun, {WeaponFlag::seeking, WeaponFlag::submunitions});
    WeaponMount* shards = armTorpedo(gun, {}, 3);
    gun->weaponGroups[2].range = 800;
    weaponMountFire(carrier);
    run(0.22);
    ASSERT_EQ(shotCount(), 6);
    EXPECT_NEAR(shotNext(nullptr)->direction.z, 0, 0.05);
    const float way = shotNext(nullptr)->position.z;
    run(step);
    EXPECT_NEAR(shotNext(nullptr)->position.z - way, 200, 1) << "without guidance they fly on";

    run(1.2);
    EXPECT_GT(loss(target->ShieldAft), 50);
    shards->group->weaponObject = "unknown";
    weaponMountFire(carrier);
    run(0.3);
    EXPECT_EQ(shotCount(), 0);
}

TEST_F(Hits, ABlastFallsOffAndStaysInItsSystem) {
    Ship* elsewhere = addBox("Elsewhere", {0, 0, 3000});
    elsewhere->location.system[0] = 1;
    Ship* bare = addBox("Bare", {3000, 0, 0});
    bare->shield.reset();
    applyBlastToShips({.damage = 160, .radius = 6000, .source = gun, .excluded = gun});
    EXPECT_NEAR(loss(target->ShieldAft) + hullLoss(target), 40, 0.1);
    EXPECT_LT(hullLoss(target), 1);
    EXPECT_NEAR(hullLoss(bare), 40, 0.1);
    EXPECT_NEAR(loss(elsewhere->ShieldAft) + hullLoss(elsewhere) + hullLoss(gun), 0, 0.01);
}

TEST_F(Hits, OnlyTheNearestLightsShineAndLeaveRoomForTheSun) {
    lightSetLocationHook(spaceIsCurrentLocation);
    WeaponMount* mount = armTorpedo(gun);
    for (int i = 0; i < 20; ++i) shotCreate(mount)->position.x = 100.0f * static_cast<float>(i);
    for (int frame = 0; frame < 3; ++frame) {
        run(step);
        lightUpdateActive();
    }
    EXPECT_EQ(lightActive().size(), size_t{weaponLightsAtOnce});
    for (const Light* light : lightActive()) EXPECT_LT(light->position.x, 950);
}

TEST_F(Hits, ShipsMayBeDeletedAtAnyMomentOfAFight) {
    DecorRandom random;
    shipDelete(target);
    shipDelete(gun);
    for (int round = 0; round < 8; ++round) {
        Ship* pair[] = {addBox("A"), addBox("B", {0, 0, 2500})};
        matrixRotationY(pair[1]->object->orientation, 3.14159f);
        std::vector<WeaponMount*> mounts;
        for (Ship* ship : pair) {
            mounts.push_back(armBeam(ship, round % 2 ? WeaponFlag::notBolt : WeaponFlag::brownOut));
            mounts.push_back(armTorpedo(ship, WeaponFlag::seeking));
            mounts.push_back(arm(ship, 2, WeaponFlag::amfp, weaponFireAMFP));
            shipSetTargetObject(ship, pair[ship == pair[0]]);
        }
        mounts.push_back(arm(pair[1], 3, WeaponFlag::gdds, weaponFireGDDS));
        mounts.push_back(
            arm(pair[0], 4, {WeaponFlag::tractor, WeaponFlag::turbulence}, weaponFireTractor));
        for (WeaponMount* mount : mounts) weaponMountFire(mount);
        run(step * (1 + random.next() % 15));
        shipDelete(pair[round / 2 % 2]);
        run(0.6);
        Ship* survivor = pair[1 - round / 2 % 2];
        EXPECT_EQ(shipGetTractorLink(survivor), nullptr);
        EXPECT_EQ(shotCount(), 0);
        shipDelete(survivor);
    }
}
