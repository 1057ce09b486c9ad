#include "Wbx/windows.h"

#include "base/random.h"
#include "base/state.h"
#include "tests/support/windowsystem.h"
#include "Wbx/buttons.h"
#include "Wbx/color.h"

#include <array>
#include <gmock/gmock.h>

namespace {

constexpr int screenWidth = 640, screenHeight = 480;

// What the window manager copies to the screen, in place of the display.
std::array<uint8_t, screenWidth * screenHeight> shown;
int copies = 0;
constexpr uint8_t pointerColor = 255;

int capture(const uint8_t* source, int pitch, int, int sourceX, int sourceY, int width, int height,
            int x, int y) {
    ++copies;
    EXPECT_TRUE(x >= 0 && y >= 0 && x + width <= screenWidth && y + height <= screenHeight);
    drawCopy(source + sourceY * pitch + sourceX, width, height, pitch,
             &shown[static_cast<size_t>(y * screenWidth + x)], screenWidth);
    return 0;
}

class Windows : public testing::Test {
protected:
    void SetUp() override {
        mouseHideCursor();
        hook();
    }
    void hook() {
        screenBlitWindow = screenBlitPlain = capture;
        winsysRefreshScreenRect(ScreenRect);
        copies = 0;
    }
    static int create(const Rect& r, int color = 1, WindowFlags flags = {}) {
        const int id = winsysWindowCreate(r.x1, r.y1, r.width(), r.height(), color, flags);
        winsysWindowDraw(id);
        return id;
    }
    static uint8_t at(int x, int y) { return shown[static_cast<size_t>(y * screenWidth + x)]; }
    static Rect rectOf(int id) {
        Rect rect;
        winsysWindowGetRect(id, rect);
        return rect;
    }

    WindowSystem system;
};

// What has to be on the screen: all windows painted from the bottom up, and the pointer.
std::vector<uint8_t> painted(int background, bool transparency) {
    std::vector<uint8_t> screen(shown.size(), static_cast<uint8_t>(background));
    for (int i = 1; i < winsysWindowCount(); ++i) {
        const WinsysWindow& window = *winsysWindowAtPosition(i);
        if (window.flags.has(WindowFlag::hidden)) continue;
        const bool see = transparency && window.flags.has(WindowFlag::transparent);
        (see ? drawCopyTransparent : drawCopy)(
            window.buffer.get(), window.width, window.height, window.width,
            &screen[static_cast<size_t>(window.rect.y1 * screenWidth + window.rect.x1)],
            screenWidth);
    }
    if (mouseIsHidden()) return screen;
    Rect pointer;
    mouseGetCursorRect(pointer);
    for (int y = std::max(pointer.y1, 0); y <= std::min(pointer.y2, screenHeight - 1); ++y)
        for (int x = std::max(pointer.x1, 0); x <= std::min(pointer.x2, screenWidth - 1); ++x)
            if ((x - pointer.x1 + y - pointer.y1) % 2 == 0)
                screen[static_cast<size_t>(y * screenWidth + x)] = pointerColor;
    return screen;
}

}  // namespace

