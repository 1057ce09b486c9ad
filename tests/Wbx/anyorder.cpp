// A player and a game that do everything at any time, also from within button procedures, tasks
// and dialogs. The sanitizers watch; in the end a click still has to arrive.
//
//     SEEDS=1000 build/tests_Wbx --gtest_filter='AnyOrder*'     more of the same
#include "base/state.h"
#include "tests/support/windowsystem.h"
#include "Wbx/buttons.h"
#include "Wbx/keyboard.h"
#include "Wbx/record.h"

#include <cstdlib>
#include <limits>
#include <random>

namespace {

class Storm {
public:
    explicit Storm(uint32_t seed) : random_(seed) {
        storm = this;
        system.clock.microsecondsPerRead = 200;
        system.window.atPump(1, [this] { play(); });
    }

    // Something that the game does, no deeper than a few levels.
    void act() {
        if (depth_ == 4) return;
        ++depth_;
        deeds_[static_cast<size_t>(below(static_cast<int>(deeds_.size())))]();
        --depth_;
    }

    WindowSystem system;

private:
    int below(int end) { return static_cast<int>(random_() % static_cast<uint32_t>(end)); }
    int window() { return below(12); }
    int button() { return below(40); }
    int place() {
        constexpr std::numeric_limits<int> limits;
        return below(16) ? below(700) - 30 : below(2) ? limits.min() : limits.max();
    }
    template <class F>
    Flags<F> some(std::initializer_list<F> all) {
        Flags<F> flags;
        for (const F flag : all)
            if (below(5) == 0) flags.set(flag);
        return flags;
    }
    const uint8_t* maybeImage() { return below(2) ? image_.data() : nullptr; }
    std::span<const std::string> texts() { return {texts_.data(), size_t(below(8))}; }

    // What the player does between two looks at the devices.
    void play() {
        FakeInput& input = system.input;
        const auto key = static_cast<uint8_t>(below(256));
        switch (below(10)) {
            case 0:
                input.press(key);
                break;
            case 1:
                for (int code = 0; code < 256; ++code) input.release(static_cast<uint8_t>(code));
                break;
            case 2:
                input.type(key);
                break;
            case 3:
                input.type(below(2) ? 0x01 : 0x1C);  // Esc or Enter end most dialogs
                break;
            case 4:
                if (below(40) == 0) {
                    system.window.activate(false);
                    system.window.atPump(3, [this] { system.window.activate(true); });
                }
                break;
            case 5:
                input.buttons(below(2), below(4) == 0);
                break;
            case 6:
                input.buttons(false, false);
                break;
            default:
                input.move(below(300) - 150, below(300) - 150);
        }
        system.window.atPump(1, [this] { play(); });
    }

    void addButton() {
        const ButtonFlags flags =
            some({ButtonFlag::twoState, ButtonFlag::onPress, ButtonFlag::staysDown,
                  ButtonFlag::disabled, ButtonFlag::dragHandle, ButtonFlag::transparent,
                  ButtonFlag::alwaysPost, ButtonFlag::rightButton});
        const int id =
            winsysButtonAdd(window(), below(100), below(100), below(80), below(60), 600, -1, 601,
                            602, maybeImage(), maybeImage(), maybeImage(), flags);
        const ButtonProc proc = [this](int, int) { act(); };
        winsysButtonSetProcs(id, proc, proc, proc, proc);
        winsysButtonSetFeedbackProcs(id, proc, proc);
    }
    void addWindow() {
        const WindowFlags flags =
            some({WindowFlag::neverRaised, WindowFlag::topLayer, WindowFlag::hidden,
                  WindowFlag::modal, WindowFlag::transparent, WindowFlag::noRaise,
                  WindowFlag::draggable, WindowFlag::aligned});
        winsysWindowCreate(below(640), below(480), below(300), below(200), below(257), flags);
    }
    void draw() {
        const int id = window();
        winsysWindowPrint(id, "text", place(), place(), place(), below(8) << 16);
        winsysWindowFillRect(id, place(), place(), place(), place(), colorFill);
        winsysWindowDrawLine(id, place(), place(), place(), place(), 3);
        winsysWindowDraw(id);
    }
    void group() {
        std::vector<int> members(size_t(below(5)));
        for (int& member : members) member = button();
        winsysButtonGroup(members, below(3), [this](int) { act(); });
    }
    void askForText() {
        std::string text = "text";
        winsysStringDialog(text, below(30), "Name", place(), place());
    }
    void addMenu() {
        const int id = window();
        winsysMenuBarCreate(id, 0, 0, 100, 12, 3, 4);
        winsysMenuBarAdd(id, below(50), "Menu", 'a' + below(3), texts(), 3, 4);
    }
    static void task(int) {
        if (storm->below(10) == 0) storm->act();
    }
    static void mouseTask(int) { mouseUpdate(); }

