#include "game/core/teams.h"
#include "game/ship/shipcallbacks.h"
#include "game/world/galaxy/encounters.h"
#include "game/world/galaxy/sysbodies.h"
#include "game/world/galaxy/zrsfile.h"
#include "math/orbits.h"
#include "tests/game/world/space.h"

using testing::ElementsAre;
using testing::HasSubstr;

TEST(Locations, StepsCarryAndTheGalaxyWrapsWithoutLeavingItsQuadrant) {
    EXPECT_EQ(locationMoved({{}, {1, 1, 1}, {31, 0, 7}}, {1, -1, 0}),
              (Location{{}, {2, 0, 1}, {0, 31, 7}}));
    EXPECT_EQ(locationMoved({{}, {3, 0, 0}, {31, 0, 0}}, {1, 0, 0}), Location());
}

TEST_F(Space, ReadsLinesAsTheFormatHasThem) {
    install(
        "SystemAllegiance: Dask\nSystemInfo: a #1 sun \nNebulaRadius: 5\nExtra: lost\n"
        "bodyname: Ash\nbodyfilename: x\nBodyType: Ring\nBodyCoords: 1:2: # three\n"
        "BodyScale: 4\nAtmosphereParent: Sol\nAtmosphereRadius: 1: 2 :3\nBodyIsGaseous:\n"
        "Extra:a:b\nTerrainEffectsSideEffects: Itch: r: Hull: 2\n"
        "TerrainEffectsSideEffects: Rash: n: Hull: 3\nTerrainEffectsFailure: Cloak: 0.1: 7\n"
        "BeltNumberOfTracks: 2\nBeltTracks: one\n\nBodyName: Beyond\n");
    const StarSystem& system = *systemRecordAt(home);
    EXPECT_EQ(system.allegiance, 'd');
    EXPECT_THAT(system.info, ElementsAre("a #1 sun "));
    ASSERT_EQ(system.bodyCount(), 1) << "an empty line ends the file";
    const SystemBody& ash = body(0);
    EXPECT_EQ(ash.subtype, BodySubtype::ring);
    EXPECT_EQ(ash.scale, 0) << "the parent's line clears the distance";
    EXPECT_EQ(ash.shell.radii, (Vector{1, 2, 3}));
    EXPECT_TRUE(ash.gaseous);
    EXPECT_THAT(ash.extras, ElementsAre("a:b"));
    ASSERT_EQ(ash.effects.size(), 3u);
    EXPECT_EQ(std::tie(ash.effects[0].name, ash.effects[0].extra), std::tuple("Cloak", 7.f));
    EXPECT_EQ(std::tie(ash.effects[1].base, ash.effects[1].extra), std::tuple(0.f, 3.f));
    EXPECT_EQ(std::tie(ash.effects[2].name, ash.effects[2].base), std::tuple("Hull", 2.f));
    EXPECT_THAT(faults, ElementsAre(HasSubstr("NebulaRadius"), HasSubstr("bodyfilename"),
                                    HasSubstr("BodyCoords"), HasSubstr("BeltTracks"),
                                    HasSubstr("this empty line")));
}

TEST_F(Space, TellsWhatWouldBeMissing) {
    const std::string place = "SystemSys: 4:5:6\n", ash = place + "BodyName: Ash\n";
    const std::pair<std::string, const char*> cases[] = {
        {ash + "BodyMajr: 5\n", "new.zrs:3: BodyMajr: Unrecognizable system file tag"},
        {ash + "TerrainEffectsDamge: 5\n", "new.zrs:3: TerrainEffectsDamge: Unrecognizable"},
        {ash + "BodyType: Plant\n", "new.zrs:3: BodyType: there is no type Plant"},
        {ash + "\nBodyName: Moon\n", "new.zrs:3: what follows this empty line isn't read"},
        {place + "BodyMajor: 5\n", "new.zrs:2: BodyMajor: no BodyName stands before this"},
        {"SystemName: New\n", "new.zrs:1: the system has no SystemSys"},
        {"SystemSys: 40:5:6\n", "new.zrs:1: SystemSys: there is no such place"},
        {"SystemSect: 1: 1: 1\n" + place, "new.zrs:2: SystemSys: this is the place of Home"},
    };
    for (const auto& [text, fault] : cases) {
        faults.clear();
        systemsAllocate(2);
        systemParseZrs("home.zrs", systemAt("Home", home), 0);
        systemParseZrs("new.zrs", text, 1);
        EXPECT_THAT(faults, ElementsAre(HasSubstr(fault)));
    }
}

