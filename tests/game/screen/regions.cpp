#include "tests/game/screen/layer.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class Regions : public ScreenLayer {
protected:
    Regions() { open("w"); }
    // A square region of 20 pixels that tells its events, the right button's from 100 on.
    void add(std::string_view name, int x, int value) {
        nwinRegionBegin(4);
        nwinRegionAddRect(x, 0, x + 20, 20, 0);
        nwinRegionSetName(name);
        nwinRegionEnd();
        const auto note = [this](int offset) {
            return [this, offset](Region&, int v, int event) {
                heard.push_back(offset + v * 10 + event);
            };
        };
        nwinSetRegionCallback(name, note(0), value);
        nwinSetRegionRightCallback(name, note(100), value);
    }
    std::vector<int> take() { return std::exchange(heard, {}); }

    std::vector<int> heard;
};

}  // namespace

TEST_F(Regions, PolygonsKnowWhatLiesInside) {
    const auto region = regionCreate(0);
    EXPECT_FALSE(regionContainsPoint(region.get(), 5, 5));
    // An arrow that points left, with a notch in its back.
    for (const RegionPoint p : {RegionPoint{0, 50}, {100, 0}, {60, 50}, {100, 100}})
        regionAddPoint(region.get(), p.x, p.y);
    for (const bool bounds : {false, true}) {
        if (bounds) regionComputeBounds(*region);
        for (const auto& [x, y, in] : {std::tuple{30, 50, true},
                                       {50, 30, true},
                                       {50, 70, true},
                                       {90, 8, true},
                                       {80, 50, false},
                                       {30, 20, false},
                                       {-1, 50, false},
                                       {150, 50, false},
                                       {95, 60, false}})
            EXPECT_EQ(regionContainsPoint(region.get(), x, y), in) << x << ' ' << y;
    }
    EXPECT_EQ(region->centerX, 65);
    EXPECT_EQ(regionGetName(nullptr), "<null>");
    regionAddPoint(nullptr, 1, 1);
    EXPECT_EQ(regionGetUserData(nullptr), 0);
}

TEST_F(Regions, NamesAreUniqueAndPlacesAreUsedAgain) {
    add("a", 0, 0);
    add("b", 20, 0);
    add("A", 40, 0);
    EXPECT_EQ(nwinCurrentWindow()->regions.size(), 3u);
    EXPECT_EQ(nwinGetRegion("a")->minX, 40);
    add("c", 60, 0);
    EXPECT_EQ(nwinCurrentWindow()->regions.size(), 3u);
    EXPECT_EQ(nwinDeleteRegion("b"), 1);
    EXPECT_EQ(nwinDeleteRegion("b"), 0);
    EXPECT_EQ(nwinRegionBegin(0), 1);
    EXPECT_EQ(nwinRegionSetName("x"), 0);
    EXPECT_EQ(nwinRegionEnd(), -1);
    nwinSetRegionData("c", 77);
    EXPECT_EQ(nwinGetRegionData("C"), 77);
    EXPECT_EQ(nwinDeleteAllRegions(), 1);
    EXPECT_FALSE(nwinRegionExists("c"));
}

TEST_F(Regions, TheMouseEntersPressesHoldsReleasesAndLeaves) {
    add("a", 0, 1);
    mouse(5, 5);
    EXPECT_THAT(take(), ElementsAre(12, 112));
    mouse(5, 5, true);
    EXPECT_THAT(take(), ElementsAre(10));
    system.clock.advance(200);
    mouse(5, 5, true);
    EXPECT_THAT(take(), IsEmpty());
    system.clock.advance(60);
    mouse(5, 5, true);
    mouse(5, 5, true);
    EXPECT_THAT(take(), ElementsAre(14));
    mouse(5, 5);
    EXPECT_THAT(take(), ElementsAre(11));
    mouse(5, 5, false, true);
    mouse(5, 5);
    EXPECT_THAT(take(), ElementsAre(110, 111));
    mouse(50, 50);
    EXPECT_THAT(take(), ElementsAre(13, 113));
}

TEST_F(Regions, AHoldIsToldAlsoWhenTheTickReadsTheMouse) {
    inputAddBackgroundTask([](int) { mouseUpdate(); });
    add("a", 0, 1);
    mouse(5, 5);
    take();
    mouse(5, 5, true);
    system.clock.advance(300);
    frame();
    frame();
    EXPECT_THAT(take(), ElementsAre(10, 14));
}

TEST_F(Regions, AHoldIsToldAlsoAfterALongFrame) {
    add("a", 0, 1);
    mouse(5, 5);
    take();
    system.input.buttons(true, false);
    winsysPollInput();
    // The tick reads the mouse again before the region hears of the press.
    inputAddBackgroundTask([](int) {
        mouseUpdate();
        nwinUpdateMouse();
    });
    for (int i = 0; i < 3; ++i) {
        system.clock.advance(300);
        winsysPollInput();
    }
    EXPECT_THAT(take(), ElementsAre(10, 14));
}

