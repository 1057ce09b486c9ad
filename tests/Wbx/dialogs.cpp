#include "Wbx/dialogs.h"

#include "base/state.h"
#include "tests/support/windowsystem.h"
#include "Wbx/buttons.h"
#include "Wbx/color.h"
#include "Wbx/mouse.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

constexpr int line = WindowSystem::lineHeight;
constexpr int up = 328, keyDown = 336, home = 327, end = 335, pageDown = 337;

class Dialogs : public testing::Test {
protected:
    // Keys that the next dialog finds waiting.
    static void keys(const std::vector<int>& codes) {
        for (const int code : codes) inputPostEvent(code);
    }
    // Runs when the dialog has polled a few times.
    void later(const std::function<void()>& action) { system.window.atPump(3, action); }
    static Rect topRect() { return winsysWindowAtPosition(winsysWindowCount() - 1)->rect; }
    int windows() const { return winsysWindowCount(); }

    WindowSystem system;
};

std::vector<std::string> names(int count) {
    std::vector<std::string> items;
    for (int i = 0; i < count; ++i) items.push_back(std::string(1, char('a' + i)) + " item");
    return items;
}

}  // namespace

TEST_F(Dialogs, MessagesAreAsWideAsTheirButtonNeeds) {
    Rect rect;
    later([&] {
        rect = topRect();
        keys({'x', 27});
    });
    EXPECT_EQ(winsysMessageBox("Hi", 100, 100, colorMessage), 0);
    EXPECT_EQ(rect.width(), 96);
    EXPECT_EQ(rect.height(), 3 * line + 16);
    EXPECT_EQ(windows(), 1);
}

// Between two screens, where all is black and without a pointer.
TEST_F(Dialogs, AnErrorIsShownHereWhenTheSystemCannot) {
    winsysFatalMessage("Told elsewhere");
    system.process.hasBoxes = false;
    colorRestorePalette();
    mouseHideCursor();
    int seen = 0;
    later([&] {
        seen = windows() == 2 && !mouseIsHidden() &&
               std::ranges::equal(colorGetPalette(), colorGetTablePalette());
        keys({27});
    });
    winsysFatalMessage("Told here");
    EXPECT_EQ(seen, 1);
    EXPECT_TRUE(mouseIsHidden());
    EXPECT_EQ(std::ranges::count(colorGetPalette(), 0), 768);
}

TEST_F(Dialogs, YesOrNoTakesItsKeysOnly) {
    for (const int key : std::vector<int>{13, 32, 'Y', 'y', 27, 'N', 'n'}) {
        keys({'x', 8, key});
        EXPECT_EQ(winsysYesNoBox("Sure?", 0, 0, colorMessage),
                  key == 13 || key == 32 || key == 'Y' || key == 'y');
    }
}

TEST_F(Dialogs, ButtonsAnswerToo) {
    const auto clickAt = [&](int x, int y) {
        later([=, this] { system.moveTo(x, y); });
        system.window.atPump(6, [this] { system.input.buttons(true, false); });
        system.window.atPump(9, [this] { system.input.buttons(false, false); });
    };
    clickAt(16 + 5, 2 * line + 6);
    EXPECT_EQ(winsysYesNoBox("Sure?", 0, 0, colorMessage), 1);
    clickAt(96 + 5, 2 * line + 6);
    EXPECT_EQ(winsysYesNoBox("Sure?", 0, 0, colorMessage), 0);
}

TEST_F(Dialogs, ARequestToQuitCancelsEveryDialog) {
    std::string text = "old";
    int number = 5;
    inputRequestQuit();
    EXPECT_EQ(winsysMessageBox("Hi", 0, 0, colorMessage), 0);
    EXPECT_EQ(winsysYesNoBox("Hi", 0, 0, colorMessage), 0);
    EXPECT_EQ(winsysInfoBox("Hi", names(3), 0, 0, colorMessage, "More"), 0);
    EXPECT_EQ(winsysStringDialog(text, 10, "Name", 0, 0), -1);
    EXPECT_EQ(winsysNumberDialog(number, 0, 10, 0, "Number", 0, 0), -1);
    EXPECT_EQ(winsysListDialog("List", names(3), {}, 0, 0, colorMessage), -1);
    EXPECT_EQ(winsysPopupMenu(names(3), 0, 0, 5), -1);
    EXPECT_EQ(windows(), 1);
}

TEST_F(Dialogs, ADialogEndsWithItsWindow) {
    later([] { winsysWindowDelete(winsysWindowAtPosition(1)->id); });
    EXPECT_EQ(winsysYesNoBox("Sure?", 0, 0, colorMessage), 0);
}

