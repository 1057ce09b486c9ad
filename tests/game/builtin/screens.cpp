// Scripts that open windows and react to the mouse and the keys, on a screen without a display.
#include "base/log.h"
#include "game/builtin/registrar.h"
#include "game/builtin/table.h"
#include "game/core/gamestate.h"
#include "game/script/opcodes.h"
#include "tests/game/screen/layer.h"
#include "tests/support/script.h"
#include "tools/formats/palette.h"
#include "tools/formats/picture.h"

#include <limits>

using testing::HasSubstr;

namespace {

class ScriptScreens : public ScreenLayer {
protected:
    ScriptScreens() {
        EXPECT_TRUE(dbOpen(std::nullopt, "", ""));
        builtinsInstall();
        scriptTestStart();
    }
    ~ScriptScreens() override {
        interpretFreeAll();
        interpretCleanup();
    }

    void frames(int count = 5) {
        for (int i = 0; i < count; ++i) {
            system.clock.advance(16);
            frame();
            interpretRunAll();
        }
    }
    // What a script reports that consists of this line.
    static std::string complaint(std::string source) {
        scriptOutput().clear();
        const Script script("critical { " + source + " }");
        const std::string output = scriptOutput();
        const size_t start = output.find(": ") + 2, end = output.find("Current script");
        return end == std::string::npos ? output : output.substr(start, end - start - 1);
    }
    // A program of one instruction, with the texts "w", "b" and "p.pcx" at 0, 2 and 4.
    static ScriptProgram* call(uint16_t opcode, std::span<const ScriptValue> arguments) {
        ByteWriter code;
        code.u16be(tagInt);
        code.u32be(64);
        code.u16be(opJump);
        code.data.resize(54);  // no procedures, no names
        code.text(std::string_view("w\0b\0p.pcx", 9));
        code.data.resize(64);
        for (const ScriptValue& value : arguments) {
            code.u16be(value.tag);
            code.u32be(value.payload);
        }
        code.u16be(opcode);
        code.u16be(opEnd);
        ScriptProgram* program = interpretMakeProgram("x.int", std::move(code.data));
        interpretListProgram(program);
        return program;
    }
};

}  // namespace

TEST_F(ScriptScreens, ButtonsAndRegionsRunProcedures) {
    const Script script(R"(
        var enter  var leave  var press  var release  var corner  var right
        createwindow("menu", 100, 100, 200, 200)
        select("menu")
        fillwin(1, 0, 0)
        addbutton("go", 10, 10, 50, 20)
        addbuttontext("go", "GO")
        addbuttonproc("go", onEnter, onLeave, onPress, onRelease)
        addbuttonrightproc("go", 0, onRight)
        addregion("corner", 100, 100, 150, 100, 150, 150, 100, 150)
        addregionproc("corner", onCorner, 0, 0, 0)
        refresh()
        showmouse()
        end
        proc onEnter { enter = enter + 1 }
        proc onLeave { leave = leave + 1 }
        proc onPress { press = press + 1 }
        proc onRelease { release = release + 1 }
        proc onRight { right = right + 1 }
        proc onCorner { corner = corner + 1 }
    )");
    frames(20);
    ASSERT_EQ(scriptOutput(), "");
    mouse(130, 120);
    frames();
    EXPECT_EQ(script.global(0), 1);
    mouse(130, 120, true);
    frames();
    EXPECT_EQ(script.global(2), 1);
    EXPECT_EQ(script.global(3), 0);
    mouse(130, 120);
    frames();
    EXPECT_EQ(script.global(3), 1);
    mouse(130, 120, false, true);
    frames();
    mouse(130, 120);
    frames();
    EXPECT_EQ(script.global(5), 1);
    mouse(225, 225);
    frames();
    EXPECT_EQ(script.global(1), 1);
    EXPECT_EQ(script.global(4), 1);
    // All of it goes with the script.
    interpretProgramKilled(script);
    frames();
    mouse(130, 120, true);
    frames();
}

