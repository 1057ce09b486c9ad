// Text fields, value registers, the status bar, gauges and pointers.
#include "game/frontend/pointer.h"
#include "game/hud/keys/keys.h"
#include "game/screen/editkeys.h"
#include "game/screen/textentry.h"
#include "game/screen/thermo.h"
#include "game/screen/widget.h"
#include "game/ship/record.h"
#include "tests/game/screen/layer.h"
#include "tools/formats/picture.h"

#include <deque>

namespace {

class Widgets : public ScreenLayer {
protected:
    Widgets() { open("widgets"); }

    static int addBox() { return nwinAddTextBox(10, 10, 40, {.textFlags = white, .fillColor = 3}); }
    static int count(int y, int color) {
        const uint8_t* const row = nwinGetBuffer() + y * nwinGetWidth();
        return int(std::count(row, row + nwinGetWidth(), color));
    }
    void putPicture(const std::string& name, int width, uint8_t color) {
        make::Palette whites;
        whites.fill({255, 255, 255});
        system.folder.put(name, make::packPcx(make::Picture(width, 4, color), whites));
    }
    // A zone that gets one of these keys in each pass.
    int addZone(std::deque<int> keys) {
        return widgetTextEntryAdd(addBox(), &text, 8,
                                  [this, left = std::make_shared<decltype(keys)>(keys)] {
                                      ++passes;
                                      inputPostEvent(left->empty() ? editEscape : left->front());
                                      if (!left->empty()) left->pop_front();
                                  });
    }
    void clickBox() {
        for (const bool down : {false, false, true, false, false}) mouse(20, 12, down);
    }

