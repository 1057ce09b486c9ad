#include "game/builtin/registrar.h"
#include "game/core/netstate.h"
#include "game/ship/indexstring.h"
#include "game/ship/shipcallbacks.h"
#include "platform/process.h"
#include "tests/game/ship/load/yard.h"

namespace {

class ShipList : public Yard {
protected:
    static Ship* add(std::string_view name, std::string_view index = {}) {
        Ship* const ship = load("nothing");
        shipSetName(ship, name);
        if (!index.empty()) shipSetIndexString(ship, index);
        return ship;
    }
    static std::string walk() {
        std::string names;
        for (const Ship& ship : ships()) names += ship.name;
        return names;
    }
};

}  // namespace

TEST_F(ShipList, AWalkSurvivesDeletionsAndMeetsNewShips) {
    Ship *a = add("a"), *b = add("b"), *c = add("c"), *d = add("d");
    std::string met;
    for (Ship& ship : ships()) {
        met += ship.name;
        if (&ship == b)
            for (Ship* gone : {b, a, c}) shipDelete(gone);
        if (&ship != d) continue;
        shipDelete(d);
        add("e");
    }
    EXPECT_EQ(met, "abde");
    EXPECT_EQ(walk(), "e");
}

TEST_F(ShipList, TheCameraStandsAtTheHead) {
    Ship *a = add("a"), *b = add("b");
    shipSetCameraShip(b);
    shipSetCameraShip(b);
    EXPECT_EQ(walk(), "ba");
    EXPECT_EQ(shipGetPrev(nullptr), a);
    shipDelete(b);
    EXPECT_EQ(shipGetCameraShip(), nullptr);
}

TEST_F(ShipList, ADeletedShipKeepsOnlyIndexAndTeam) {
    Ship* const ship = add("a", "A1");
    ship->team = 3;
    const Ref<Ship> kept = ship;
    shipDelete(ship);
    EXPECT_FALSE(shipIsValid(ship));
    EXPECT_FALSE(kept);
    EXPECT_EQ(ship->team, 3);
    EXPECT_EQ(ship->HitPoints, 0);
    EXPECT_EQ(shipGetStatusByIndex("a1"), IndexStatus::deleted);
    shipsFreeAll();
    EXPECT_EQ(shipGetStatusByIndex("a1"), IndexStatus::unknown);
}

TEST_F(ShipList, IdsNameTheirOwner) {
    netState().ownSlot = 3;
    Ship *nameless = add("a"), *own = add("b"), *foreign = add("c");
    shipSetId(own, shipNewId());
    shipSetIdNet(foreign, 0x05000007);
    EXPECT_EQ(own->netId, 0x03000001);
    EXPECT_TRUE(shipIsLocal(nameless) && shipIsLocal(own) && netIsRemoteObject(foreign));
    EXPECT_EQ(shipFindById(0x05000007), foreign);
    EXPECT_EQ(shipFindById(0), nullptr);
    EXPECT_EQ(shipGetNextLocalWithId(nullptr), own);
    EXPECT_EQ(shipGetNextLocal(own), nullptr);
}

TEST_F(ShipList, PatternsGoInIndexOrder) {
    Ship *two = add("a", "WING02"), *one = add("b", "WING01"), *three = add("c", "WING03");
    shipDelete(one);
    EXPECT_EQ(shipFindFirstMatch("WING??"), two);
    EXPECT_EQ(shipFindNextMatch(two, "WING??"), three);
    EXPECT_EQ(shipFindNextMatch(three, "WING??"), nullptr);
    EXPECT_EQ(shipFindFirstMatchDOA("WING??"), one);
    EXPECT_EQ(shipFindNextMatchDOA(one, "WING??"), two);
    EXPECT_EQ(shipFindFirstMatch("WING?"), nullptr);
    EXPECT_EQ(shipFindFirstMatch("wing??"), nullptr);
    EXPECT_EQ(shipFindNextMatch(add("d", "WING9"), "WING??"), two);
    EXPECT_TRUE(shipIsInMask(two, "WI"));
    EXPECT_FALSE(shipIsInMask(two, "W"));

    Ship* const heir = add("e", "WING01");
    EXPECT_EQ(shipFindFirstMatch("WING??"), heir);
}

TEST_F(ShipList, CallbacksRunInSlotOrderAndMayChangeTheirList) {
    static std::string calls;
    calls.clear();
    static constexpr ShipCallback second = [](Ship*) { calls += "2"; };
    static constexpr ShipCallback third = [](Ship*) { calls += "3"; };
    shipAddDeleteCallback([](Ship*) {
        calls += "1";
        shipAddDeleteCallback(third);
        shipRemoveDeleteCallback(second);
    });
    shipAddDeleteCallback(second);
    shipAddDeleteCallback(second);
    shipDelete(add("a"));
    EXPECT_EQ(calls, "123");

    const ShipDamageCallback hurt = [](Ship*, DamageKind, float, Ship*) { calls += "h"; };
    shipAddDamageCallback(hurt);
    shipAddDamageCallback(hurt);
    shipCallDamageCallbacks(nullptr, DamageKind::ordinary, 1, nullptr);
    EXPECT_EQ(calls, "123h");
}

TEST_F(ShipList, AFullCallbackListEndsTheGame) {
    FakeProcess process;
    const Installed<Process> ending(process);
    for (int i = 0; i < 32; ++i) shipAddDisableCallback([](Ship*, int) {});
    EXPECT_THROW(shipAddDisableCallback([](Ship*, int) {}), ProcessExit);
}

TEST_F(ShipList, ScriptsMakeAndFindShips) {
    putClass("bird", "Name: Little Bird\n");
    builtinsInstall();
    scriptTestStart();
    Script script(R"(
        var near  var edge  var far  var walked  var status  var team  var a  var b
        a = loadship("little bird")
        b = loadshipstateat("Little Bird", 0x400004, 60, 60, 60.0)
        near = objectrange(a, b, 100)
        moveobject(b, 100, 0, 0)
        edge = objectrange(a, b, 100)
        far = objectrange(a, b, 99)
        shipSetIndex(a, "A002")  shipSetIndex(b, "A001")
        shipname(b, "Wren")
        shipphotoncolor("GREEN", b)
        walked = shipFindFirst("A???") == b and shipFindNext(b, "A???") == a
        deleteobject(a)
        walked = walked and shipFindNext(b, "A???") == 0 and shipFindNextDOA(b, "A???") == a
        status = shipGetStatus("a001")
        team = getTeamByIndex("none")
        loadship("Dodo")
    )");
    run(60);
    const int expected[] = {-1, 0, 1, 1, 3, -1};
    for (int i = 0; i < 6; ++i) EXPECT_EQ(script.global(i), expected[i]) << i;
    const Ship* const wren = shipFindIndexed("A001");
    ASSERT_NE(wren, nullptr);
    EXPECT_EQ(wren->name, "Wren");
    EXPECT_TRUE(wren->flags.has(ShipState::hidden));
    EXPECT_FALSE(wren->flags.has(ShipState::cloaked));
    EXPECT_EQ(wren->weaponGroups[1].color, (Vector{0, 1, 0}));
    EXPECT_THAT(scriptOutput(), testing::HasSubstr("Couldn't load ship Dodo"));
}