TEST_F(ScriptScreens, ACriticalProcedureMayDeleteItsOwnButton) {
    const Script script(R"(
        var presses
        createwindow("menu", 100, 100, 200, 200)
        select("menu")
        addbutton("go", 10, 10, 50, 20)
        addbuttonproc("go", 0, 0, onPress, 0)
        showmouse()
        end
        critical proc onPress {
            deletebutton("go")
            addbutton("next", 10, 10, 50, 20)
            presses = presses + 1
        }
    )");
    frames();
    ASSERT_EQ(scriptOutput(), "");
    std::vector<int> heard;
    nwinSetButtonCallback(
        "go", [&](int, int event) { heard.push_back(event); }, 0);
    mouse(130, 120);
    mouse(130, 120, true);
    mouse(130, 120);
    EXPECT_EQ(script.global(0), 1);
    EXPECT_THAT(heard, testing::ElementsAre(eventEnter)) << "the press was the script's to take";
    EXPECT_NE(nwinFindButton("next"), -1);
}

TEST_F(ScriptScreens, PlacesAreScaledToTheScreen) {
    nwinSetScreenSize(800, 600);
    const Script script("createwindow(\"w\", 1, -1, 320, 240)  select(\"w\")");
    EXPECT_EQ(scriptOutput(), "");
    EXPECT_EQ(nwinGetWidth(), 400);
    EXPECT_EQ(nwinGetHeight(), 300);
    EXPECT_EQ(nwinGetY(), 0);  // windows stay on the screen
}

TEST_F(ScriptScreens, PrintedTextGoesToTheSelectedWindow) {
    const Script script(R"(
        createwindow("w", 0, 0, 200, 100)
        select("w")
        settextcolor(1.0, 1.0, 1.0)
        setflags(0x8000000)
        gotoxy(10, 10)
        print(3)
        gotoxy(10, 30)
        printrect("%s %n of 100%", 150, 0)
        format("a b c", 10, 50, 100, 40, 0)
    )");
    frames(10);
    EXPECT_EQ(scriptOutput(), "");
    const auto inked = [](int y) {
        int columns = 0;
        for (int x = 0; x < nwinGetWidth(); ++x) columns += at(x, y) != 0;
        return columns / WindowSystem::glyphWidth;
    };
    EXPECT_EQ(inked(12), 1);
    EXPECT_GT(inked(32), 9);
    EXPECT_GT(inked(52), 2);
}

TEST_F(ScriptScreens, PicturesAreCut) {
    make::Picture picture(20, 10, 200);
    system.folder.put("p.pcx", make::packPcx(picture));
    const Script script(R"(
        createwindow("w", 0, 0, 100, 100)
        select("w")
        drawimage("p.pcx", 90, 95, 20, 10)
        drawimage("p.pcx", -5, -5, 20, 10)
        drawimage("p.pcx", 40, 40, 2000, 2000)
        drawimage("p.pcx", 0, 0, -1, -1)
        drawimage("nowhere.pcx", 0, 0, 5, 5)
    )");
    frames(10);
    EXPECT_EQ(scriptOutput(), "");
    EXPECT_NE(at(95, 97), 0);
    EXPECT_NE(at(14, 4), 0);
    EXPECT_EQ(at(15, 4), 0);
    EXPECT_NE(at(59, 49), 0);
    EXPECT_EQ(at(60, 49), 0);
}

TEST_F(ScriptScreens, KeysAndNamedEventsStartProcedures) {
    const Script script(R"(
        var key  var any  var event  var once
        addkey(97, onKey)
        addnamedhandler("news", onEvent)
        addnamedevent("first", onOnce)
        signalnamed("News")  signalnamed("news")
        signalnamed("first") signalnamed("first")
        wait 200
        addkey(-1, onAny)
        wait 100000
        proc onKey { key = key + 1 }
        proc onAny { any = any + 1 }
        proc onEvent { event = event + 1 }
        proc onOnce { once = once + 1 }
    )");
    frames(10);
    EXPECT_EQ(script.global(2), 2);
    EXPECT_EQ(script.global(3), 1);
    const auto press = [this](uint8_t code) {
        system.input.type(code);
        std::vector<int> codes;
        for (int i = 0; i < 8; ++i)
            if (const int got = nwinPollInput(); got >= 0) codes.push_back(got);
        frames(2);
        return codes;
    };
    constexpr uint8_t keyA = 30, keyB = 48;
    EXPECT_TRUE(press(keyA).empty());
    EXPECT_EQ(press(keyB), std::vector{int{'b'}});
    EXPECT_EQ(script.global(0), 1);
    frames(20);
    EXPECT_TRUE(press(keyB).empty());
    EXPECT_EQ(script.global(1), 1);
    interpretProgramKilled(script);
    EXPECT_EQ(press(keyA), std::vector{int{'a'}});
}

