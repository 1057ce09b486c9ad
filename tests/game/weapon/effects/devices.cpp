#include "game/ship/systems/messages.h"
#include "game/weapon/effects/amfp.h"
#include "game/weapon/effects/cage.h"
#include "game/weapon/effects/gdds.h"
#include "game/weapon/effects/tractorbeam.h"
#include "game/weapon/effects/transporter.h"
#include "game/weapon/readiness.h"
#include "tests/game/weapon/range.h"

class Devices : public Range {
protected:
    Devices() {
        shipDefaults().scanner = {.fullDistance = 1e5, .floorDistance = 2e5, .floorQuality = 1};
        shipSetTargetObject(ship, other);
    }

    WeaponMount* fireTractor(WeaponFlag attribute) {
        WeaponMount* mount = arm(ship, 4, {WeaponFlag::tractor, attribute}, weaponFireTractor);
        weaponMountFire(mount);
        run(2 * step);
        return mount;
    }

    Ship* ship = addBox("Ship");
    Ship* other = addBox("Other", {0, 0, 3000});
};

TEST_F(Devices, AFieldAbsorbsUntilItIsSpentOrItsTimeIsOver) {
    WeaponMount* mount = arm(ship, 4, WeaponFlag::gdds, weaponFireGDDS);
    weaponMountFire(mount);
    run(step);
    EXPECT_EQ(gddsGetLevel(ship), ship->radius);
    EXPECT_EQ(gddsAbsorbDamage(ship, 30), 0);
    EXPECT_EQ(gddsAbsorbDamage(ship, 30), 10);
    EXPECT_EQ(gddsGetLevel(ship), 0);

    run(1.2);
    weaponMountFire(mount);
    run(4.9);
    EXPECT_NE(shipGetGdds(ship), nullptr);
    run(0.2);
    EXPECT_EQ(shipGetGdds(ship), nullptr);
}

TEST_F(Devices, AShipHasOneFieldAndPeersHearOfItsEnd) {
    Network network;
    WeaponMount* first = arm(ship, 4, WeaponFlag::gdds, weaponFireGDDS);
    WeaponMount* second = arm(ship, 3, WeaponFlag::gdds, weaponFireGDDS);
    for (WeaponMount* mount : {first, second}) {
        weaponMountFire(mount);
        run(1.1);
        EXPECT_EQ(shipGetGdds(ship)->mount, first);
    }
    weaponMountFire(second);
    EXPECT_EQ(shipGetGdds(ship), nullptr);
    ASSERT_EQ(network.fired.size(), 2u);
    EXPECT_FALSE(network.fired[0].has(MountFlag::fieldOff));
    EXPECT_TRUE(network.fired[1].has(MountFlag::fieldOff));

    first->flags.set(MountFlag::useFieldState);
    weaponFireGDDS(first, false);
    EXPECT_EQ(shipGetGdds(ship), nullptr) << "after that message is replayed without a field";
}

TEST_F(Devices, AnEmitterSpraysForItsBanksChargeThroughAllShips) {
    Ship* behind = addBox("Behind", {0, 0, 3600});
    WeaponMount* mount = arm(ship, 4, WeaponFlag::amfp, weaponFireAMFP);
    mount->arc = 0.02f;
    mount->system->parent->outputParams = testCurve(10, 10, 20, 20);
    resourcePrepareTree(mount->system->parent);
    weaponMountFire(mount);
    run(6.5);
    EXPECT_EQ(shipGetAmfp(ship), nullptr);
    EXPECT_NEAR(loss(other->ShieldAft), 50, 0.5);
    EXPECT_NEAR(loss(behind->ShieldAft), 50, 0.5);
    EXPECT_TRUE(weaponGetReadyTime(mount->system));
}

TEST_F(Devices, TheTractorHoldsUntilItIsOrderedAgainOrOutOfRange) {
    tractorBeamOn(ship, nullptr);
    run(step);
    EXPECT_EQ(shipGetTractorHolder(other), ship);
    tractorBeamOn(ship, nullptr);
    EXPECT_EQ(shipGetTractorHolder(other), nullptr);
    tractorBeamOn(ship, nullptr);
    run(2 * step);
    EXPECT_EQ(shipGetTractorTarget(ship), nullptr) << "while it charges";

    run(10.1);
    tractorBeamOn(ship, nullptr);
    run(step);
    EXPECT_EQ(shipGetTractorTarget(ship), other);
    place(other, {0, 0, 8400});
    run(step);
    EXPECT_EQ(shipGetTractorLink(ship), nullptr);
}

TEST_F(Devices, ACaptiveWithoutATargetBreaksFreeUnlessItIsWeaker) {
    for (const float power : {15.0f, 20.0f}) {
        tractorEngage(ship, other, nullptr);
        other->tractorBeam->powerRequest = power;
        run(step);
        tractorBeamOn(other, nullptr);
        EXPECT_EQ(shipGetTractorHolder(other), power < 20 ? ship : nullptr);
    }
}

