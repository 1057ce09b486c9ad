#include "game/ship/load/definition.h"

#include "game/core/netstate.h"
#include "game/resource/marines.h"
#include "game/ship/life/player.h"
#include "game/ship/load/soundset.h"
#include "game/ship/load/weapongroups.h"
#include "platform/process.h"
#include "tests/game/ship/load/yard.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Definition : public Yard {};

TEST_F(Definition, ClassesAreOrderedByName) {
    folder.put("ships/a/x.shp", "Name:   Zed\r\n");
    folder.put("ships/b/y.shp", "name: not it\nName: unfinished");
    folder.put("ships/suborder.txt", "Warp: why\nCloak\n");
    shipsInitClasses();
    ASSERT_EQ(shipClassGetCount(), 2);
    EXPECT_EQ(shipClasses()[0].name, "y");
    EXPECT_EQ(shipClassFindIndex("ZED"), 1);
    EXPECT_EQ(shipClassGetFileName("zed"), "x");
    EXPECT_EQ(shipClassGetFolder("Y"), "b");
    EXPECT_EQ(shipClassFindIndex("x"), -1);
    ASSERT_EQ(subtargetOrder().size(), 2u);
    EXPECT_EQ(subtargetOrder()[0].name, "Warp");
    shipsFreeClasses();
}

TEST_F(Definition, WithoutShipsTheGameEnds) {
    FakeProcess process;
    const Installed<Process> ending(process);
    EXPECT_THROW(shipsScanClassFiles(), ProcessExit);
}

TEST_F(Definition, AWrongLineIsToldAndChangesNothing) {
    const Ship* const ship = build(
        "# a comment\n\nNAME:   Wren\nMass : 5\nDiameter: -3\nMaxAngularVelocity: 1 2\n"
        "ArmorRating: 2\nArmorRating: 2\nPersonality: 1 2 3\nno colon\nHide: Nothing\n"
        "FleeWhen: begin\n");
    EXPECT_EQ(ship->className, "Wren");
    EXPECT_EQ(ship->Mass, 1000);
    EXPECT_EQ(ship->Diameter, 1000);
    EXPECT_EQ(ship->MaxAngularVelocity, (Vector{3, 6, 6}));
    EXPECT_EQ(ship->ArmorRating, 4);
    EXPECT_THAT(ship->Personality, ElementsAre(1, 2, 3));
    EXPECT_THAT(faults,
                ElementsAre(HasSubstr("bird.shp:4: Mass "), HasSubstr(":6: MaxAngularVelocity"),
                            HasSubstr(":10:"), HasSubstr(":11: Hide"),
                            HasSubstr("bird.shp: FleeWhen: this condition has no")));
}

TEST_F(Definition, LinesEndAfter255CharactersOrWithTheFile) {
    Ship* const ship = shipCreate();
    shipReadDefinition(ship, "Class: " + std::string(248, 'x') + "Mass: 7\nDiameter: 8", "file");
    EXPECT_EQ(ship->className.size(), 248u);
    EXPECT_EQ(ship->Mass, 7);
    EXPECT_EQ(ship->Diameter, 8);
}

TEST_F(Definition, ReloadingTakesOnlyMotionAndName) {
    Ship* const ship = build("");
    const float radius = ship->radius;
    folder.put("tune.txt", "maxvelocity: 250\nscale: 2\nMass: 5\nname: Tuned\n");
    reloadShipSystems(ship, "tune.txt");
    EXPECT_EQ(ship->MaxVelocity, 250);
    EXPECT_EQ(ship->name, "Tuned");
    EXPECT_EQ(ship->Mass, 1000);
    EXPECT_EQ(ship->radius, radius);
}

TEST_F(Definition, TheChecksumCountsALineEndOnce) {
    netState().gameActive = true;
    const uint64_t plain = build("Mass: 5\n")->definitionChecksum;
    EXPECT_EQ(build("Mass: 5\r\n")->definitionChecksum, plain);
    EXPECT_EQ(build("Mass: 6\n")->definitionChecksum, plain + 1);
}

