#include "Wbx/buttons.h"

#include "tests/support/windowsystem.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class Buttons : public testing::Test {
protected:
    static constexpr int enter = 1001, exit = 1002, press = 1003, release = 1004;

    // Beside one another, 20 pixels wide.
    int add(int place, ButtonFlags flags = {}) {
        return winsysButtonAdd(window, place * 20, 0, 20, 20, enter + place * 10, exit + place * 10,
                               press + place * 10, release + place * 10, up.data(), down.data(),
                               hover.data(), flags);
    }
    std::vector<int> goTo(int place) {
        system.moveTo(110 + place * 20, 110);
        return events();
    }
    std::vector<int> events() {
        std::vector<int> codes = system.poll();
        std::erase(codes, eventMouse);
        return codes;
    }
    std::vector<int> click(bool right = false) {
        system.input.buttons(!right, right);
        std::vector<int> codes = events();
        system.input.buttons(false, false);
        for (const int code : events()) codes.push_back(code);
        return codes;
    }
    uint8_t shownAt(int place) const { return winsysWindowGetBuffer(window)[place * 20]; }

    WindowSystem system;
    std::vector<uint8_t> up = std::vector<uint8_t>(400, 11), down = std::vector<uint8_t>(400, 12),
                         hover = std::vector<uint8_t>(400, 13);
    int window = winsysWindowCreate(100, 100, 200, 40, 1, {});
};

}  // namespace

TEST_F(Buttons, AClickTellsEnterPressReleaseAndExit) {
    add(0);
    EXPECT_EQ(shownAt(0), 11);
    EXPECT_THAT(goTo(0), ElementsAre(enter));
    EXPECT_EQ(shownAt(0), 13);
    system.input.buttons(true, false);
    EXPECT_THAT(events(), ElementsAre(press));
    EXPECT_EQ(shownAt(0), 12);
    system.input.buttons(false, false);
    EXPECT_THAT(events(), ElementsAre(release));
    EXPECT_THAT(click(true), IsEmpty());
    EXPECT_THAT(goTo(5), ElementsAre(exit));
    EXPECT_EQ(shownAt(0), 11);
}

TEST_F(Buttons, APressOnAButtonThatHasJustAppearedDoesNothing) {
    goTo(0);
    add(0);
    system.input.buttons(true, false);
    EXPECT_THAT(events(), IsEmpty());
}

TEST_F(Buttons, APressThatBeganElsewhereDoesNothing) {
    add(0);
    goTo(5);
    system.input.buttons(true, false);
    events();
    EXPECT_THAT(goTo(0), IsEmpty());
}

TEST_F(Buttons, AClickCountsHoweverSoonItFollowsTheMovement) {
    add(0);
    add(1);
    goTo(0);
    system.moveTo(130, 110);
    system.input.buttons(true, false);
    system.input.buttons(false, false);
    EXPECT_THAT(events(), ElementsAre(exit, enter + 10, press + 10, release + 10));
}

// The tick may read the mouse long before the windows look.
TEST_F(Buttons, AClickCountsWhereItWasMade) {
    add(0);
    add(1);
    for (const int from : {0, 5}) {
        goTo(from);
        system.moveTo(110, 110);
        system.input.buttons(true, false);
        mouseUpdate();
        system.moveTo(130, 110);
        system.input.buttons(false, false);
        std::vector<int> codes = events();
        std::erase(codes, enter);
        EXPECT_THAT(codes, ElementsAre(press, exit, enter + 10)) << from;
    }
}

// A frame may take long.
TEST_F(Buttons, TwoClicksOfOneFrameAreTwo) {
    add(0);
    add(1);
    goTo(0);
    for (const int step : {0, 20}) {
        system.input.move(step, 0);
        system.input.buttons(true, false);
        system.input.buttons(false, false);
    }
    EXPECT_THAT(events(), ElementsAre(press, release, exit, enter + 10, press + 10, release + 10));
}

// A player may click in flight, and open a menu later.
TEST_F(Buttons, WhatWasPressedWithoutAPointerIsForNobody) {
    add(0);
    for (const bool isHeld : {false, true}) {
        goTo(5);
        mouseHideCursor();
        events();
        system.moveTo(110, 110);
        system.input.buttons(true, false);
        system.input.buttons(isHeld, false);
        events();
        mouseShowCursor();
        EXPECT_THAT(events(), ElementsAre(enter)) << isHeld;
        system.input.buttons(false, false);
        events();
        EXPECT_THAT(click(), ElementsAre(press, release)) << isHeld;
    }
}