TEST_F(Dialogs, EditingText) {
    struct Case {
        const char* start;
        std::vector<int> keys;
        int result;
        const char* text;
    };
    for (const Case& c : {Case{"abc", {'d', 13}, 0, "abcd"},
                          {"abc", {8, 'x', 13}, 0, "x"},
                          {"abc", {'d', 8, 8, 13}, 0, "ab"},
                          {"", {8, 8, 'a', 13}, 0, "a"},
                          {"abcde", {'f', 13}, 0, "abcde"},
                          {"toolong", {13}, 0, "toolo"},
                          {"abc", {'d', 9, 328, 3000, 27}, -1, "abcd"}}) {
        std::string text = c.start;
        keys(c.keys);
        EXPECT_EQ(winsysStringDialog(text, 5, "Name", 10, 10), c.result);
        EXPECT_EQ(text, c.text);
    }
}

TEST_F(Dialogs, TextsWiderThanTheScreenAreCutAndScrolled) {
    const std::string wide(300, 'w');
    std::string text = wide.substr(0, 200);
    keys({'x', 13});
    EXPECT_EQ(winsysStringDialog(text, 255, wide, 0, 0), 0);
    EXPECT_EQ(text.size(), 201u);
    keys({'y'});
    EXPECT_EQ(winsysYesNoBox(wide, 0, 0, colorMessage), 1);
    keys({27});
    EXPECT_EQ(winsysMessageBox(wide, 0, 0, colorMessage), 0);
    keys({13});
    EXPECT_EQ(winsysListDialog(wide, std::vector{wide}, {}, 0, 0, colorMessage), 0);
}

TEST_F(Dialogs, NumbersStayInTheirRange) {
    struct Case {
        std::vector<int> keys;
        int flags, result, number;
    };
    for (const Case& c : {Case{{8, '7', 13}, 0, 0, 7},
                          {{8, '-', '5', '-', 13}, 0, 0, -5},
                          {{'-', 'x', '3', 13}, 1, 0, -3},
                          {{8, '1', '0', '9', 13}, 0, 0, 10},
                          // Out of range: the message, and the old number again.
                          {{8, '1', '1', 13, 27, 13}, 0, 0, 3},
                          {{8, '9', 27}, 0, -1, 3}}) {
        int number = 3;
        keys(c.keys);
        EXPECT_EQ(winsysNumberDialog(number, -5, 10, c.flags, "Number", 200, 0), c.result);
        EXPECT_EQ(number, c.number);
    }
    int number = 0;
    keys({8, '4', '2', '9', '4', '9', '6', '7', '2', '9', '7', 13, 27, 27});
    EXPECT_EQ(winsysNumberDialog(number, 0, 2000000000, 0, "Number", 200, 0), -1)
        << "4294967297 is not 1";
    EXPECT_EQ(winsysNumberDialog(number, 5, 4, 0, "Number", 0, 0), -1);
}

TEST_F(Dialogs, ListsScrollByKeys) {
    const std::vector<std::string> many = names(26), few = names(3);
    struct Case {
        const std::vector<std::string>& items;
        std::vector<int> keys;
        int choice;
    };
    for (const Case& c : {Case{many, {13}, 0},
                          {many, {keyDown, keyDown, up, 13}, 1},
                          {many, {end, 13}, 16},
                          {many, {pageDown, pageDown, pageDown, home, keyDown, 13}, 1},
                          {many, {'m', 13}, 12},
                          {many, {'Z', keyDown, 13}, 25},
                          {many, {1024 + 4}, 4},
                          {many, {512 + 3, 13}, 3},
                          {few, {end, keyDown, keyDown, keyDown, 13}, 2},
                          {few, {pageDown, 'c', 13}, 0},
                          {few, {512 + 7, 13}, 0},
                          {many, {27}, -1}}) {
        keys(c.keys);
        const int choice = winsysListDialog("Files", c.items, {}, 10, 10, colorMessage);
        EXPECT_EQ(choice, c.keys[0] == 1028 ? 0 : c.choice) << c.keys[0];
    }
    std::vector<int> chosen;
    keys({13, keyDown, 13, 27});
    EXPECT_EQ(winsysListDialogRun(
                  "Files", many, [&](auto, int index) { chosen.push_back(index); }, 10, 10,
                  colorMessage, 20),
              -1);
    EXPECT_THAT(chosen, ElementsAre(20, 21));
    keys({13, 27});
    EXPECT_EQ(winsysListDialog("Files", {}, {}, 10, 10, colorMessage), -1);
}