TEST_F(Definition, WithoutAClassOrWithoutAModel) {
    putClass("bird", "Animation: red: bird_red.lws\n");
    EXPECT_EQ(load(), nullptr);
    EXPECT_EQ(shipGetNext(nullptr), nullptr);
    EXPECT_FALSE(shipIsLoading());
    const Ship* const camera = load("dodo");
    EXPECT_EQ(camera->name, "External Camera");
    EXPECT_NE(camera->object, nullptr);
    EXPECT_TRUE(shipIsExternalCamera(camera));
}

TEST_F(Definition, AShipOfTheCamerasNameIsNoCamera) {
    const Ship* const ship = build("Name: External Camera\n");
    EXPECT_FALSE(shipIsExternalCamera(ship));
    EXPECT_FALSE(shipHasSilentName(ship)) << "its crew and its bridge are heard";
}

TEST_F(Definition, CarriersKeepTheirOwnStateAndCannotCarryThemselves) {
    putClass("wren", "Name: Wren\nFighters: 1 bird\nAnimation: red: wren_def.lws\n");
    Ship* const carrier = build("Animation: red: bird_def.lws: default\nFighters: 2 wren 1 dodo\n");
    EXPECT_EQ(carrier->sequences[0].next, 1);
    ASSERT_EQ(carrier->fighters.size(), 2u);
    const Ship* const fighter = carrier->fighters[1].get();
    EXPECT_TRUE(fighter->flags.has(ShipState::hidden));
    EXPECT_TRUE(fighter->flags2.has(ShipState2::carriedFighter));
    EXPECT_THAT(fighter->fighters, IsEmpty());
    shipDelete(carrier);
    EXPECT_TRUE(fighter->flags.has(ShipState::retired));
}

TEST_F(Definition, BuildsTheTreeOfSystems) {
    const Ship* const ship =
        build(node("Early(Hull)") + node("Hull") + node("D07(Hull)") + node("D7(Hull)") +
              node("D123(Hull)") + node("Warp") + node("Life Support") + node("Security") +
              "Resource: Short: a: b\nResource: Quick: x: x: default: x: 20: 0: ON\n"
              "ResourceHitPoints: Hull: 200\nResourceHitPoints: Warp: 0\nRedAlert: Hull\n"
              "DeathCondition: (Warp, Quick)\nMurderSuicide: Warp:Hull:0.5:Quick:0.25:Odd\n"
              "LegendaryAssociation: helm:Warp\nGenerator: Core: 1000\nHullClass: 2\n"
              "Marines: 30: 20: 1.2: 0.9\nDamageParameters: Warp : 0.5: 0.25: 0.1\n");
    ASSERT_EQ(ship->resources.size(), 5u);
    EXPECT_EQ(faults.size(), 4u);
    const Resource *quick = shipFindResource(ship, "Quick"), *d7 = shipFindResource(ship, "D7");
    EXPECT_EQ(quick->repairRate, 500);
    EXPECT_TRUE(quick->has(ResourceFlag::switchedOn));
    EXPECT_FALSE(quick->has(ResourceFlag::DeathCondition));
    EXPECT_FALSE(ship->warp->has(ResourceFlag::switchedOn));
    EXPECT_TRUE(ship->warp->has(ResourceFlag::DeathCondition));
    EXPECT_TRUE(ship->hull->has(ResourceFlag::DeathCondition));
    EXPECT_TRUE(ship->lifeSupport->has(ResourceFlag::online));
    EXPECT_FLOAT_EQ(ship->hull->damageModifier, 0.005f);
    EXPECT_EQ(ship->warp->damageModifier, 1);

    EXPECT_THAT(ship->damageAreaNodes,
                ElementsAre(shipFindResource(ship, "D123"), shipFindResource(ship, "D07")));
    EXPECT_TRUE(d7->has(ResourceFlag::RedAlert));
    EXPECT_FALSE(ship->damageAreaNodes[0]->has(ResourceFlag::RedAlert));
    EXPECT_EQ(d7->priority, 103);
    EXPECT_EQ(ship->warp->treeIndex, 4);

    ASSERT_EQ(ship->warp->murderSuicide.size(), 2u);
    EXPECT_EQ(ship->warp->murderSuicide[0].target, quick);
    EXPECT_EQ(ship->warp->legendaryMask, 4u);
    EXPECT_EQ(ship->warp->damageParams.fromParent, 0.25f);
    EXPECT_EQ(ship->generators[0]->resource, ship->warp);
    EXPECT_NEAR(ship->explosionEnergy, 619.896, 0.01);
    EXPECT_EQ(ship->security->marines->people.count[0], 20);
}

