#include "game/weapon/fire.h"

#include "game/ship/systems/generators.h"
#include "game/weapon/arcs.h"
#include "game/weapon/readiness.h"
#include "tests/game/weapon/range.h"

class Fire : public Range {};

TEST_F(Fire, ARequestSpendsAmmunitionAndThePowerPassFires) {
    Ship* ship = addBox("Gun");
    WeaponMount* mount = armBeam(ship);
    mount->group->ammunition = 2;
    weaponMountFire(mount);
    weaponMountFire(mount);  // the player's gunner asks for the same shot
    EXPECT_EQ(mount->group->ammunition, 1);
    EXPECT_EQ(phaserNext(nullptr), nullptr);
    run(step);
    ASSERT_NE(phaserNext(nullptr), nullptr);
    EXPECT_NEAR(weaponGetReadyTime(mount->system).time, 1, 0.05);

    // The bank refuses, which costs the shot but doesn't jam the weapon.
    weaponMountFire(mount);
    run(step);
    EXPECT_EQ(phaserNext(phaserNext(nullptr)), nullptr);
    run(1.1);
    EXPECT_TRUE(weaponGetReadyTime(mount->system));
    weaponMountFire(mount);
    run(step);
    EXPECT_EQ(phaserNext(nullptr), nullptr) << "without ammunition";
}

TEST_F(Fire, TheShipsStateRefusesBeforeAnythingIsSpent) {
    Ship* ship = addBox("Gun");
    WeaponMount* mount = armBeam(ship);
    const struct {
        Flags<ShipState> flags;
        Flags<ShipState2> flags2;
        bool fires;
    } cases[] = {{{}, ShipState2::caged, false},
                 {{}, ShipState2::caging, false},
                 {ShipState::cloaking, {}, false},
                 {ShipState::warpEntering, {}, false},
                 {ShipState::cloaked, ShipState2::canShootWhileCloaked, true}};
    for (const auto& each : cases) {
        ship->flags = each.flags;
        ship->flags2 = each.flags2;
        shipFireWeapon(ship, 0, 0, nullptr, nullptr);
        EXPECT_EQ(mount->group->ammunition, each.fires ? 99 : 100);
    }
    for (const auto& [index, group] : {std::pair(1, 0), {-1, 0}, {0, 5}, {0, -1}})
        shipFireWeapon(ship, index, group, nullptr, nullptr);
    EXPECT_EQ(mount->group->ammunition, 99);
}

TEST_F(Fire, AnAimPointCountsAfterAShotWithoutOne) {
    Ship* ship = addBox("Gun");
    weaponMountFire(armBeam(ship));
    run(1.2);
    const Vector ahead{0, 0, 1}, point{0, 0, 1000};
    shipFireWeapon(ship, 0, 0, &ahead, &point);
    run(0.4);
    ASSERT_NE(phaserNext(nullptr), nullptr);
    EXPECT_NEAR(phaserNext(nullptr)->front.z, 1500, 0.1);
}

TEST_F(Fire, OverloadDamagesTheBankBySteps) {
    Resource* weapon = armBeam(addBox("Gun"))->system;
    Resource* bank = weapon->parent;
    static float dealt;
    bank->damageHandler = [](Resource*, DamageKind, float amount) { dealt += amount; };
    for (const auto& [power, points] :
         {std::pair(12.4f, 0.0f), {12.5f, 6}, {15, 12}, {18, 25}, {20, 40}}) {
        dealt = 0;
        bank->receivedPower = power;
        weaponOverloadDamage(weapon);
        EXPECT_NEAR(dealt, points + 0.5f, 0.5f) << power;
    }
    dealt = 0;
    bank->outputParams.plow = 0;
    weaponOverloadDamage(weapon);
    EXPECT_EQ(dealt, 0);
}

TEST_F(Fire, BrownOutsAddUpAndEndTogether) {
    Ship* ship = addBox("Gun");
    WeaponMount* mount = armBeam(ship, WeaponFlag::brownOut);
    for (int shot = 0; shot < 2; ++shot) {
        weaponMountFire(mount);
        run(2);
    }
    EXPECT_NEAR(shipTotalPowerOutput(ship), 8100, 0.01);
    run(1.2);
    EXPECT_EQ(ship->generators[0]->outputFactor, 1);
}

TEST_F(Fire, PeersHearOfEachFiringOnce) {
    Network network;
    weaponMountFire(armTorpedo(addBox("Gun")));
    run(2 * step);
    EXPECT_EQ(network.fired.size(), 1u);
    EXPECT_EQ(shotCount(), 1);
}

TEST_F(Fire, ArcsFollowBanksAndDiagonalsGoForeOrStarboard) {
    Ship* ship = addBox("Gun");
    WeaponMount* mount = armBeam(ship);
    EXPECT_TRUE(weaponMountMatchesShootFlags(mount, {Shoot::primary, Shoot::fore, Shoot::aft}));
    EXPECT_FALSE(weaponMountMatchesShootFlags(mount, {Shoot::primary, Shoot::aft}));
    EXPECT_FALSE(weaponMountMatchesShootFlags(mount, {Shoot::primary, Shoot::heavy, Shoot::fore}));
    EXPECT_EQ(shipWeaponReadyTime(ship, {Shoot::heavy, Shoot::fore}), weaponNeverReady);

    Ship* other = addBox("Other");
    for (const auto& [where, arc] : {std::pair(Vector{0, 0, 9}, 0),
                                     {{0, 0, -9}, 1},
                                     {{-9, 0, 0}, 2},
                                     {{9, 0, 9}, 3},
                                     {{-9, 0, 9}, 0}}) {
        place(other, where);
        EXPECT_EQ(shipGetQuadrant(ship, other), arc);
    }
}