// A fade hides the pointer, and polls nothing.
TEST_F(Buttons, ClicksCountFromTheMomentInWhichThePointerComes) {
    add(0);
    goTo(0);
    const auto clickAtOnce = [&] {
        system.input.buttons(true, false);
        system.input.buttons(false, false);
    };
    mouseHideCursor();
    clickAtOnce();
    clickAtOnce();
    mouseShowCursor();
    EXPECT_THAT(events(), IsEmpty());
    mouseHideCursor();
    mouseShowCursor();
    clickAtOnce();
    EXPECT_THAT(events(), ElementsAre(press, release));
}

// The view does so in each frame, and a pointer that takes another shape.
TEST_F(Buttons, APointerThatIsLiftedToDrawUnderItGoesOnClicking) {
    add(0);
    goTo(0);
    system.input.buttons(true, false);
    mouseLiftCursor();
    EXPECT_TRUE(mouseIsHidden());
    mouseShowCursor();
    EXPECT_THAT(events(), ElementsAre(press));
    mouseSetHotSpot(0, 0);
    system.input.buttons(false, false);
    mouseSetShape(nullptr, 0, 0, 0, 0, 0, 0);
    EXPECT_THAT(events(), ElementsAre(release));
    mouseLiftCursor();
    events();  // nobody has put it back
    system.input.buttons(true, false);
    system.input.buttons(false, false);
    mouseShowCursor();
    EXPECT_THAT(events(), IsEmpty());
}

TEST_F(Buttons, WhoLosesTheWindowWithAButtonHeldHasNotClicked) {
    add(0);
    goTo(0);
    for (const bool isHeld : {false, true}) {
        system.input.buttons(true, false);
        EXPECT_THAT(events(), ElementsAre(press)) << isHeld;
        system.window.activate(system.input.focus = false);
        system.window.atPump(3, [&] {
            system.input.buttons(isHeld, false);
            system.window.activate(system.input.focus = true);
        });
        EXPECT_THAT(events(), ElementsAre(exit, enter)) << isHeld;
        system.input.buttons(false, false);
        EXPECT_THAT(events(), IsEmpty()) << isHeld;
    }
    EXPECT_THAT(click(), ElementsAre(press, release));
}

TEST_F(Buttons, AClickThatThePointerDidNotLiveToSeeIsForgotten) {
    winsysButtonSetProcs(add(0), [](int, int) { mouseHideCursor(); }, {}, {}, {});
    system.moveTo(110, 110);
    system.input.buttons(true, false);
    events();
    system.input.buttons(false, false);
    events();
    mouseShowCursor();
    EXPECT_THAT(events(), IsEmpty());
}

// What it leads to may have a button at the same place.
TEST_F(Buttons, ADoubleClickPressesNothingOnTheNextScreen) {
    add(0);
    goTo(0);
    const auto clickTwice = [&](uint32_t pause) {
        click();
        mouseBeginScreen();
        system.clock.advance(pause);
        return click();
    };
    EXPECT_THAT(clickTwice(200), IsEmpty());
    EXPECT_THAT(click(), ElementsAre(press, release));
    EXPECT_THAT(clickTwice(400), ElementsAre(press, release));
    // The first one was held so long that it repeated.
    system.input.buttons(true, false);
    events();
    system.clock.advance(260);
    events();
    system.input.buttons(false, false);
    events();
    mouseBeginScreen();
    system.clock.advance(100);
    EXPECT_THAT(click(), ElementsAre(press, release));
    // In a long frame both come before the screen does.
    for (const bool isDown : {true, false, true, false}) system.input.buttons(isDown, false);
    EXPECT_EQ(winsysPollInput(), press);
    EXPECT_EQ(winsysPollInput(), release);
    mouseBeginScreen();
    system.clock.advance(1000);
    EXPECT_THAT(events(), IsEmpty());
}

TEST_F(Buttons, AClickBetweenTwoPollsIsAWholeOne) {
    const int toggle = add(1, {ButtonFlag::twoState, ButtonFlag::onPress});
    add(0);
    // The tick reads the mouse too, so that one poll sees both ends of the click.
    const InputTask tick = [](int) { mouseUpdate(); };
    inputAddBackgroundTask(tick);
    const auto quickClick = [&] {
        system.input.buttons(true, false);
        system.input.buttons(false, false);
        return events();
    };
    goTo(0);
    EXPECT_THAT(quickClick(), ElementsAre(press, release));
    EXPECT_THAT(quickClick(), ElementsAre(press, release));
    goTo(1);
    quickClick();
    EXPECT_TRUE(winsysButtonIsDown(toggle));
    // The second reading calls the button held already; it is a fresh press all the same.
    system.input.buttons(true, false);
    events();
    EXPECT_FALSE(winsysButtonIsDown(toggle));
    system.input.buttons(false, false);
    events();
    // Let go and pressed again: two presses.
    goTo(0);
    system.input.buttons(true, false);
    EXPECT_THAT(events(), ElementsAre(press));
    system.input.buttons(false, false);
    system.input.buttons(true, false);
    EXPECT_THAT(events(), ElementsAre(release, press));
    system.input.buttons(false, false);
    EXPECT_THAT(events(), ElementsAre(release));
}