    std::string text = "ab";
    int passes = 0;
};

TEST_F(Widgets, EditLineAppliesKeys) {
    const std::pair<std::vector<int>, const char*> cases[] = {
        {{'c', 'd', 'e'}, "abcd"},
        {{editHome, editBackspace, editDelete, 'x', editEnd, editDelete, editRight, 'y'}, "xby"},
        {{editLeft, editBackspace, editUp, -1, -2, 150}, "b"},
        {{0xE9, 'x', 0xDC}, "ab\xE9x"},
        {{'c', editEscape, 'x'}, "xab"},
        {{'c', editEnter, 'x', editEscape}, "abc"},
    };
    for (const auto& [keys, result] : cases) {
        text = "ab";
        const int box = addBox();
        widgetEditBegin(box, &text, 4);
        for (const int key : keys) widgetEditKey(key);
        widgetEditEnd();
        EXPECT_EQ(text, result);
        EXPECT_FALSE(widgetTextBoxDelete(box));
    }
}

TEST_F(Widgets, LongTextScrollsWithinItsBox) {
    text = "abcdefghijkl";
    widgetEditBegin(addBox(), &text, 20);
    EXPECT_EQ(std::pair(at(10, 10), at(49, 10)), std::pair(3, white));
    widgetEditKey(editHome);
    EXPECT_EQ(at(10, 10), white);
    for (int i = 0; i < 2; ++i, sleepMilliseconds(500)) widgetEditKey(-1);
    EXPECT_EQ(count(10, 0), 60);
}

TEST_F(Widgets, ZoneKeepsTheTextOnEnterOnly) {
    addZone({'x', editEnter, 'y', editEscape});
    clickBox();
    EXPECT_EQ(text, "xab");
    clickBox();
    EXPECT_EQ(text, "xab");
    EXPECT_EQ(passes, 4);
}

TEST_F(Widgets, ClosingTheGameCancelsAZone) {
    widgetTextEntryStart(widgetTextEntryAdd(addBox(), &text, 8, [this] {
        if (++passes == 2) inputRequestQuit();
        inputPostEvent(passes < 9 ? 'x' : int{editEnter});
    }));
    EXPECT_EQ(passes, 2);
    EXPECT_EQ(text, "ab");
}

TEST_F(Widgets, ButtonOfAnEndedZoneDoesNotOpenItsSuccessor) {
    const int zone = addZone({});
    widgetTextEntryEnd(zone);
    const auto pass = [this] { ++passes, inputPostEvent(editEscape); };
    ASSERT_EQ(widgetTextEntryAdd(nwinAddTextBox(10, 60, 40, {}), &text, 8, pass), zone);
    clickBox();
    EXPECT_EQ(passes, 0);
}

TEST_F(Widgets, ZoneEndsWithItsWindow) {
    std::string ended;
    const int zone = widgetTextEntryAdd(addBox(), &text, 8, [] {
        nwinDelete("widgets");
        inputPostEvent('x');
    });
    widgetTextEntrySetCallback(zone, [&](const std::string& result) { ended = result; });
    widgetTextEntryStart(zone);
    EXPECT_EQ(ended + text, "abab");
}

TEST_F(Widgets, RegistersPrintTheirVariablesUntilAllAreTaken) {
    const float half = 0.5f;
    ValueRegister watched;
    watched.window = nwinGetWbxId();
    watched.value = &half;
    watched.output = RegisterOutput::percent;
    watched.textFlags = white;
    for (int slot = 0; slot < 32; ++slot) EXPECT_EQ(widgetRegisterAdd(watched), slot);
    EXPECT_EQ(widgetRegisterAdd(watched), -1);
    widgetRegisterUpdateAll();
    EXPECT_EQ(count(0, white), int(std::string_view("  50.00% ").size()) * system.glyphWidth);
}

TEST_F(Widgets, StatusBarFillsWithinItselfAndGoesWithItsWindow) {
    putPicture("full.pcx", 40, 7);
    putPicture("empty.pcx", 40, 8);
    putPicture("short.pcx", 30, 8);
    EXPECT_FALSE(widgetStatusBarSet(nwinGetWbxId(), "full.pcx", "short.pcx", 0, 0));
    ASSERT_TRUE(widgetStatusBarSet(nwinGetWbxId(), "full.pcx", "empty.pcx", 5, 0));
    widgetStatusBarUpdate(0.5, 1);
    widgetStatusBarProgress(0.5);
    EXPECT_EQ(std::pair(count(0, 7), count(0, 8)), std::pair(30, 10));
    widgetStatusBarUpdate(1e30, 7);
    EXPECT_EQ(count(0, 7), 40);
    EXPECT_FALSE(keyFunctionsEnabled());
    nwinDelete("widgets");
    EXPECT_TRUE(keyFunctionsEnabled());
    EXPECT_FALSE(widgetStatusBarProgress(1));
}

TEST_F(Widgets, PlainGaugeNeverFillsPastItsEnds) {
    const ThermometerPtr gauge = thermoNew(1, 2, 0);
    thermoPlace(nwinGetWbxId(), gauge, 10, 0, 40, 4);
    float value = 0;
    thermoAttachFloat(&value, gauge);
    for (const auto& [fraction, columns] : {std::pair(0.5f, 20), {3, 40}, {-1, 0}, {NAN, 0}}) {
        value = fraction;
        widgetRegisterUpdateAll();
        EXPECT_EQ(count(0, 2), columns) << fraction;
    }
    const Generator unrated{.name = "", .output = 5};
    thermoAttachInt(&unrated, gauge);
    widgetRegisterUpdateAll();
    EXPECT_EQ(count(0, 1), 40);
}

TEST_F(Widgets, TexturedGaugeGlidesAndRestoresItsBackground) {
    putPicture("bar.pcx", 8, 7);
    float value = 1;
    std::vector<ThermometerPtr> gauges;
    for (int i = 0; i < 16; ++i) {
        const ThermometerPtr& gauge = gauges.emplace_back(thermoNew(1, -1, 0));
        thermoPlace(nwinGetWbxId(), gauge, 80, 96 - 4 * i, 20, 4);  // in the window's corner
        thermoAttachFloat(&value, gauge);
        EXPECT_EQ(attachBufferToThermometer("bar.pcx", gauge, 0), i < 15);
    }
    const auto after = [&](int frames) {
        while (frames-- > 0) widgetRegisterUpdateAll();
        return count(99, white);
    };
    EXPECT_EQ(after(3), 6);
    EXPECT_EQ(after(20), 19);
    value = 0;
    EXPECT_EQ(after(2), 15);
}

TEST_F(Widgets, GaugeOfADeletedWindowLeavesItsSlotToTheNext) {
    ThermometerPtr old = thermoNewRegistered(nwinGetWbxId(), "", 0, 0, 10, 10);
    open("widgets");
    const ThermometerPtr next = thermoNewRegistered(nwinGetWbxId(), "", 0, 0, 10, 10);
    old.reset();
    EXPECT_NE(widgetRegisterGet(0), nullptr);
}

int pointerWidth() {
    const uint8_t* image;
    int width, height, stride, hotX, hotY;
    uint8_t transparent;
    mouseGetShape(image, width, height, stride, hotX, hotY, transparent);
    return width;
}

TEST_F(Widgets, AnimatedPointerTakesTheShorterWayRound) {
    std::string file = "ANIM\n8 4.0\n";
    for (int frame = 0; frame < 8; ++frame) {
        putPicture(std::to_string(frame) + ".pcx", 10 + frame, 7);
        file += std::to_string(frame) + ".pcx 1 1\n";
    }
    system.folder.put("ring.mdf", file);
    const auto runTo = [](int target) {
        std::string frames;
        EXPECT_TRUE(mouseSetFrame("ring.mdf", target));
        for (int i = 0; i < 8; ++i, sleepMilliseconds(250)) {
            mouseAnimate();
            frames += std::to_string(pointerWidth() - 10);
        }
        return frames;
    };
    EXPECT_EQ(runTo(6), "77666666");
    EXPECT_EQ(runTo(1), "77001111");
    EXPECT_EQ(runTo(99), "00777777");

    for (const char* broken :
         {"anim\n0 1\n", "anim\n256 1\n0.pcx 0 0\n", "anim\n", "0.pcx\n", ""}) {
        system.folder.put("broken.mdf", broken);
        EXPECT_FALSE(mouseSetPointer("broken.mdf")) << broken;
    }
    EXPECT_EQ(pointerWidth(), 17);
}

TEST_F(Widgets, PointerCacheForgetsTheFirstLoaded) {
    const auto load = [](int number) {
        return mouseLoadShape(std::to_string(number) + ".pcx", 0, 0);
    };
    for (int i = 0; i <= 32; ++i) {
        putPicture(std::to_string(i) + ".pcx", 4, 7);
        EXPECT_TRUE(load(0) && load(i));
        system.folder.remove(std::to_string(i) + ".pcx");
    }
    EXPECT_FALSE(load(0));
    EXPECT_TRUE(load(1));
}

}  // namespace