TEST_F(Windows, TheScreenAlwaysShowsTheStack) {
    winsysExit();
    winsysSetTitle("Test");
    ASSERT_EQ(winsysStart(videoSetMode640x480, WinsysStartFlag::backBuffer), 0);
    hook();
    DecorRandom random(7);
    const auto below = [&](int limit) { return random.next() % limit; };
    // A chequered pointer.
    std::vector<uint8_t> pointer(31 * 31, 0);
    for (size_t i = 0; i < pointer.size(); i += 2) pointer[i] = pointerColor;
    mouseSetShape(pointer.data(), 31, 31, 31, 0, 0, 0);
    for (const int round : {0, 1, 2, 3}) {
        const bool transparency = round % 2 != 0;
        winsysSetWindowDrawHook(transparency);
        if (round == 2) mouseShowCursor();
        for (int step = 0; step < 300; ++step) {
            const int id = 1 + below(12);
            if (below(4) == 0) mouseMove(below(300) - 150, below(200) - 100, 0);
            switch (below(transparency ? 7 : 6)) {
                case 0:
                case 1: {
                    WindowFlags flags;
                    flags.set(WindowFlag::topLayer, below(3) == 0);
                    flags.set(WindowFlag::hidden, below(4) == 0);
                    flags.set(WindowFlag::transparent, transparency && below(2) == 0);
                    if (winsysWindowCount() > 12) break;
                    const int made = winsysWindowCreate(below(500), below(400), 20 + below(120),
                                                        20 + below(70), 2 + below(200), flags);
                    winsysWindowFillRect(made, 5, 5, 10, 10, 0);
                    winsysWindowDraw(made);
                    break;
                }
                case 2:
                    winsysWindowDelete(id);
                    break;
                case 3:
                    winsysWindowMove(id, below(700) - 30, below(500) - 30);
                    break;
                case 4:
                    winsysWindowShow(id);
                    break;
                case 5:
                    winsysWindowHide(id);
                    break;
                default:
                    winsysWindowDrawRect(id, {3, 3, 40, 20});
                    break;
            }
            ASSERT_EQ(painted(0, transparency), std::vector<uint8_t>(shown.begin(), shown.end()))
                << "step " << step << " of round " << round;
        }
    }
}

TEST_F(Windows, ThePointerStaysOnTopWhateverIsDrawn) {
    const int id = create({100, 100, 199, 199}, 5);
    const std::vector<uint8_t> image{0, 200, 0, 200, 200, 200, 0, 200, 0};
    mouseSetShape(image.data(), 3, 3, 3, 1, 1, 0);
    mouseSetPosition(150, 150);
    mouseShowCursor();
    const auto pointer = [] { return std::vector{at(150, 150), at(151, 150), at(150, 149)}; };
    const auto before = pointer();
    ASSERT_THAT(before, testing::Each(200));
    EXPECT_EQ(at(149, 149), 5);
    winsysWindowFillRect(id, 0, 0, 100, 100, 9);
    winsysWindowDraw(id);
    EXPECT_EQ(pointer(), before);
    EXPECT_EQ(at(160, 160), 9);
    mouseHideCursor();
    EXPECT_EQ(at(150, 150), 9);
}

TEST_F(Windows, FortyNineAtOnceAndTheSmallestFreeIdFirst) {
    for (int i = 1; i <= 49; ++i) EXPECT_EQ(create({0, 0, 9, 9}), i);
    EXPECT_EQ(create({0, 0, 9, 9}), -1);
    winsysWindowDelete(30);
    winsysWindowDelete(7);
    EXPECT_EQ(create({0, 0, 9, 9}), 7);
    EXPECT_EQ(create({0, 0, 9, 9}), 30);
    winsysWindowDelete(0);
    winsysWindowDelete(-1);
    EXPECT_EQ(winsysWindowCount(), 50);
}

TEST_F(Windows, RefusesSizesThatHaveNoPlace) {
    EXPECT_EQ(winsysWindowCreate(0, 0, 641, 10, 1, {}), -1);
    EXPECT_EQ(winsysWindowCreate(0, 0, 10, 481, 1, {}), -1);
    EXPECT_EQ(winsysWindowCreate(0, 0, 0, 10, 1, {}), -1);
    EXPECT_EQ(winsysWindowCreate(0, 0, 10, -1, 1, {}), -1);
    EXPECT_NE(winsysWindowCreate(0, 0, 640, 480, 1, {}), -1);
}