TEST_F(Buttons, HeldButtonsRepeatButKeepTheirState) {
    add(0);
    const int toggle = add(1, {ButtonFlag::twoState, ButtonFlag::onPress});
    for (const int place : {0, 1}) {
        goTo(place);
        system.input.buttons(true, false);
        int presses = 0;
        for (int i = 0; i < 100; ++i) {
            presses += winsysPollInput() == press + place * 10;
            system.clock.advance(10);
        }
        EXPECT_EQ(presses, place == 0 ? 4 : 1);
        system.input.buttons(false, false);
        events();
    }
    EXPECT_TRUE(winsysButtonIsDown(toggle));
}

TEST_F(Buttons, TwoStateButtonsChangeOnPressOrRelease) {
    const int onRelease = add(0, ButtonFlag::twoState);
    const int stays = add(1, {ButtonFlag::twoState, ButtonFlag::onPress, ButtonFlag::staysDown});
    goTo(0);
    EXPECT_THAT(click(), ElementsAre(press));
    EXPECT_TRUE(winsysButtonIsDown(onRelease));
    EXPECT_THAT(click(), ElementsAre(release));
    EXPECT_FALSE(winsysButtonIsDown(onRelease));
    goTo(1);
    EXPECT_THAT(click(), ElementsAre(press + 10));
    EXPECT_THAT(click(), IsEmpty());
    EXPECT_TRUE(winsysButtonIsDown(stays));
    winsysButtonSetState(stays, 0, buttonStatePost);
    EXPECT_THAT(events(), ElementsAre(release + 10));
}

TEST_F(Buttons, ARadioGroupRaisesTheOtherMember) {
    const std::vector ids{add(0, {ButtonFlag::twoState, ButtonFlag::onPress}),
                          add(1, {ButtonFlag::twoState, ButtonFlag::onPress})};
    std::vector<int> raised;
    winsysButtonSetProcs(ids[0], {}, {}, {}, [&](int id, int value) {
        raised.push_back(id);
        raised.push_back(value);
    });
    ASSERT_EQ(winsysButtonRadioGroup(ids), 0);
    goTo(0);
    click();
    goTo(1);
    click();
    EXPECT_THAT(raised, ElementsAre(ids[0], release));
    EXPECT_FALSE(winsysButtonIsDown(ids[0]));
    EXPECT_TRUE(winsysButtonIsDown(ids[1]));
}

TEST_F(Buttons, AFullGroupRefusesAndCountsWhoIsDownNow) {
    std::vector<int> ids, refused;
    for (int i = 0; i < 4; ++i) ids.push_back(add(i, {ButtonFlag::twoState, ButtonFlag::onPress}));
    const auto note = [&](int id) { refused.push_back(id); };
    EXPECT_EQ(winsysButtonGroup(std::vector{ids[0], 999}, 1, note), -1);
    EXPECT_EQ(winsysFindButton(ids[0])->group, nullptr) << "a group that failed holds nobody";
    ASSERT_EQ(winsysButtonGroup(ids, 2, note), 0);
    for (int i = 0; i < 3; ++i) {
        goTo(i);
        EXPECT_EQ(click().size(), i < 2 ? 1u : 0u);
    }
    EXPECT_THAT(refused, ElementsAre(ids[2]));
    winsysButtonDelete(ids[0]);
    goTo(2);
    EXPECT_THAT(click(), ElementsAre(press + 20));
}

TEST_F(Buttons, AButtonLeavesItsOldGroupForANewOne) {
    const ButtonFlags flags{ButtonFlag::twoState, ButtonFlag::onPress};
    const std::vector ids{add(0, flags), add(1, flags)};
    ASSERT_EQ(winsysButtonGroup(ids, 1, {}), 0);
    ASSERT_EQ(winsysButtonGroup(std::vector{ids[0]}, 1, {}), 0);
    for (const int place : {0, 1}) {
        goTo(place);
        click();
    }
    EXPECT_TRUE(winsysButtonIsDown(ids[0]));
    EXPECT_TRUE(winsysButtonIsDown(ids[1])) << "the other no longer counts";
}

TEST_F(Buttons, ProceduresTakeTheEventUnlessTheFlagSaysBoth) {
    int calls = 0;
    const auto count = [&](int, int) { ++calls; };
    winsysButtonSetProcs(add(0), {}, {}, count, count);
    winsysButtonSetProcs(add(1, ButtonFlag::alwaysPost), {}, {}, count, {});
    goTo(0);
    EXPECT_THAT(click(), IsEmpty());
    EXPECT_EQ(calls, 2);
    goTo(1);
    EXPECT_THAT(click(), ElementsAre(press + 10, release + 10));
    EXPECT_EQ(calls, 3);
}