TEST_F(Regions, AButtonThatWasDownAlreadyIsIgnored) {
    add("a", 0, 1);
    mouse(50, 50, true);
    mouse(5, 5, true);
    mouse(5, 5);
    EXPECT_THAT(take(), ElementsAre(12, 112));
    mouse(5, 5, true);
    mouse(50, 50, true);
    mouse(50, 50);
    EXPECT_THAT(take(), ElementsAre(10, 13, 113)) << "no release outside";
}

TEST_F(Regions, AClickCountsHoweverSoonItFollowsTheMovement) {
    add("a", 0, 1);
    mouse(50, 50);
    mouse(5, 5, true);
    EXPECT_THAT(take(), ElementsAre(12, 112, 10));
    mouse(5, 5);
    EXPECT_THAT(take(), ElementsAre(11));
}

TEST_F(Regions, WhoLosesTheWindowWithAButtonHeldHasNotClicked) {
    add("a", 0, 1);
    mouse(5, 5);
    mouse(5, 5, true);
    take();
    system.window.activate(system.input.focus = false);
    system.window.atPump(3, [&] {
        system.input.buttons(false, false);
        system.window.activate(system.input.focus = true);
    });
    frame();
    frame();
    EXPECT_THAT(take(), ElementsAre(13, 113, 12, 112)) << "as if the mouse had left";
    mouse(5, 5, true);
    mouse(5, 5);
    EXPECT_THAT(take(), ElementsAre(10, 11));
}

TEST_F(Regions, OneThatAppearsUnderAPressIsOnlyEntered) {
    mouse(5, 5);
    add("a", 0, 1);
    mouse(5, 5, true);
    mouse(5, 5);
    EXPECT_THAT(take(), ElementsAre(12, 112));
}

TEST_F(Regions, AnotherWindowEndsTheStayInTheFirst) {
    add("a", 0, 1);
    open("other", {200, 0, 299, 99});
    add("b", 0, 2);
    mouse(5, 5);
    mouse(150, 5);
    EXPECT_THAT(take(), ElementsAre(12, 112)) << "beside all windows nothing is told";
    mouse(205, 5);
    frame();
    EXPECT_THAT(take(), ElementsAre(13, 113, 22, 122));
    EXPECT_EQ(nwinRefreshMouse(), 1);
    EXPECT_THAT(take(), ElementsAre(22, 122));
    nwinMouseTrackOff();
    mouse(5, 5);
    EXPECT_THAT(take(), IsEmpty());
}

TEST_F(Regions, CallbacksMayCloseTheirWindowAndOpenTheNextInItsPlace) {
    add("a", 0, 1);
    add("b", 0, 2);
    nwinSetRegionCallback(
        "a",
        [this](Region&, int, int event) {
            heard.push_back(event);
            open("w");
            add("c", 0, 3);
        },
        0);
    mouse(5, 5);
    EXPECT_THAT(take(), ElementsAre(eventEnter));
    frame();
    EXPECT_THAT(take(), ElementsAre(32, 132));
}

TEST_F(Regions, ACallbackMayPutAnotherRegionInItsOwnPlace) {
    add("a", 0, 1);
    nwinSetRegionCallback(
        "a",
        [this](Region&, int, int event) {
            heard.push_back(event);
            add("A", 0, 2);
        },
        0);
    mouse(5, 5);
    EXPECT_THAT(take(), ElementsAre(eventEnter));
    frame();
    EXPECT_THAT(take(), ElementsAre(22, 122));
}

TEST_F(Regions, TriggeredEventsComeAsFromTheMouse) {
    add("a", 0, 1);
    for (int event = -1; event < 10; ++event) EXPECT_EQ(nwinTriggerRegion("a", event), 1);
    EXPECT_THAT(take(), ElementsAre(10, 11, 12, 13, 14, 110, 111, 112, 113));
    EXPECT_EQ(nwinTriggerRegion("b", 0), 0);
}

TEST_F(Regions, KeyFiltersSeeEveryCodeUntilOneTakesIt) {
    std::vector<int> first, second;
    nwinAddKeyFilter([&](int code) {
        first.push_back(code);
        return code == 13;
    });
    EXPECT_EQ(nwinAddKeyFilter([&](int code) {
                  second.push_back(code);
                  return 0;
              }),
              2);
    inputPostEvent(13);
    inputPostEvent('a');
    EXPECT_EQ(nwinPollInput(), -1);
    EXPECT_EQ(nwinPollInput(), 'a');
    EXPECT_EQ(nwinPollInput(), -1);
    EXPECT_THAT(first, ElementsAre(13, 'a', -1));
    EXPECT_THAT(second, ElementsAre('a', -1));
}