TEST_F(ScriptScreens, WrongValuesEndTheScriptWithTheirMessage) {
    const char* cases[][2] = {
        {"createwindow(0, 0, 0, 5, 10)", "Couldn't create window."},
        {"createwindow(\"x\", 0, 0, -5, 10)", "Couldn't create window."},
        {"deletewindow(\"x\")", "Error deleting window x\n"},
        {"select(1)", "Invalid type given to select"},
        {"select(\"x\")", "Error selecting window x\n"},
        {"resizewindow(\"x\", 0, 0, 1, 1)", "Couldn't resize window."},
        {"scalewindow(\"x\", 0, 0, 1, 1)", "Couldn't scale window."},
        {"fillwin(2, 0, 0)", "Invalid red value given to fillwin"},
        {"fillrect(0, 0, 5, 1.5, 0, 0, 0)", "Invalid arg 4 given to fillrect"},
        {"fillwin3x3(\"x.pcx\")", "cannot load 3x3 file 'x.pcx'"},
        {"display(0)", "Invalid type given to display"},
        {"displayraw(0)", "Invalid type given to displayraw"},
        {"loadpalettetable(0)", "Invalid type given to loadpalettetable"},
        {"fadein(0.5)", "Invalid type given to fadein\n"},
        {"gotoxy(1.5, 0)", "Invalid operand given to gotoxy"},
        {"format(1, 0, 0, 0, 0, 0)", "Invalid arg 1 given to format\n"},
        {"printrect(1, 200, 3)", "Invalid arg 3 given to printrect, expecting int"},
        {"printrect(1, 200, -1)", "Invalid arg 3 given to printrect, expecting int"},
        {"setfont(\"a\")", "Invalid arg 1 given to setfont"},
        {"settextcolor(1, 0, 0)", "Invalid type given to settextcolor"},
        {"addregion(\"r\", 0, 0, 10, 0, 10.0, 10)", "Invalid x value given to region"},
        {"addregion(\"r\")", "addregion call without enough points!"},
        {"addregion(5, 0, 0, 10, 0, 10, 10)", "Invalid name given to region"},
        {"addregionflag(\"x\", 1)", "Error setting flag on region x"},
        {"addregionproc(\"x\", 1, 1.5, 1, 1)", "Invalid procedure 2 name given to addregionproc"},
        {"deleteregion(3)", "Invalid type given to deleteregion"},
        {"checkregion(3)", "Invalid arg 1 given to checkregion();\n"},
        {"addbutton(\"b\", 0, 0, 0.5, 1)", "Invalid width given to addbutton"},
        {"addbuttontext(\"x\", \"y\")", "Error setting text to button x\n"},
        {"addbuttongfx(\"x\", 0, 1, 0)", "Invalid filename given to addbuttongfx"},
        {"deletebutton(3)", "Invalid type given to delete button"},
        {"refreshmouse(\"x\")", "Invalid arg 1 given to refreshmouse"},
        {"setglobalmousefunc()", "setglobalmousefunc not defined"},
        {"op_shipmainpower()", "op_shipmainpower not defined"},
        {"addnamedevent(1, 1)", "Invalid type given to addnamedevent"},
        {"addkey(256, 1)", "Key out of range"},
        {"addkey(-2, 1)", "Key out of range"},
        {"soundplay(\"x\", \"y\")", "Invalid arg 2 given to soundplay"},
        {"soundrewind(\"x\")", "Invalid arg 1 given to soundrewind"},
        {"mainmenu(1, 1, 1, 1.5, 1, 1)", "Invalid arg 4 given to mainmenu"},
        {"mainmenubutton(1, 1, 1, 1, 1, 1, 0.5)", "Invalid arg 6 given to mainmenubutton"},
        {"scriptkeyadd(1, \"a\", 0.5, 0, 0, 0, 0)", "Invaild arg3 passed to scriptkeyadd"},
        {"setGameSpeed(\"x\")", "Invalid type given to setGameSpeed"},
        {"qbGetShip(1, \"x\")", "Invalid int argument 2 to qbGetShip."},
    };
    for (const auto& [source, message] : cases) EXPECT_EQ(complaint(source), message) << source;
}

