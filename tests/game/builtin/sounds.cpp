// Sounds that scripts start, pause and delete.
#include "game/builtin/registrar.h"
#include "tests/support/script.h"
#include "tests/support/soundtest.h"
#include "tools/formats/sound.h"

#include <algorithm>

namespace {

class ScriptSounds : public SoundTest {
protected:
    ScriptSounds() {
        folder.put("tone.raw", samples(5000));
        builtinsInstall();
        scriptTestStart();
    }
    ~ScriptSounds() override {
        interpretFreeAll();
        windowBuiltinsStopSounds();
    }

    int16_t loudest() {
        const std::vector<int16_t> heard = frame();
        return *std::max_element(heard.begin(), heard.end());
    }
    static void call(const Script& script, const char* procedure) {
        interpretCallInterrupt(script, script.number(procedure));
    }
};

}  // namespace

TEST_F(ScriptSounds, GoOnWhereTheyWerePausedOrBeginAnew) {
    const struct {
        int flags;
        bool pausable;
    } cases[] = {{0x202, true}, {0x2, false}, {0x203, true}, {0x3, false}};
    for (const auto& row : cases) {
        const Script script(
            "var sound = soundplay(\"tone.raw\", " + std::to_string(row.flags) +
            ")  proc pause { soundpause(sound) }  proc resume { soundresume(sound) }"
            "proc rewind { soundrewind(sound) }  proc remove { sounddelete(sound) }");
        EXPECT_EQ(uint32_t(script.global(0)), 0xA0000000) << row.flags;
        const int first = loudest(), second = loudest();
        EXPECT_GT(second, first);
        call(script, "pause");
        frame();
        EXPECT_EQ(loudest(), 0);
        call(script, "rewind");  // nothing plays
        EXPECT_EQ(loudest(), 0);
        call(script, "resume");
        EXPECT_EQ(loudest() > second, row.pausable) << row.flags;
        call(script, "rewind");
        frame();  // the end of what played is smoothed
        EXPECT_EQ(loudest(), second);
        call(script, "remove");
        frame();
        EXPECT_EQ(loudest(), 0);
        interpretFreeAll();
    }
}

TEST_F(ScriptSounds, HaveTheSamplesOfTheirFileWhateverTheScriptSays) {
    folder.put("sounds/hum.acm", make::packCompressed(make::Samples(5000, 700), 1, 16));
    for (const char* const flags : {"0", "2"}) {
        const Script script("soundplay(\"hum.efx\", " + std::string(flags) + ")");
        EXPECT_EQ(loudest(), 700) << flags;
        interpretFreeAll();
        windowBuiltinsStopSounds();
        frame();  // the end of what played is smoothed
    }
}

TEST_F(ScriptSounds, HaveThirtyTwoPlaces) {
    const Script script(R"(
        var missing  var last  var late  var again
        critical {
            missing = soundplay("nowhere.raw", 0)
            for i = 1 to 32 { last = soundplay("tone.raw", 0x201) }
            late = soundplay("tone.raw", 0x201)
            sounddelete(0xA0000005)
            again = soundplay("tone.raw", 0x201)
            soundstop(-1)  soundstop(5)  soundstop(0xA0000040)  sounddelete(0xA0000020)
        }
    )");
    EXPECT_EQ(scriptOutput(), "");
    EXPECT_EQ(script.global(0), -1);
    EXPECT_EQ(script.global(2), -1);
    EXPECT_EQ(uint32_t(script.global(3)), 0xA0000005);
    windowBuiltinsStopSounds();
    frame();
    EXPECT_EQ(loudest(), 0);
}
