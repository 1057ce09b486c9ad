// Scripts that move ships between star systems, and what is seen there, in the real game.
#include "game/core/peers.h"
#include "math/location.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

void putSystems(Stage& stage) {
    for (const std::string name : {"1", "2", "3"})
        stage.put("systems/test" + name + ".zrs",
                  "SystemName: S" + name + "\nSystemSect: 3:0:0\nSystemSys: " + name +
                      ":0:0\nBodyName: Star\nBodyType: Sun\nBodyFilename: core\n"
                      "BodyCoords: 70000:0:0\nBodyScale: 50\n");
}

std::string play(const std::string& script) {
    Stage stage(Stage::Source{"include \"shared/space.script\"\nvar ship\nvar log = \"\"\n" +
                              script + "\nfinish()"});
    putSystems(stage);
    return stage.run().failure;
}

}  // namespace

TEST(Travel, MovetoRunsTheScriptsAndArrivesBeforeTheBody) {
    EXPECT_EQ(play(R"(
        proc entered { log = log + "in " }
        proc left { log = log + "out " }
        openSpace()
        ship = loadship("Crysand Freighter")
        board(ship)
        reg.solarsystem("S1", entered)
        setdefaultexitcall(left)
        moveto(ship, "s1", 0)
        moveto(ship, "S1", 7)
        expect(log == "out in ", "one departure and one arrival, not " + log)
        expectBetween(getPos(ship, 0), 69999, 70001, "the place")
        expect(getSystemName(ship) == "S1", "the system's name")
        movetoQSS(ship, 0, 0, 0, 3, 0, 0, 2, 0, 0, -1)
        expect(getShipQSS(ship, 2, 0) == 2, "the second system")
        setWarpName(ship, "S3", 4)
        expect(shipgetwarpname(ship) == "S3" and getWarpTargetPlanet(ship) == 4, "a destination")
        setwarpposition(ship, 1, 2, 3)
        expect(shipGetWarpPos(ship, 2) == 3, "the point of arrival")
        setWarpPositionOffset(ship, 0, 4, 5, 6)
        expect(shipGetWarpPos(ship, 1) == 5, "the offset as the point of arrival")
        setWarpName(ship, "Nowhere", 4)
        expect(getWarpTargetPlanet(ship) == -1, "no destination"))"),
              "");
}

static void leaveScriptMovesThePlayer(const std::string& to) {
    EXPECT_EQ(play("proc left { log = log + \"out \"  moveto(ship, \"" + to + "\", -1) }" + R"(
            proc entered { log = log + "in " }
            openSpace()
            ship = loadship("Crysand Freighter")
            board(ship)
            moveto(ship, "S1", -1)
            reg.solarsystemexit("S1", left)
            reg.solarsystem("S2", entered)
            moveto(ship, "S2", -1)
            expect(log == "out ", "one departure, not " + log)
            expect(getSystemName(ship) == ")" +
                   to + "\", \"him where the script put him\")"),
              "");
}

TEST(Travel, PeersHearWhereAnEnterScriptHasSentThePlayer) {
    struct Listener : Peers {
        void netSendShipVectors(Ship*, const Location& location) override {
            told.push_back(location.system[0]);
        }
        std::vector<int> told;
    } listener;
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        proc entered { moveto(ship, "S3", -1) }
        openSpace()
        var ship = loadship("Crysand Freighter")
        board(ship)
        moveto(ship, "S1", -1)
        reg.solarsystem("S2", entered)
        wait 500
        moveto(ship, "S2", -1)
        finish())"});
    putSystems(stage);
    stage.at(0.3, [&] { peersInstall(&listener); });
    EXPECT_EQ(stage.run().failure, "");
    peersInstall(nullptr);
    EXPECT_EQ(listener.told, (std::vector{3, 3}));
}

TEST(Travel, ALeaveScriptMaySendThePlayerOn) { leaveScriptMovesThePlayer("S3"); }
TEST(Travel, ALeaveScriptMayHoldThePlayerBack) { leaveScriptMovesThePlayer("S1"); }