TEST_F(ScriptScreens, ThePlayerCanCloseAGameThatHangsInAScript) {
    system.window.requestClose();
    const Script script("critical { while 1 { } }");
    EXPECT_TRUE(inputQuitRequested());
    EXPECT_TRUE(script.program()->flags.has(ProgramFlag::critical));
}

// Compiled scripts count on it, whatever they give and whichever way a builtin goes.
TEST_F(ScriptScreens, EachBuiltinLeavesItsResultOrNothing) {
    logSetSink([](std::string_view) {});
    mainRequestQuit();  // whatever waits for the player ends at once
    const ScriptValue values[] = {
        ScriptValue::of(0), ScriptValue::of(1), ScriptValue::of(0.5f), {0, tagStaticString}};
    for (const BuiltinRow& row : builtinTable()) {
        for (const ScriptValue& value : values) {
            std::vector<ScriptValue> arguments(size_t(std::max(row.arguments, 0)), value);
            if (row.arguments < 0) arguments = {ScriptValue::of(0)};
            const ScriptProgram* program = call(row.opcode, arguments);
            const uint32_t expected = row.gives == Gives::result ? ScriptStack::valueSize : 0;
            if (!program->flags.has(ProgramFlag::failed)) {
                EXPECT_EQ(program->data.top, expected) << row.name << " " << row.opcode;
            }
            interpretFreeAll();
        }
    }
    // The interpreter ignores some bits of an instruction.
    scriptOutput().clear();
    call(0x8491, {});
    EXPECT_THAT(scriptOutput(), HasSubstr("setglobalmousefunc not defined"));
}

TEST_F(ScriptScreens, WildValuesHarmNoWindow) {
    mainRequestQuit();
    system.folder.put("p.pcx", make::packPcx(make::Picture(20, 10, 200)));
    constexpr int whole[] = {0, 1, 2, -1, 7, 100, 300, 640, 1 << 20, INT32_MAX, INT32_MIN};
    constexpr float fractions[] = {0, 0.5f, -1, 1e30f, std::numeric_limits<float>::quiet_NaN()};
    constexpr uint32_t texts[] = {0, 2, 4, 10};  // of call()
    uint32_t random = 1;
    const auto pick = [&random](size_t count) {
        random = random * 1664525 + 1013904223;
        return (random >> 10) % count;
    };
    std::vector<BuiltinRow> rows;
    for (const BuiltinRow& row : builtinTable())
        if (row.opcode >= 0x8062 && row.opcode <= 0x8097) rows.push_back(row);
    for (int i = 0; i < 5000; ++i) {
        const BuiltinRow& row = rows[pick(rows.size())];
        std::vector<ScriptValue> arguments;
        const size_t count = row.arguments < 0 ? 1 + 2 * pick(5) : size_t(row.arguments);
        for (size_t k = 0; k < count; ++k) {
            const size_t kind = k == 0 ? pick(10) : pick(100);
            if (kind < 8)
                arguments.push_back({texts[pick(std::size(texts))], tagStaticString});
            else if (kind < 20)
                arguments.push_back(ScriptValue::of(fractions[pick(std::size(fractions))]));
            else
                arguments.push_back(ScriptValue::of(whole[pick(std::size(whole))]));
        }
        if (row.arguments < 0) arguments.push_back(ScriptValue::of(int(count)));
        call(row.opcode, arguments);
        if (i % 50 == 0) {
            mouse(int(pick(640)), int(pick(480)), pick(2), pick(2));
            interpretFreeAll();
        }
    }
}