TEST_F(Devices, OfLinksInConflictOnlyAnOlderStrongerOneStays) {
    Ship* rival = addBox("Rival", {3000, 0, 3000});
    rival->tractorBeam->powerRequest = 15;
    for (const bool strongFirst : {true, false}) {
        for (Ship* holder : {strongFirst ? ship : rival, strongFirst ? rival : ship}) {
            tractorEngage(holder, other, nullptr);
            run(step);
        }
        EXPECT_EQ(shipGetTractorTarget(rival), nullptr);
        EXPECT_EQ(shipGetTractorHolder(other), strongFirst ? ship : nullptr);
        tractorRelease(ship);
    }
    tractorEngage(ship, other, nullptr);
    tractorEngage(ship, rival, nullptr);
    EXPECT_EQ(shipGetTractorHolder(other), nullptr) << "after its holder took another";
}

TEST_F(Devices, TurbulenceShakesForEightSeconds) {
    other->hullDamageReceivers.clear();
    WeaponMount* mount = fireTractor(WeaponFlag::turbulence);
    run(7.9);
    EXPECT_EQ(shipGetTractorTarget(ship), other);
    run(1.3);
    EXPECT_EQ(shipGetTractorTarget(ship), nullptr);
    EXPECT_NEAR(hullLoss(other), 400, 5);
    EXPECT_TRUE(weaponGetReadyTime(mount->system));
}

// A player who holds the key doesn't know how far it reaches.
TEST_F(Devices, ATractorWeaponNeitherSpendsItsChargeNorWearsWhereItFindsNoHold) {
    place(other, {0, 0, 9000});
    WeaponMount* mount = fireTractor(WeaponFlag::turbulence);
    Resource* bank = mount->system->parent;
    bank->powerRequest = 20;  // an overload
    run(step);
    weaponMountFire(mount);
    run(2 * step);
    EXPECT_EQ(bank->efficiency, 1);
    EXPECT_TRUE(weaponGetReadyTime(mount->system));
    place(other, {0, 0, 3000});
    weaponMountFire(mount);
    run(2 * step);
    EXPECT_EQ(shipGetTractorTarget(ship), other);
    EXPECT_LT(bank->efficiency, 1);
}

TEST_F(Devices, ACageOutlastsItsLinkUntilItsWeaverOpensIt) {
    fireTractor(WeaponFlag::cage);
    EXPECT_TRUE(ship->flags2.has(ShipState2::caging));
    run(4.1);
    EXPECT_FALSE(ship->flags2.has(ShipState2::caging));
    cageOpenAllOf(other);
    EXPECT_TRUE(other->flags2.has(ShipState2::caged));
    cageOpenAllOf(ship);
    EXPECT_FALSE(other->flags2.has(ShipState2::caged));
}

TEST_F(Devices, PulsesSpareTheFarFacingAndGoToTheHullWithoutANearOne) {
    fireTractor(WeaponFlag::pulses);
    run(3);
    EXPECT_NEAR(loss(other->ShieldAft), 17, 0.01);
    EXPECT_NEAR(loss(other->ShieldTop), 8.25, 0.01);
    EXPECT_NEAR(loss(other->ShieldFore) + hullLoss(other), 0, 0.01);
    resourceDeactivate(other->ShieldAft);
    run(3);
    EXPECT_NEAR(hullLoss(other), 50, 0.1);
    run(10.6);
    EXPECT_EQ(shipGetTractorTarget(ship), nullptr);
}

TEST_F(Devices, EachLinkStretchesItsOwnCopyOfTheBeam) {
    make::Model tube = boxModel({{.name = "Tube"}});
    for (auto& point : tube.points) point.z = point.z < 0 ? 0 : 10;
    models.put("objects\\trac.lwo", make::packModel(tube));
    for (auto& point : tube.points) point.z = 0;
    models.put("objects\\flat.lwo", make::packModel(tube));
    ship->TractorBeamObject = tractorLoadBeamObject("flat");
    ship->radius = 100;
    other->radius = 400;
    place(other, {3000, 0, 4000});
    tractorEngage(ship, other, nullptr);
    run(step);
    const Object3D* beam = shipGetTractorLink(ship)->beam->object();
    EXPECT_EQ(beam->points[0], (Vector{-500, -500, 0}));
    EXPECT_EQ(beam->points[7], (Vector{1000, 1000, 5000}));
    EXPECT_NEAR(beam->orientation.column(2).x, 0.6, 1e-3);
    EXPECT_EQ(ship->TractorBeamObject->points[7], (Vector{1, 1, 10}));
}

TEST_F(Devices, TheTransporterTellsTheScriptWhyItCannot) {
    Script script("var code  proc failed(name, why) { code = why }");
    ship->failureCallback = script.proc("failed");
    other->team = 1;
    const auto code = [&] {
        EXPECT_TRUE(transporterResourceActivate(ship->transporter, {}));
        return script.global(0);
    };
    EXPECT_EQ(code(), M_TRANSPORT_TARGET_SHIELDS_UP);
    shipClearTarget(ship);
    EXPECT_EQ(code(), M_TRANSPORT_NO_TARGET);

    shipSetTargetObject(ship, other);
    for (Resource* facing : shipShieldFacings(other)) resourceDeactivate(facing);
    other->transporter = nullptr;
    run(step);
    EXPECT_EQ(code(), M_TRANSPORT_NO_TARGET) << "no new complaint: it needs only our transporter";
    run(1);
    EXPECT_TRUE(resourceIsOnline(ship->ShieldFore));
    place(other, {0, 0, 14000});
    EXPECT_EQ(code(), M_TRANSPORT_BEAM_TOO_WEAK);
}