    static inline Storm* storm;
    std::mt19937 random_;
    int depth_ = 0;
    const std::vector<uint8_t> image_ = std::vector<uint8_t>(size_t{256 * 256}, uint8_t{5});
    const std::vector<std::string> texts_{"one", "", "two three", "four", "a", "b", "c", "d"};
    const std::vector<std::function<void()>> deeds_{
        [this] { addWindow(); },
        [this] { addWindow(); },
        [this] { addButton(); },
        [this] { addButton(); },
        [this] { addMenu(); },
        [this] { draw(); },
        [this] { group(); },
        [this] { askForText(); },
        [this] { winsysWindowDelete(window()); },
        [this] { winsysWindowShow(window()); },
        [this] { winsysWindowHide(window()); },
        [this] { winsysWindowMove(window(), place(), place()); },
        [this] { winsysDragWindow(window()); },
        [this] { winsysButtonDelete(button()); },
        [this] { winsysButtonPush(button()); },
        [this] { winsysButtonCloseWindow(button(), below(1000)); },
        [this] { winsysButtonSetState(button(), below(2), below(4)); },
        [this] { winsysButtonEnable(button()); },
        [this] { winsysMenuBarDelete(window()); },
        [this] { winsysPopupMenu(texts(), place(), place(), colorFill); },
        [this] {
            winsysListDialog(
                "List", texts(), [this](auto, int) { act(); }, -1, -1, colorFill);
        },
        [this] { winsysNoticeShow("notice", below(256)); },
        [] { winsysNoticeRemoveAll(); },
        [] { winsysDebugWindowPrint("two\nlines"); },
        [] { winsysPollInput(); },
        [this] { inputPostEvent(below(600)); },
        [] { inputAddBackgroundTask(task); },
        [] { inputAddBackgroundTask(mouseTask); },
        [] { inputRemoveBackgroundTask(task); },
        [] { mouseShowCursor(); },
        [] { mouseHideCursor(); },
        [this] {
            const int side = 1 + below(40);
            mouseSetAnimatedShape(image_.data(), 1 + below(4), 0, side, side, below(60) - 10, 1, 0,
                                  below(100));
        },
        [this] { kbSetLayout(below(6)); },
        [] { inputRecordStart("storm.rec"); },
        [this] { inputPlaybackStart("storm.rec", below(8), [this](int) { act(); }); },
        [] { inputRecordStop(); },
        [this] {
            if (below(9) == 0) (void)winsysChangeVideoMode(videoSetMode640x480);
        },
    };
};

TEST(AnyOrder, AClickStillArrivesAfterAStorm) {
    const char* seeds = std::getenv("SEEDS");
    for (uint32_t seed = 1; seed <= (seeds ? std::strtoul(seeds, nullptr, 10) : 5); ++seed) {
        SCOPED_TRACE(seed);
        stateReset(StateLife::program);
        Storm storm(seed);
        for (int i = 0; i < 1000; ++i) {
            storm.act();
            winsysPollInput();
        }

        inputDisableBackgroundTasks();
        inputRecordStop();
        winsysPollInput();
        for (int id = 1; id < maxWindows; ++id) winsysWindowDelete(id);
        const int window = winsysWindowCreate(0, 0, 640, 480, 1, {WindowFlag::topLayer});
        winsysButtonAdd(window, 0, 0, 640, 480, -1, -1, 5000, -1, nullptr, nullptr, nullptr, {});
        mouseShowCursor();
        bool arrived = false;
        for (int i = 0; i < 500 && !arrived; ++i) arrived = winsysPollInput() == 5000;
        EXPECT_TRUE(arrived);
    }
}

}  // namespace
