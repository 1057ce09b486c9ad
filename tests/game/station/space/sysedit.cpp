#include "game/station/space/sysedit.h"

#include "base/state.h"
#include "game/screen/namedwindows.h"
#include "game/ship/life/player.h"
#include "game/ship/ship.h"
#include "game/ship/systems/scan.h"
#include "game/station/science/display.h"
#include "game/station/space/editbodies.h"
#include "game/station/space/editsystem.h"
#include "game/station/space/planetattr.h"
#include "game/world/galaxy/locations.h"
#include "game/world/galaxy/starsystem.h"
#include "game/world/galaxy/sysbodies.h"
#include "game/world/galaxy/syssave.h"
#include "game/world/objects.h"
#include "tests/support/ownscreen.h"
#include "tools/formats/files.h"

#include <fstream>

namespace {

using enum ObjectType;

// The first key is the command, the others answer its questions. "\b" first empties a box, and "!"
// is Esc, which also closes a message.
void command(OwnScreen& screen, std::string keys) {
    std::ranges::replace(keys, '!', char{keyEscape});
    screen.type(keys.substr(1));
    syseditHandleKey(keys[0]);
    EXPECT_EQ(screen.keysLeft(), 0u) << "fewer questions than answers: " << keys;
}

WorldObject* newest() { return objmgrNext(nullptr); }

std::vector<std::string> names() {
    std::vector<std::string> all;
    for (WorldObject* body = nullptr; (body = objmgrPrev(body));) all.push_back(body->name);
    return all;
}

void makeTarn(OwnScreen& screen) {
    syseditHandleKey('/');
    command(screen, "gn\bSola\rk\bTarn\r\b7 7 7 6 1 1 39 8 9\r");
}

constexpr Location tarn{{}, {2, 1, 1}, {7, 8, 9}};

TEST(Editor, BodiesGetOrbitsAndNamesAndTakeTheirChildrenAlong) {
    OwnScreen().run([] {
        WorldObject* const home = syseditHomestar();
        WorldObject* const second = editAddObject(sun);
        EXPECT_EQ(syseditHomestar(), home);
        objmgrSetName(home, "Sola");
        WorldObject* const outer = makeChild(home, planet, systemHalfWidth, 12);
        WorldObject* const far = makeChild(outer, moon, 50000, 12);
        WorldObject* const near = makeChild(outer, moon, 50000, 1);
        makeChild(makeChild(second, planet, systemHalfWidth, 4), moon, 50000, 1);
        EXPECT_FALSE(makeChild(home, sun, 50000, 1));
        EXPECT_FALSE(makeChild(far, moon, 50000, 1));
        EXPECT_THAT(names(), testing::ElementsAre("Sola", "Binary B", "Sola II", "Sola II-A",
                                                  "Sola II-B", "Binary B IV", "Binary B IV-A"));
        EXPECT_FLOAT_EQ(outer->object->position.z, systemHalfWidth + 10000);
        EXPECT_GE(outer->userData->orbit.period, 100 * 86400);
        EXPECT_FLOAT_EQ(far->userData->orbit.b, 60000 * 0.65f);
        EXPECT_FLOAT_EQ(near->userData->orbit.a, 37500 * 1.4225f / 2);
        EXPECT_LE(near->userData->orbit.period, 101);

        objmgrDelete(far);  // as a script does it
        EXPECT_EQ(outer->userData->children.size(), 1u);
        cleanupPlanetLinks(second);
        cleanupPlanetLinks(outer);
        EXPECT_THAT(names(), testing::ElementsAre("Sola"));
        EXPECT_TRUE(home->userData->children.empty());

        for (int i = 0; i < maxWorldObjects; ++i) makeChild(home, belt, systemHalfWidth, 1);
        EXPECT_EQ(home->userData->children.size(), size_t{maxWorldObjects - 1});
        EXPECT_FALSE(editAddObject(sun));
    });
}

TEST(Editor, RefusalsAndDroppedChangesLeaveAllAsItWas) {
    OwnScreen screen;
    screen.run([&] {
        const auto picture = [] { return Bytes(nwinGetBuffer(), nwinGetBuffer() + 640 * 480); };
        scienceRefreshTarget(shipGetPlayer());  // the editor draws the readout anew
        const Bytes before = picture();
        command(screen, "g");  // it is off
        syseditHandleKey('/');
        EXPECT_TRUE(scanEditorMode());
        for (const char* const refused : {"a!", "c!", "d!", "s", "p", "wNowhere\r!"})
            command(screen, refused);
        EXPECT_FALSE(newest());

        syseditSetSelected(syseditHomestar());
        command(screen, "d!");
        command(screen, "r!");
        command(screen, "h\r!\b1 2 3 4 5 6 7 8\r!");
        WorldObject* const body = makeChild(syseditHomestar(), planet, systemHalfWidth, 1);
        const WorldObject& unchanged = *body;
        const auto look = [&] {
            return std::tuple(unchanged.name, unchanged.displayName, unchanged.userData->classCode);
        };
        const auto looked = look();
        syseditSetSelected(body);
        command(screen, "d!");
        command(screen, "mn\bOther\rs\b14\rt\b26\r!!a\b9\rd");
        EXPECT_EQ(look(), looked);
        EXPECT_EQ(names().size(), 2u);
        EXPECT_EQ(planetAllegianceName(9), planetAllegianceName(0));

        syseditRefresh();
        syseditExit();  // nothing was modified, so it doesn't ask
        EXPECT_FALSE(scanEditorMode());
        EXPECT_EQ(nwinFindButton("SAVE"), -1);
        EXPECT_TRUE(picture() == before);
    });
}

TEST(Editor, ANewStartFindsTheSavedSystemByNameWithTheSameBodies) {
    SysFile made;
    std::string file;
    OwnScreen screen;
    screen.run([&] {
        makeTarn(screen);
        command(screen, "a\b3\rs\b10\rt\b13\rc\b4\ra\b2\rl\b1\rp\b5000\rx\bfar\rk");
        syseditSetSelected(newest());
        EXPECT_EQ(newest()->userData->classCode, bodyClassPack(0x421, 10, 13));
        EXPECT_EQ(newest()->displayName, "Terrestrial");
        command(screen, "n\rk");
        command(screen, "cx\b9000000\rk");
        for (const char* const refused : {"s\bundefined\r!", "s\bthirteenchars\r!", "s!"})
            command(screen, refused);
        EXPECT_FALSE(sysIndexFindName("Tarn"));

        command(screen, "s\btwelve_chars\r");
        command(screen, "s");
        EXPECT_EQ(shipGetPlayer()->location, tarn);
        EXPECT_EQ(systemLoadBodies(tarn).size(), 4u);
        made = systemCollectBodies("Tarn");
        file = screen.stage.written("systems/twelve_chars.sys");

        command(screen, "g!!!");
        EXPECT_FALSE(sysIndexFind(shipGetPlayer()->location));
    });

    stateReset(StateLife::mission);
    stateReset(StateLife::program);
    OwnScreen again;
    again.stage.put("systems/twelve_chars.sys", file);
    again.run([&] {
        syseditHandleKey('/');
        command(again, "wtarn\r");
        ASSERT_EQ(shipGetPlayer()->location, tarn);
        const auto read = sysFileLoad(syseditSystemRecord(tarn).fileName);
        ASSERT_TRUE(read && read->bodies.size() == 4);
        for (size_t i = 0; const SysBody& body : read->bodies) {
            const SysBody& wanted = made.bodies[i++];
            EXPECT_EQ(std::tie(body.name, body.classCode, body.position),
                      std::tie(wanted.name, wanted.classCode, wanted.position));
            EXPECT_TRUE(body.type == sun || body.orbit == wanted.orbit) << body.name;
        }
        EXPECT_EQ(read->bodies[2].name, "Sola III");
        EXPECT_EQ(read->bodies[2].orbit.period, 5000);
    });
}

TEST(Editor, AFailedSaveKeepsTheOldFileAndTheEdits) {
    OwnScreen screen;
    screen.run([&] {
        const auto path = screen.stage.userFolder() / "systems/tarn.sys";
        makeTarn(screen);
        command(screen, "s\btarn\r");
        const std::string saved = make::readText(path);
        syseditSetSelected(syseditHomestar());
        command(screen, "h\bMere\r\b0 0 0 3 3 3 1 1 1\r");

        command(screen, "sn!!");  // don't overwrite, no other name, "Aborted"
        const auto folder = path.parent_path(), aside = folder.parent_path() / "aside";
        std::filesystem::rename(folder, aside);
        std::ofstream{folder};  // a file in the folder's place: nothing can be written
        command(screen, "s!");
        std::filesystem::remove(folder);
        std::filesystem::rename(aside, folder);
        EXPECT_EQ(make::readText(path), saved);
        EXPECT_EQ(spaceGetLocation(), tarn);
        EXPECT_EQ(syseditHomestar()->location, tarn);
        EXPECT_EQ(syseditSystemRecord(tarn).name, "Tarn");

        command(screen, "h\r\b0 0 0 2 1 1 7 8 9\r");
        screen.type("yy");
        syseditExit();
        EXPECT_NE(make::readText(path), saved);
        EXPECT_EQ(syseditSystemRecord(tarn).name, "Mere");
    });
}

}  // namespace
