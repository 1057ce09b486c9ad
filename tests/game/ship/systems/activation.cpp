#include "game/ship/systems/activation.h"

#include "game/ship/life/services.h"
#include "game/ship/systems/handlers.h"
#include "game/ship/systems/sensors.h"
#include "game/world/objects.h"
#include "tests/support/testship.h"

namespace {

class Activation : public ShipTest {
protected:
    Ship* ship = addCruiser("Ember");
    Resource* cloak = ship->cloak;
};

TEST_F(Activation, ADelayIsNotRestartedAndEndsWithSwitchingOff) {
    cloak->activateTime = 3000;
    resourceActivate(cloak);
    runSystems(2);
    resourceActivate(cloak);
    EXPECT_FALSE(resourceIsOnline(cloak));
    runSystems(1.3);
    EXPECT_TRUE(resourceIsOnline(cloak));

    resourceDeactivate(cloak);
    runSystems();
    resourceEngage(cloak);
    runSystems(2);
    resourceDeactivate(cloak);
    runSystems(5);
    EXPECT_FALSE(resourceIsOnline(cloak));
}

TEST_F(Activation, OffAndOnWithinOneFrameLeavesItOn) {
    resourceDeactivate(ship->warp);
    resourceActivate(ship->warp);
    EXPECT_FALSE(resourceEngage(cloak));
    runSystems();
    EXPECT_TRUE(resourceIsOnline(ship->warp));
    EXPECT_TRUE(resourceEngage(cloak));

    resourceDeactivate(cloak);
    resourceEngage(cloak);
    runSystems();
    EXPECT_TRUE(cloak->has(ResourceFlag2::engaged));
    resourceUse(cloak);
    runSystems();
    EXPECT_FALSE(cloak->has(ResourceFlag2::engaged));
}

TEST_F(Activation, ScriptsAreAskedAndTold) {
    // Each call appends its stage as a digit.
    Script script(R"(var switches = 9  var uses = 9  var failure = 0
        proc switched(stage) { switches = switches * 10 + stage  return 1 }
        proc used(target, stage) { uses = uses * 10 + stage  return 1 }
        proc refuse(stage) { return 0 }
        proc failed(name, code) { failure = code })");
    cloak->activateScript = script.proc("switched");
    cloak->useScript = script.proc("used");
    resourceEngage(cloak);
    runSystems(0.3);
    resourceDeactivate(cloak);
    runSystems(0.3);
    EXPECT_EQ(script.global(0), 9120);
    EXPECT_EQ(script.global(1), 91120);

    cloak->activateScript = script.proc("refuse");
    resourceActivate(cloak);
    EXPECT_FALSE(cloak->has(ResourceFlag::switchedOn));
    ship->failureCallback = script.proc("failed");
    EXPECT_TRUE(cloak->useHandler(cloak));
    EXPECT_EQ(script.global(2), 1);
}

TEST_F(Activation, AnArcTakesItsWeaponsWithIt) {
    Resource* arc = ship->weaponGroups[0].arcSystems[0];
    const Resource* weapon = arc->children[0].get();
    Resource* area = addSystem(ship, "D01", arc);
    area->flags.set(ResourceFlag::damageArea);
    resourceInstallArcHooks(arc);
    arc->powerRequest = 1;
    runSystems();
    EXPECT_FALSE(resourceIsOnline(weapon));
    arc->powerRequest = 10;
    runSystems(0.2);
    EXPECT_TRUE(resourceIsOnline(weapon));
    EXPECT_FALSE(area->has(ResourceFlag::switchedOn));
}

TEST_F(Activation, SuppressedShieldsStayDownAndComeBackAfterwards) {
    WorldObject body;
    shipsSetShieldSuppressor(&body);
    resourceDeactivate(ship->ShieldAft);
    runSystems(0.3);
    resourceActivate(ship->shields);
    resourceEngage(ship->ShieldAft);
    runSystems(0.3);
    EXPECT_FALSE(resourceIsOnline(ship->shields));
    EXPECT_FALSE(resourceIsOnline(ship->ShieldAft));
    shipsSetShieldSuppressor(nullptr);
    runSystems();
    EXPECT_TRUE(resourceIsOnline(ship->shields));
}

TEST_F(Activation, AScanIsOverAfterOnePassAndNeedsPowerAtOnce) {
    scannerInstallHooks(ship);
    resourceEngage(ship->scanners);
    runSystems();
    EXPECT_TRUE(ship->scanners->has(ResourceFlag2::engaged));
    runSystems();
    EXPECT_FALSE(ship->scanners->has(ResourceFlag2::engaged));

    resourceDeactivate(ship->scanners);
    ship->generators[0]->ratedOutput = 0;
    resourceActivate(ship->scanners);
    runSystems();
    EXPECT_FALSE(ship->scanners->has(ResourceFlag::switchedOn));
}

TEST_F(Activation, HandlersAreFoundByName) {
    EXPECT_EQ(resourceFindDamageHandler("DAMRESSHIELDS"), ship->shields->damageHandler);
    EXPECT_NE(resourceFindDamageHandler("Default"), ship->shields->damageHandler);
    EXPECT_NE(resourceFindDamageHandler("Default"), nullptr);
    EXPECT_EQ(resourceFindDamageHandler("damResTeapot"), nullptr);
    EXPECT_EQ(resourceFindDamageHandler("actShields"), nullptr);
    EXPECT_FALSE(resourceFindActivateHandler("actTeapot")(ship->warp, true));
    EXPECT_FALSE(ship->shields->activateHandler(ship->shields, true));
    ship->flags.set(ShipState::cloaking);
    EXPECT_TRUE(ship->shields->activateHandler(ship->shields, true));
}

}  // namespace
