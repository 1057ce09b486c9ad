#include "game/screen/controls/container.h"
#include "tests/game/screen/layer.h"

using testing::ElementsAre;

namespace {

// No antialiased font is loaded here, so a list's lines are one pixel high.
class ScreenControls : public ScreenLayer {
protected:
    ScreenControls() { open("network", {0, 0, 639, 479}); }
    ~ScreenControls() override { screen.RemoveAll(); }

    void point(int x, int y, bool down) {
        mouse(x, y, down);
        screen.HandleInput(-1);
    }
    void click(int x, int y) {
        for (const bool down : {false, true, false}) point(x, y, down);
    }
    void type(std::initializer_list<int> keys) {
        for (const int key : keys) EXPECT_EQ(screen.HandleInput(key), key);
    }

    ScreenContainer& screen = screenContainer();
    std::vector<int> heard;
    const std::function<void(int)> hear = [this](int value) { heard.push_back(value); };
};

TEST_F(ScreenControls, ListsStayWithinTheirItems) {
    ScreenTexts items(10, "item");
    const std::vector<uint8_t> flags{1, 0, 1};
    screen.AddListBox(0, {0, 0, 50, 4}, {.items = &items, .onSelect = hear, .itemFlags = &flags});
    screen.AddListBox(1, {60, 0, 50, 4}, {.items = &items, .bottomAnchored = true});
    ScreenListBox &list = *screen.FindListBox(0), &log = *screen.FindListBox(1);
    EXPECT_EQ(log.FirstShown(), 6);
    for (int i = 0; i < 20; ++i) list.ScrollDown(), log.ScrollUp();
    EXPECT_EQ(list.FirstShown(), 6);
    EXPECT_EQ(log.FirstShown(), 0);

    items.resize(3);
    for (const int line : {2, 2, 1, 3}) list.SelectLine(line);
    EXPECT_THAT(heard, ElementsAre(2, -1));
    EXPECT_EQ(log.FirstShown(), 0);
}

TEST_F(ScreenControls, DraggedThumbComesToRest) {
    const ScreenTexts items(8, "item");
    screen.AddListBox(0, {0, 0, 50, 4}, {.items = &items});
    screen.AddListScrollBar(0, {60, 0, 10, 132}, 10, {60, 0, 10, 10});
    point(65, 65, false);
    std::vector<int> tops;
    for (int i = 0; i < 5; ++i) {
        point(65, 65, true);
        tops.push_back(screen.FindListBox(0)->FirstShown());
    }
    EXPECT_THAT(tops, ElementsAre(1, 2, 2, 2, 2));
}

TEST_F(ScreenControls, InputsEditTheirTextsAndPassTheFocusOn) {
    std::string first = "abc", second;
    screen.AddTextInput(0, {0, 0, 50, 10}, {.text = &first, .maxLength = 4, .keepFocus = true});
    screen.AddTextInput(1, {0, 20, 50, 10}, {.text = &second, .maxLength = 4});
    type({'d', 'e', 327, 8, 'x', 328, '%', 13, 339, 335, 8});
    EXPECT_EQ(first, "xb");
    type({9, 'q', 9, 'z', 9, 27, 'r'});
    EXPECT_EQ(first, "xbz");
    EXPECT_EQ(second, "q");
}

TEST_F(ScreenControls, InputsGetWhatThePlayersOwnKeyboardGives) {
    constexpr uint8_t y = 0x15, besideP = 0x1A, besideL = 0x27;
    system.input.signs = {{y, 'z'}, {besideP, 252}, {besideL, 246}};  // a German one
    const auto press = [&](uint8_t key) {
        system.input.press(key);
        system.input.release(key);
        inputPumpMessages();
        const std::vector<int> codes = system.poll();
        for (const int code : codes) screen.HandleInput(code);
        return codes;
    };
    std::string name;
    screen.AddTextInput(0, {0, 0, 50, 10}, {.text = &name, .maxLength = 9, .keepFocus = true});
    for (const uint8_t key : {y, besideP, besideL}) press(key);
    EXPECT_EQ(name, "z\xFC\xF6");
    screen.RemoveAll();
    EXPECT_THAT(press(besideP), ElementsAre('['));
}

TEST_F(ScreenControls, MessageBoxTakesAllClicksAndLetsGoOfHeldButtons) {
    screen.AddButton(1, {0, 0, 50, 20}, ScreenButtonKind::push, hear, true);
    point(10, 10, false);
    point(10, 10, true);
    screen.MessageBox("Lost", "The host has gone.", [&] { hear(-1); });
    EXPECT_FALSE(screen.FindButton(1)->IsPressed());
    screen.MessageBox("Lost", "For good.", [&] { hear(-2); });
    screen.AddButton(2, {100, 0, 50, 20}, ScreenButtonKind::toggle, hear);
    point(10, 10, false);
    click(110, 10);
    click(110, 10);  // a double one: it closes the box, and no more
    EXPECT_THAT(heard, ElementsAre(1, -1, -2));
    system.clock.advance(1000);
    click(110, 10);
    EXPECT_THAT(heard, ElementsAre(1, -1, -2, 2));
}

TEST_F(ScreenControls, ADoubleClickThatOpensAMessageBoxLeavesItOpen) {
    const auto tell = [this](int) { screen.MessageBox("Alone", "Nobody else is here."); };
    screen.AddButton(1, {0, 0, 50, 20}, ScreenButtonKind::push, tell);
    click(10, 10);
    click(10, 10);
    EXPECT_TRUE(screen.IsMessageBoxShown());
    system.clock.advance(1000);
    click(10, 10);
    EXPECT_FALSE(screen.IsMessageBoxShown());
}

// A network game goes on without him.
TEST_F(ScreenControls, ARepeatingButtonStopsWhenThePlayerLosesTheWindow) {
    screen.AddButton(1, {0, 0, 50, 20}, ScreenButtonKind::push, hear, true);
    point(10, 10, false);
    point(10, 10, true);
    inputSetIdleCallback([] { return true; });
    system.window.activate(system.input.focus = false);
    for (int i = 0; i < 9; ++i) {
        system.clock.advance(1000);
        point(10, 10, false);
    }
    EXPECT_THAT(heard, ElementsAre(1));
}

TEST_F(ScreenControls, CallbacksMayEnterAnotherScreen) {
    const auto enter = [&](int) {
        screen.RemoveAll();
        screen.AddButton(7, {100, 0, 50, 20}, ScreenButtonKind::push, hear);
    };
    screen.AddButton(1, {0, 0, 50, 20}, ScreenButtonKind::push, enter);
    click(10, 10);
    click(110, 10);
    screen.MessageBox("Lost", "", [&] { hear(-1), enter(0); });
    screen.RemoveAll();
    EXPECT_THAT(heard, ElementsAre(7, -1));
    EXPECT_TRUE(nwinCurrentWindow()->buttons.empty());
}

}  // namespace