TEST_F(Buttons, TheRightButtonNeedsSomeoneWhoWantsIt) {
    const int id = add(0);
    goTo(0);
    EXPECT_THAT(click(true), IsEmpty());
    winsysButtonSetRightProcs(id, 7001, 7002, {}, {});
    EXPECT_THAT(click(true), ElementsAre(7001, 7002));
}

TEST_F(Buttons, AMaskCutsHolesIntoAButton) {
    std::vector<uint8_t> mask(400, 1);
    std::fill_n(mask.begin(), 200, 0);
    winsysButtonSetMask(add(0), mask.data());
    system.moveTo(110, 105);
    EXPECT_THAT(events(), IsEmpty());
    system.moveTo(110, 115);
    EXPECT_THAT(events(), ElementsAre(enter));
}

TEST_F(Buttons, DisabledButtonsShowItAndIgnoreTheMouse) {
    const std::vector<uint8_t> grey(400, 20);
    const int id = add(0);
    winsysButtonSetDisabledImages(id, grey.data(), grey.data(), nullptr);
    goTo(0);
    winsysButtonDisable(id);
    EXPECT_THAT(events(), ElementsAre(exit));
    EXPECT_THAT(click(), IsEmpty());
    winsysButtonEnable(id);
    EXPECT_EQ(shownAt(0), 13);
}

// Whatever a procedure takes away, the library doesn't touch it again.
TEST_F(Buttons, ProceduresMayDeleteTheirButtonAndItsWindow) {
    const int kept = winsysWindowCreate(100, 200, 100, 100, 1, {});
    for (const bool wholeWindow : {false, true}) {
        for (const int moment : {0, 1, 2, 3}) {
            window = winsysWindowCreate(100, 100, 200, 40, 1, {});
            const int id = add(0);
            const int other =
                winsysButtonAdd(kept, 0, 0, 5, 5, -1, -1, -1, -1, nullptr, nullptr, nullptr, {});
            const ButtonProc destroy = [&, owner = window](int button, int) {
                wholeWindow ? winsysWindowDelete(owner) : void(winsysButtonDelete(button));
                // The same ids at once, for others.
                winsysButtonAdd(kept, 10, 0, 5, 5, -1, -1, -1, -1, nullptr, nullptr, nullptr, {});
            };
            const auto at = [&](int wanted) { return moment == wanted ? destroy : ButtonProc(); };
            winsysButtonSetProcs(id, at(0), at(1), at(2), at(3));
            goTo(0);
            click();
            goTo(5);
            EXPECT_EQ(winsysButtonGetWindow(id), kept) << moment;
            winsysButtonDelete(id);
            winsysButtonDelete(other);
            winsysWindowDelete(window);
        }
    }
    window = winsysWindowCreate(100, 100, 200, 40, 1, {});
    const int id = add(0);
    winsysButtonSetFeedbackProcs(id, [&](int, int) { winsysWindowDelete(window); }, {});
    EXPECT_EQ(winsysButtonPush(id), 0);
}

TEST_F(Buttons, AnExitIsToldWhenTheMouseGoesStraightToAnotherWindow) {
    const int above = winsysWindowCreate(100, 140, 200, 40, 1, {});
    int owner = 0;
    winsysButtonSetProcs(add(0), {}, [&](int, int) { owner = winsysGetLastButtonWindow(); }, {},
                         {});
    winsysButtonAdd(above, 0, 0, 20, 20, 5, -1, -1, -1, nullptr, nullptr, nullptr, {});
    goTo(0);
    system.moveTo(110, 150);
    EXPECT_THAT(events(), ElementsAre(5));
    EXPECT_EQ(owner, window);
}

TEST_F(Buttons, TextButtonsFitTheirText) {
    const int id = winsysButtonAddText(window, 5, 5, -1, -1, press, -1, "Done", {});
    const WinsysButton& button = *winsysFindButton(id);
    EXPECT_EQ(button.rect.width(), 4 * WindowSystem::glyphWidth + 16);
    EXPECT_EQ(button.rect.height(), WindowSystem::lineHeight + 6);
    EXPECT_EQ(winsysButtonAddText(window, 170, 5, -1, -1, -1, -1, "Done", {}), -1);
    EXPECT_EQ(winsysButtonPush(id), 0);
    EXPECT_THAT(events(), ElementsAre(press));
    EXPECT_EQ(winsysButtonAdd(window, 181, 0, 20, 20, 0, 0, 0, 0, nullptr, nullptr, nullptr, {}),
              -1);
    EXPECT_EQ(winsysButtonAdd(window, 0, 0, 20, 20, 0, 0, 0, 0, nullptr, up.data(), nullptr, {}),
              -1);
}