TEST_F(Dialogs, PopupMenusSkipSeparators) {
    const std::vector<std::string> items{"Open", "", "Close"};
    keys({keyDown, keyDown, 13});
    EXPECT_EQ(winsysPopupMenu(items, 10, 10, 5), 2);
    keys({up, up, up, 13});
    EXPECT_EQ(winsysPopupMenu(items, 10, 10, 5), 2);
    keys({keyDown, 13});
    EXPECT_EQ(winsysPopupMenu(std::vector<std::string>{"", ""}, 10, 10, 5), -1);
}

TEST_F(Dialogs, AMenuBarOpensByKeyAndPostsTheChoice) {
    const int window = winsysWindowCreate(0, 0, 300, 100, 1, {});
    ASSERT_EQ(winsysMenuBarCreate(window, 0, 0, 300, 14, 5, 6), 0);
    EXPECT_EQ(winsysMenuBarCreate(window, 0, 0, 300, 14, 5, 6), -1);
    ASSERT_EQ(winsysMenuBarAdd(window, 10, "File", 0x121, names(3), 5, 6), 0);
    ASSERT_EQ(winsysMenuBarAdd(window, 60, "Edit", 0x112, names(2), 5, 6), 0);
    // Alt+F opens the first; Right goes to the second, which is then the one that is answered.
    inputPostEvent(0x121);
    later([&] {
        EXPECT_EQ(winsysMenuBarOpen(*winsysWindowFind(window)->menuBar, 1), -1) << "one at a time";
        keys({333, keyDown, keyDown, 13});
    });
    EXPECT_EQ(winsysPollInput(), 0x112);
    EXPECT_EQ(winsysPollInput(), 1);
    winsysMenuBarDelete(window);
    EXPECT_EQ(winsysMenuKey(0x121), 0x121);
    EXPECT_TRUE(winsysWindowFind(window)->buttons.empty());
}

TEST_F(Dialogs, NoticesGoOneAfterTheOther) {
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(winsysNoticeShow("Saved", colorMessage), 0);
        system.clock.advance(100);
    }
    EXPECT_EQ(winsysNoticeShow("Saved", colorMessage), -1);
    EXPECT_EQ(windows(), 6);
    system.clock.advance(2500);
    winsysPollInput();
    EXPECT_EQ(windows(), 5);
    EXPECT_EQ(winsysWindowFind(1), nullptr) << "the oldest";
    EXPECT_EQ(winsysNoticeShow("Again", colorMessage), 0);
    // A click closes one at once.
    winsysButtonPush(winsysWindowFind(3)->buttons[0]->id);
    EXPECT_EQ(windows(), 5);
    system.clock.advance(5000);
    winsysPollInput();
    EXPECT_EQ(windows(), 1);
}

TEST_F(Dialogs, TheDebugWindowScrolls) {
    EXPECT_EQ(winsysDebugWindowPrint("first line\n"), 0);
    const int window = winsysWindowAtPosition(1)->id;
    for (int i = 0; i < 100; ++i) winsysDebugWindowPrint(std::string(60, 'x') + "\n");
    EXPECT_EQ(windows(), 2);
    winsysButtonPush(winsysWindowFind(window)->buttons[0]->id);
    EXPECT_EQ(windows(), 1);
    EXPECT_EQ(winsysDebugWindowPrint("again"), 0);
    EXPECT_EQ(windows(), 2);
}

TEST_F(Dialogs, EscClosesTheDebugWindowAfterADialogInFrontOfIt) {
    constexpr uint8_t escape = 1;
    winsysDebugWindowPrint("a script's error");
    later([&] { system.input.type(escape); });
    EXPECT_EQ(winsysMessageBox("Hi", 100, 100, colorMessage), 0);
    EXPECT_EQ(windows(), 2) << "the dialog took its key";
    system.input.type(escape);
    EXPECT_TRUE(system.poll().empty()) << "the game would open its menu";
    EXPECT_EQ(windows(), 1);
    system.input.type(escape);
    EXPECT_THAT(system.poll(), ElementsAre(27));
}

TEST_F(Dialogs, TheTitleKeepsOutASecondCopy) {
    stateReset(StateLife::program);
    system.process.heldNames->insert("Other");
    winsysSetTitle("");
    EXPECT_FALSE(winsysIsSecondInstance());
    winsysSetTitle("Other");
    EXPECT_TRUE(winsysIsSecondInstance());
    EXPECT_EQ(winsysGetTitle(), "");
}