TEST_F(Windows, NormalWindowsStayBelowTheTopLayer) {
    const int top = create({0, 0, 99, 99}, 1, WindowFlag::topLayer);
    const int first = create({0, 0, 99, 99}, 2), second = create({0, 0, 99, 99}, 3);
    EXPECT_EQ(winsysWindowAt(50, 50), top);
    winsysWindowShow(first);
    EXPECT_EQ(winsysWindowAtPosition(2)->id, first);
    EXPECT_EQ(winsysWindowAtPosition(1)->id, second);
    EXPECT_EQ(winsysWindowAtPosition(3)->id, top);
    const int still =
        create({200, 0, 299, 99}, 4, WindowFlags{WindowFlag::neverRaised, WindowFlag::hidden});
    const int above = create({200, 0, 299, 99}, 5);
    winsysWindowShow(still);
    EXPECT_EQ(winsysWindowAtPosition(4)->id, above == 5 ? above : -1) << "not raised";
    EXPECT_EQ(winsysWindowAt(400, 400), 0);
}

TEST_F(Windows, MovesStayOnTheScreen) {
    const int plain = create({50, 50, 149, 149}),
              aligned = create({50, 50, 149, 149}, 1, WindowFlag::aligned);
    struct Case {
        int id, x, y, toX, toY;
    };
    for (const Case& c : {Case{plain, -5, -9, 0, 0},
                          {plain, 600, 470, 540, 380},
                          {plain, 5, 7, 5, 7},
                          {aligned, 5, 7, 4, 7},
                          {aligned, 6, 7, 8, 7},
                          {aligned, 2147483647, 0, 540, 0}}) {
        winsysWindowMove(c.id, c.x, c.y);
        EXPECT_EQ(rectOf(c.id), (Rect{c.toX, c.toY, c.toX + 99, c.toY + 99})) << c.x;
    }
}

TEST_F(Windows, OnlyVisiblePiecesAreCopied) {
    const int below = create({10, 10, 59, 59}), above = create({0, 0, 99, 99}, 2);
    copies = 0;
    winsysWindowDraw(below);
    EXPECT_EQ(copies, 0);
    winsysWindowMove(above, 0, 35);
    copies = 0;
    winsysWindowDraw(below);
    EXPECT_EQ(copies, 1);
}

TEST_F(Windows, TextThatDoesNotFitIsDroppedOrCut) {
    const int id = create({0, 0, 29, 19}, 1);
    const auto ink = [id](std::string_view text, int x, int y, int flags) {
        winsysWindowFillRect(id, 0, 0, 30, 20, 1);
        winsysWindowPrint(id, text, 0, x, y, 7 | textNoBackground | flags);
        const uint8_t* pixels = winsysWindowGetBuffer(id);
        return std::count(pixels, pixels + 600, 7);
    };
    constexpr int glyph = WindowSystem::glyphWidth * WindowSystem::lineHeight;
    EXPECT_EQ(ink("12345", 0, 0, 0), 5 * glyph);
    EXPECT_EQ(ink("123456", 0, 0, 0), 0);
    EXPECT_EQ(ink("123456", 0, 0, textClip), 5 * glyph);
    EXPECT_EQ(ink("1", 25, 0, 0), 0);
    EXPECT_EQ(ink("1", 0, 13, textClip), 0);
    EXPECT_EQ(ink("1", 0, -1, textClip), 0);
    EXPECT_EQ(ink("1", -1, 0, 0), 0);
    ink("12", 20, 12, textClip | textShadow);
}

TEST_F(Windows, DrawingIsCutAtTheEdges) {
    const int id = create({0, 0, 19, 9}, 0);
    winsysWindowFillRect(id, -5, -5, 10, 10, 3);
    winsysWindowDrawLine(id, -1000000, 5, 1000000, 5, 4);
    winsysWindowDrawLine(id, 12, -2000000000, 12, 2000000000, 5);
    winsysWindowDrawLine(id, -10, -10, 40, 40, 6);
    winsysWindowDrawRectangle(id, 18, 8, -3, -3, 7);
    winsysWindowDrawBevel(id, -2, -2, 30, 30, 8, 9);
    winsysWindowBrighten(id, -100, 9, 1000, 1000);
    winsysWindowFillRect(id, 15, 6, 2147483647, 1, 2);
    winsysWindowDrawRect(id, {10, 5, 3, 2});
    const uint8_t* pixels = winsysWindowGetBuffer(id);
    EXPECT_EQ(pixels[4 * 20 + 0], 3);
    EXPECT_EQ(pixels[5 * 20 + 2], 4);
    EXPECT_EQ(pixels[3 * 20 + 12], 5);
    EXPECT_EQ(pixels[6 * 20 + 17], 2);
    EXPECT_EQ(pixels[6 * 20 + 6], 6);
    EXPECT_EQ(pixels[8 * 20 + 3], 7);
    EXPECT_EQ(pixels[3 * 20 + 18], 7);
    winsysWindowDrawBorder(create({0, 0, 3, 3}));
}

