#include "base/random.h"
#include "game/world/galaxy/sectors.h"
#include "game/world/galaxy/sysbodies.h"
#include "game/world/galaxy/sysindex.h"
#include "game/world/galaxy/syssave.h"
#include "tests/game/world/space.h"

using testing::ElementsAre;
using enum ObjectType;

namespace {

SysBody bodyOf(ObjectType type, std::string name, float axis = 0) {
    SysBody body;
    body.type = type;
    body.name = std::move(name);
    body.classCode = 0x403;
    body.orbit = {.a = axis, .b = axis};
    return body;
}

std::vector<std::string> namesOf(const std::vector<SysBody>& bodies) {
    std::vector<std::string> names;
    for (const SysBody& body : bodies)
        names.push_back(body.name + "<" +
                        (body.parent < 0 ? "" : bodies[size_t(body.parent)].name));
    return names;
}

const SysFile twoSuns{"Twin",
                      away,
                      {bodyOf(sun, "A"), bodyOf(belt, "Belt", 1000), bodyOf(moon, "Pebble", 10),
                       bodyOf(sun, "B"), bodyOf(planet, "Far", 5000)}};

}  // namespace

TEST_F(Space, ASysFileIsIndexedAndItsBodiesAreSortedAndPlaced) {
    folder.put("systems/a.sys", sysFileFormat({"TWIN", home, {}}));
    folder.put("systems/b.sys", sysFileFormat(twoSuns));
    folder.put("systems/c.sys", "FORM....ILBM");
    galaxyInstall();
    EXPECT_THAT(sysIndexListNames(), ElementsAre("Twin"));
    EXPECT_EQ(spaceGetPositionByName("twin"), away);
    EXPECT_EQ(galaxyBuildSectorGrid({}, away.sector)[9 + 32 * 5 + 1024 * 6], 0x403);

    const auto bodies = systemLoadBodies(away);
    ASSERT_THAT(namesOf(bodies), ElementsAre("A<", "B<", "Far<B", "Belt<A", "Pebble<Belt"));
    EXPECT_NEAR(vectorDistance(bodies[4].position, bodies[3].position), 10, 0.01);
}

TEST(SysFile, ACutOrLyingFileGivesWhatCameBefore) {
    Bytes bytes = sysFileFormat(twoSuns);
    bytes.resize(bytes.size() - 5);
    EXPECT_EQ(sysFileParse(bytes)->bodies.size(), 4u);
    std::fill_n(bytes.begin() + 16, 4, 0xff);  // the size of the first chunk
    EXPECT_EQ(sysFileParse(bytes)->bodies.size(), 0u);
}

TEST_F(Space, AGeneratedSystemIsAlwaysTheSameAndAgreesWithTheMap) {
    for (const std::string name : {"pl2", "pl3", "pl5", "pl8", "pl9", "pl10", "pl15", "pl20"})
        folder.put("objects/" + name + "/" + name + ".obj", "Name: Body " + name + "\n");
    objmgrLoadDefinitions();
    galaxyInstall();
    const auto grid = galaxyBuildSectorGrid({}, {2, 1, 0});
    int stars = 0, planets = 0;
    for (int cell = 0; cell < 4096; ++cell) {
        const Location at{{}, {2, 1, 0}, {cell % 32, cell / 32 % 32, cell / 1024}};
        const auto bodies = systemLoadBodies(at);
        ASSERT_EQ(bodies.empty() ? -1 : bodies[0].classCode, grid[size_t(cell)]);
        if (bodies.empty()) continue;
        ++stars;
        randSetSeed(uint32_t(cell));
        EXPECT_EQ(systemLoadBodies(at).back().orbit, bodies.back().orbit);
        const auto count = std::ranges::count(bodies, planet, &SysBody::type);
        EXPECT_LE(count, starClassOf(bodies[0].classCode).childSlots);
        planets += int(count);
    }
    EXPECT_NEAR(stars, 32, 24);
    EXPECT_GT(planets, stars);
}

TEST_F(Space, SavingNamesTheBodiesAfterTheirSystem) {
    install("");
    const ObjectTree model(objectCreate());
    const auto make = [&](ObjectType type, WorldObject* parent, int slot) {
        WorldObject* const object = objmgrWrap3DObject(model.get(), type);
        object->userData = std::make_shared<BodyRecord>();
        object->userData->slot = slot;
        object->userData->orbit.period = 77;
        if (parent) parent->userData->children.push_back(object);
        return object;
    };
    WorldObject* const star = make(sun, nullptr, 0);
    make(moon, make(planet, star, 13), 0);
    make(planet, star, 4)->name = "Own";
    SysIndexEntry entry;
    entry.name = "Veil";
    ASSERT_TRUE(systemSaveSys("veil", entry));
    EXPECT_EQ(entry.fileName, "veil.sys");
    const auto bodies = systemReadSys(entry.fileName);
    ASSERT_THAT(namesOf(bodies),
                ElementsAre("Veil<", "Veil III<Veil", "Own<Veil", "Veil III-A<Veil III"));
    EXPECT_EQ(bodies[3].orbit.period, 77);
}