TEST_F(Space, ASurplusBodyAndAPlaceOffTheGridChangeNothing) {
    std::string bodies;
    for (int i = 1; i <= 33; ++i) bodies += textFormat("BodyName: B%d\nBodyPop: %d\n", i, i);
    install(bodies, "SystemSys: 40:5:6\n");
    EXPECT_EQ(systemRecordAt(home)->bodyCount(), 32);
    EXPECT_EQ(body(31).population, 32);
    EXPECT_EQ(systemRecordAt({{}, {1, 1, 1}, {40, 5, 6}}), nullptr);
    EXPECT_EQ(systemRecordAt({{}, {1, 3, 0}, {4, 5, 0}}), systemRecordAt(home));
}

TEST_F(Space, BodiesBecomeShipsOnTheirOrbitsOncePerMission) {
    install(globe("Sol", "Sun") + "BodyCoords: 100:0:0\n" + globe("Terra", "Planet") +
            "BodyMajor: 90000\nBodyMinor: 80000\nBodyMajorAngle: 0.3\nBodyPeriod: 1e9\n"
            "BodyScale: 3\n" +
            globe("Luna", "Moon") + "BodyCoords: 7:8:9\n" +
            "BodyName: Air\nBodyType: Atmosphere\nAtmosphereParent: Nobody\n");
    spaceLoadExtrasAt(home);
    const Ref<Ship> terra = body(1).ship;
    ASSERT_TRUE(terra);
    EXPECT_EQ(terra->name, "Terra");
    EXPECT_EQ(terra->location, home);
    EXPECT_EQ(shipGetBody(terra.get()), &body(1));
    const Vector orbit =
        BodyOrbitPosition({100, 0, 0}, 0.3, 0, 90000, 80000, 0, 1e9, clockGetStarDate());
    EXPECT_LT(vectorDistance(terra->object->position, orbit), 1);
    EXPECT_EQ(body(2).ship->object->position, (Vector{7, 8, 9})) << "it has no orbit";
    EXPECT_EQ(spaceGetPlanetPosition(home, 1),
              (terra->object->position - Vector{0, 0, 10 * terra->radius}));
    EXPECT_EQ(spaceGetPlanetPosition(home, 3), std::nullopt);
    EXPECT_THAT(faults, testing::Contains(HasSubstr("Nobody")));

    spaceLoadSystem(home);
    EXPECT_EQ(body(1).ship, terra);
    spaceUnloadSystem();
    spaceLoadExtrasAt(home);
    EXPECT_TRUE(body(1).ship && body(1).ship != terra);
}

TEST_F(Space, AnEncounterComesToTheSystemThatWakesAndTurnsOnThePlayer) {
    folder.put("reinfo.txt",
               "# groups\nraid:globe:Friend:f:w:missing:Ghost:e:w:"
               "globe:Trader:n:f:globe:Foe:e:w:half\n");
    install("", "RandomEncounters: 1: RAID\n");
    teamSetNeutral(5);
    teamSetEnemy(6);
    Ship* const player = arrive({});
    player->team = 2;
    spaceLoadExtrasAt(away);

    std::map<std::string, int> teams;
    Ship* trader = nullptr;
    for (Ship& ship : ships()) {
        if (ship.location == away) teams[ship.name] = ship.team;
        if (ship.name == "Trader") trader = &ship;
    }
    ASSERT_EQ(teams, (std::map<std::string, int>{{"Friend", 2}, {"Trader", 5}, {"Foe", 6}}));
    EXPECT_THAT(faults, testing::Contains(HasSubstr("reinfo.txt:2")));
    shipCallDamageCallbacks(trader, DamageKind::ordinary, 1, trader);
    EXPECT_EQ(trader->team, 5);
    shipCallDamageCallbacks(trader, DamageKind::ordinary, 1, player);
    EXPECT_EQ(trader->team, 6);
}