TEST_F(Windows, DraggingFollowsTheMouseUntilItsButtonIsUp) {
    const int id = create({100, 100, 149, 149}, 3, WindowFlag::draggable);
    mouseSetPosition(120, 120);
    mouseShowCursor();
    system.poll();
    system.input.buttons(true, false);
    system.window.atPump(3, [&] { system.input.move(30, 10); });
    system.window.atPump(4, [&] { system.clock.advance(300); });
    system.window.atPump(5, [&] { system.input.move(-500, 0); });
    system.window.atPump(7, [&] { system.input.buttons(false, false); });
    system.poll();
    EXPECT_EQ(rectOf(id), (Rect{0, 110, 49, 159}));
    EXPECT_EQ(at(20, 130), 3);
    EXPECT_EQ(at(120, 120), 0);
}

TEST_F(Windows, DraggingBeginsWhereTheButtonWentDown) {
    const int id = create({100, 100, 149, 149}, 3);
    mouseSetPosition(120, 120);
    mouseShowCursor();
    system.poll();
    system.input.buttons(true, false);
    system.poll();
    system.input.move(30, 10);
    system.window.atPump(3, [&] { system.input.buttons(false, false); });
    winsysDragWindow(id);
    EXPECT_EQ(rectOf(id), (Rect{130, 110, 179, 159}));
}

TEST_F(Windows, ADraggedWindowMayGo) {
    const int id = create({100, 100, 149, 149}, 3, WindowFlag::draggable);
    mouseSetPosition(120, 120);
    mouseShowCursor();
    system.poll();
    system.input.buttons(true, false);
    system.window.atPump(3, [&] { winsysWindowDelete(id); });
    system.poll();
    EXPECT_EQ(winsysWindowFind(id), nullptr);
}