TEST_F(Definition, CurveLinesHaveScopes) {
    const Ship* const ship =
        build(node("Top") + node("Bank(Top)") + node("Gun(Bank)") + node("D01(Gun)") +
              "ResourceOutputFunctionParams: Top: 1: 2: 3: 4: 1: 1: 1: 1\n"
              "ResourceOutputFunctionParams: Top: childrenonly: y: 5: 6: 7: 8: 1: 1: 1: 1: 9\n"
              "ResourceOutputFunctionParams: Top: LEAVESONLY: 10: 11: 12: 13\n");
    const auto curve = [ship](const char* name) {
        return shipFindResource(ship, name)->outputParams;
    };
    EXPECT_EQ(curve("Top").plow, 1);
    EXPECT_EQ(curve("Bank").plow, 5);
    EXPECT_EQ(curve("Bank").ooff, 9);
    EXPECT_TRUE(curve("Bank").log);
    EXPECT_EQ(curve("Gun").ohigh, 13);
    EXPECT_EQ(curve("D01").plow, 0);
}

TEST_F(Definition, WeaponLines) {
    Ship* const ship = shipCreate();
    const auto& groups = ship->weaponGroups;
    EXPECT_EQ(groups[4].name, "Heavy2");
    EXPECT_EQ(groups[0].flightTime, 16666);
    shipReadDefinition(
        ship,
        "WeaponInfo: special:GDDS:x:7:1:2:3:4:5:6:60:8:0:1:0:0:NO_ALTERNATE:gdds:Cage:Odd:Pulses\n"
        "WeaponInfo: Heavy: gdds: x: 7: 1: 2: 3: 4: 5: 6: 60: 8: 0: 1: 0: 9: none: Beam\n"
        "WeaponInfo: Secondary:Short:x:9\n",
        "file");
    EXPECT_EQ(groups[4].category, 56);
    EXPECT_EQ(groups[4].range, 6);
    EXPECT_FLOAT_EQ(groups[4].arcCos, 0.5f);
    EXPECT_EQ(groups[4].ammunition, unlimitedAmmunition);
    EXPECT_EQ(groups[4].flags, (Flags{WeaponFlag::gdds, WeaponFlag::cage, WeaponFlag::pulses}));
    EXPECT_EQ(ship->tractorWeaponGroup, &groups[4]);
    EXPECT_EQ(groups[2].name, " gdds");
    EXPECT_EQ(groups[2].ammunition, 9);
    EXPECT_FALSE(groups[2].flags);
    EXPECT_EQ(groups[1].damage, 9);
    EXPECT_EQ(groups[1].range, 3000);
    EXPECT_THAT(faults, ElementsAre(HasSubstr("attribute \"Odd\""), HasSubstr("sound \" none\""),
                                    HasSubstr("behavior \" Beam\""), HasSubstr("behavior")));
}

TEST(WeaponFlightTime, WithAndWithoutAcceleration) {
    const struct {
        float start, top, acceleration;
        int ms;
    } cases[] = {
        {0, 1000, 50, 2000}, {50, 0, 0, 2000}, {0, 25, 0, 4000}, {0, 0, 0, 0}, {0, 0, 5, 0}};
    for (const auto& one : cases) {
        WeaponGroup group;
        group.startSpeed = one.start;
        group.topSpeed = one.top;
        group.acceleration = one.acceleration;
        EXPECT_EQ(weaponFlightTime(group, 100), one.ms) << one.start << " " << one.top;
    }
}