TEST_F(Windows, AColourSchemeBringsColoursAndATexture) {
    ASSERT_EQ(colorBuildTables(evenPalette()), 0);
    ByteWriter picture;
    const auto chunk = [&](std::string_view name, const Bytes& data) {
        picture.text(name);
        picture.u32be(static_cast<uint32_t>(data.size()));
        picture.bytes(data);
    };
    Bytes colors(768);
    colors[3] = colors[4] = colors[5] = 255;
    picture.text("FORM");
    picture.u32be(0);
    picture.text("PBM ");
    chunk("BMHD", {0, 4, 0, 2, 0, 0, 0, 0, 8, 0, 1, 0});
    chunk("CMAP", colors);
    // Four pixels of colour 1, then three of colour 0 and one of colour 1.
    chunk("BODY", {253, 1, 254, 0, 0, 1});
    system.folder.put("marble.iff", picture.data);
    system.folder.put("test.clr", "marble.iff\r\n100 0 0\r\n0 100 0\r\n0 0 999\r\n-4 0 0\r\n");
    EXPECT_EQ(winsysLoadColorScheme("test.clr"), 0);
    const uint8_t white = colorRgb15ToIndex(0x7FFF), black = colorRgb15ToIndex(0);
    ASSERT_TRUE(winsysFillTexture());
    EXPECT_THAT(winsysFillTexture()->pixels,
                testing::ElementsAre(white, white, white, white, black, black, black, white));
    EXPECT_EQ(winsysColorIndex(colorFace | textShadow), colorRgb15ToIndex(31 << 10) | textShadow);
    EXPECT_EQ(winsysColorIndex(colorDark), colorRgb15ToIndex(31));
    EXPECT_EQ(winsysColorIndex(colorFill), colorFill);
    const int id = create({0, 0, 39, 39}, colorFill);
    const uint8_t* pixels = winsysWindowGetBuffer(id);
    EXPECT_EQ(std::count(pixels, pixels + 1600, white), 1000);
    winsysResetColorScheme();
    winsysWindowFillRect(id, 0, 0, 40, 40, colorFill);

    // Damage of any kind ends in a smaller texture or in none.
    DecorRandom random(3);
    for (int i = 0; i < 2000; ++i) {
        Bytes damaged = picture.data;
        damaged.resize(static_cast<size_t>(random.next()) % (damaged.size() + 1));
        for (int j = 0; j < 3 && !damaged.empty(); ++j)
            damaged[static_cast<size_t>(random.next()) % damaged.size()] =
                static_cast<uint8_t>(random.next());
        system.folder.put("damaged.iff", damaged);
        const auto texture = winsysLoadFillTexture("damaged.iff").value_or(FillTexture());
        ASSERT_EQ(texture.pixels.size(),
                  static_cast<size_t>(texture.width) * static_cast<size_t>(texture.height));
    }
    picture.data.erase(picture.data.end() - 3, picture.data.end());
    system.folder.put("short.iff", picture.data);
    EXPECT_FALSE(winsysLoadFillTexture("short.iff"));
    EXPECT_FALSE(winsysLoadFillTexture("none.iff"));
    EXPECT_EQ(winsysLoadColorScheme("none.clr"), -1);
}

TEST_F(Windows, AModeThatIsTooSmallForAWindowIsGivenUpAgain) {
    const int id = create({0, 0, 399, 299});
    EXPECT_EQ(winsysChangeVideoMode(videoSetMode320x200), winsysWindowTooBig);
    EXPECT_EQ(ScreenRect, (Rect{0, 0, 639, 479}));
    EXPECT_EQ(winsysChangeVideoMode(videoModeUnsupported), winsysNoVideoMode);
    EXPECT_EQ(winsysChangeVideoMode(videoSetMode1024x768), 0);
    EXPECT_EQ(winsysWindowGetWidth(0), 1024);
    winsysWindowMove(id, 1000, 0);
    EXPECT_EQ(rectOf(id).x1, 624);
    EXPECT_EQ(winsysChangeVideoMode(videoSetMode640x480), 0);
    EXPECT_EQ(rectOf(id).x1, 240);
}

TEST_F(Windows, StartTellsWhatIsMissing) {
    EXPECT_EQ(winsysStart(videoSetMode640x480, {}), winsysAlreadyStarted);
    winsysExit();
    EXPECT_EQ(winsysWindowCreate(0, 0, 10, 10, 1, {}), -1);
    EXPECT_EQ(winsysStart(videoModeUnsupported, {}), winsysNoVideoMode);
    EXPECT_EQ(winsysStart([] { return 8; }, {}), winsysModeStopped);
    system.input.failOpen = true;
    EXPECT_EQ(winsysStart(videoSetMode640x480, {}), winsysNoInput);
    system.input.failOpen = false;
    EXPECT_EQ(winsysStart(videoSetMode640x480, {}), winsysOk) << "nothing is left of the failures";
    winsysExit();
    system.folder.remove("font0.fon");
    EXPECT_EQ(winsysStart(videoSetMode640x480, {}), winsysNoFont);
    stateReset(StateLife::program);
    EXPECT_EQ(winsysStart(videoSetMode640x480, {}), winsysNoTitle);
    system.process.heldNames->insert("Test");
    winsysSetTitle("Test");
    EXPECT_EQ(winsysStart(videoSetMode640x480, {}), winsysSecondInstance);
}
