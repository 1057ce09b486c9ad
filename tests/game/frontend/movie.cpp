#include "game/frontend/movie.h"

#include "base/text.h"
#include "game/frontend/movie/player.h"
#include "game/frontend/movie/sprites.h"
#include "game/ship/ship.h"
#include "platform/fakes.h"
#include "tests/support/pixels.h"
#include "tools/formats/movie.h"
#include "tools/stage/recorder.h"
#include "tools/stage/stage.h"
#include "Wbx/windows.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

// --- Blocks, worked out by hand -----------------------------------------------------------------

// The block at (16, 16) as eight words of eight hexadecimal digits.
template <class Pixel>
std::string textOfBlock(const RlvBuffers<Pixel>& buffers) {
    std::string text;
    for (size_t y = 16; y < 24; ++y) {
        for (size_t x = 16; x < 24; ++x)
            text += "0123456789abcdef"[buffers.current[y * 48 + x] & 15];
        text += y < 23 ? " " : "";
    }
    return text;
}

// The current picture holds each pixel's column, the previous one its row.
template <class Pixel>
RlvBuffers<Pixel> numbered() {
    RlvBuffers<Pixel> buffers{48, 48, {}, {}};
    for (int i = 0; i < 48 * 48; ++i) {
        buffers.current.push_back(static_cast<Pixel>(i % 48));
        buffers.previous.push_back(static_cast<Pixel>(i / 48));
    }
    return buffers;
}

constexpr RlvArea pairAt16{2, 2, 2, 1};

TEST(MovieBlocks, EachMethodGivesItsPixelsAndTakesItsBytes) {
    const struct {
        uint8_t method;
        Bytes data;
        const char* expected;
    } cases[] = {
        {0, {}, "00000000 11111111 22222222 33333333 44444444 55555555 66666666 77777777"},
        {1, {}, "01234567 01234567 01234567 01234567 01234567 01234567 01234567 01234567"},
        {2, {2}, "abcdef01 abcdef01 abcdef01 abcdef01 abcdef01 abcdef01 abcdef01 abcdef01"},
        {3, {57}, "def01234 def01234 def01234 def01234 def01234 def01234 def01234 def01234"},
        {4, {0x68}, "eeeeeeee ffffffff 00000000 11111111 22222222 33333333 44444444 55555555"},
        {5, {0xFF, 3}, "33333333 44444444 55555555 66666666 77777777 88888888 99999999 aaaaaaaa"},
        {5, {0, 100}, "01234567 01234567 01234567 01234567 01234567 01234567 01234567 01234567"},
        {7,
         {1, 2, 1, 0x80, 0, 0, 0, 0, 0, 0x0F},
         "21111111 11111112 11111111 11111111 11111111 11111111 11111111 22221111"},
        {7,
         {2, 1, 0x21, 0x80},
         "11222222 11222222 22112222 22112222 22222222 22222222 22222211 22222211"},
        {8,
         {1, 2, 1, 0, 3, 4, 0, 0x80, 5, 6, 0x10, 0, 7, 8, 0, 0},
         "21115555 11116555 11115555 11115555 33337777 33337777 33337777 33347777"},
        {8,
         {2, 1, 0x10, 0, 0, 0, 3, 4, 0, 0, 0, 0x80},
         "22223333 12223333 22223333 22223333 22223333 22223333 22223333 22223334"},
        {8,
         {2, 1, 0x10, 0, 0, 0, 4, 3, 0, 0, 0, 0x80},
         "22221222 22222222 22222222 22222222 44444444 44444444 44444444 44444443"},
        {9,
         {1, 2, 3, 4, 0xE4, 0x1B, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xC0},
         "12344321 11111111 11111111 11111111 11111111 11111111 11111111 11111114"},
        {9,
         {1, 2, 4, 3, 0xE4, 0, 0, 1},
         "11224433 11224433 11111111 11111111 11111111 11111111 22111111 22111111"},
        {9,
         {2, 1, 3, 4, 0xE4, 1, 0, 0, 0, 0, 0, 0},
         "22113344 11222222 22222222 22222222 22222222 22222222 22222222 22222222"},
        {9,
         {2, 1, 4, 3, 0xE4, 1, 0, 0, 0, 0, 0, 0},
         "21431222 21431222 22222222 22222222 22222222 22222222 22222222 22222222"},
        {10,
         {1, 2, 3, 4, 0xE4, 0, 0, 0, 5, 6, 0, 0, 1, 0, 0, 0,
          7, 8, 0, 0, 0,    1, 0, 0, 9, 0, 0, 0, 0, 0, 0, 0},
         "12347777 11118777 11117777 11117777 65559999 55559999 55559999 55559999"},
        {10,
         {2, 1, 3, 4, 0, 0xE4, 0, 0, 0, 0, 0, 0, 5, 6, 7, 8, 0, 0, 0, 0, 0, 0, 0, 0xC0},
         "22225555 21345555 22225555 22225555 22225555 22225555 22225555 22225558"},
        {10,
         {2, 1, 3, 4, 0, 0xE4, 0, 0, 0, 0, 0, 0, 6, 5, 7, 8, 0, 0, 0, 0, 0, 0, 0, 0xC0},
         "22222134 22222222 22222222 22222222 66666666 66666666 66666666 66666668"},
        {12,
         {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15},
         "00112233 00112233 44556677 44556677 8899aabb 8899aabb ccddeeff ccddeeff"},
        {13,
         {1, 2, 3, 4},
         "11112222 11112222 11112222 11112222 33334444 33334444 33334444 33334444"},
        {15, {1, 2}, "12121212 21212121 12121212 21212121 12121212 21212121 12121212 21212121"},
    };
    for (const auto& [method, data, expected] : cases) {
        SCOPED_TRACE(int{method});
        auto buffers = numbered<uint8_t>();
        const Bytes thenOneColor{static_cast<uint8_t>(0xE0 | method)};
        EXPECT_FALSE(rlvDecodeBlocks(buffers, pairAt16, thenOneColor, data));
        Bytes whole = data;
        whole.push_back(99);
        buffers = numbered<uint8_t>();
        EXPECT_TRUE(rlvDecodeBlocks(buffers, pairAt16, thenOneColor, whole));
        EXPECT_EQ(textOfBlock(buffers), expected);
        EXPECT_EQ(buffers.current[16 * 48 + 24], 99);
    }
}

TEST(MovieBlocks, ASkipRunsIntoTheNextRowWithOrWithoutEntriesInTheMap) {
    for (const Bytes& map : {Bytes{0x11, 0x06, 0x11, 0x1E}, Bytes{0x11, 0x06, 0x1E}}) {
        auto buffers = numbered<uint8_t>();
        EXPECT_TRUE(rlvDecodeBlocks(buffers, {0, 1, 4, 2}, map, Bytes{9}));
        EXPECT_THAT(textOfBlock(buffers), testing::StartsWith("99999999"));
    }
    auto buffers = numbered<uint8_t>();
    EXPECT_FALSE(rlvDecodeBlocks(buffers, {5, 0, 2, 1}, Bytes{0x11}, {}));
}

TEST(MovieBlocks, TrueColorChoosesByTheTopBitAndHasASecondStream) {
    auto buffers = numbered<uint16_t>();
    EXPECT_TRUE(rlvDecodeBlocks(buffers, pairAt16, Bytes{0x47},
                                Bytes{8, 0, 1, 0x80, 2, 0, 0x21, 0x80, 0x98}));
    EXPECT_EQ(textOfBlock(buffers),
              "22111111 22111111 11221111 11221111 11111111 11111111 11111122 11111122");
    EXPECT_EQ(buffers.current[16 * 48 + 18], 1);
    EXPECT_EQ(buffers.current[16 * 48 + 24], 17);
}

TEST(MovieBlocks, TheOlderRecordsCopyAfterAllRawBlocks) {
    ByteWriter words;
    words.u16le(16384 + 8);  // from its raw neighbour
    words.u16le(0);
    const Bytes raw(64, 5);
    ByteWriter both = words;
    both.bytes(raw);
    auto buffers = numbered<uint8_t>();
    EXPECT_TRUE(rlvDecodeWords(buffers, pairAt16, both.data));
    EXPECT_THAT(textOfBlock(buffers), testing::EndsWith("55555555"));

    buffers = numbered<uint8_t>();
    const Bytes flags{0x00, 0x40, 0x00, 0xC0}, fromLineAbove{0xD0, 0xBF};  // 0, then 1
    EXPECT_TRUE(rlvDecodeFlagged(buffers, {1, 2, 2, 1}, flags, fromLineAbove, {}));
    EXPECT_THAT(textOfBlock(buffers), testing::StartsWith("ffffffff 00000000"));
    EXPECT_EQ(buffers.current[16 * 48 + 8], 8);
}

// --- Whole movies -------------------------------------------------------------------------------

// Noise, stripes that move, and flat parts; each frame's sound is one level.
make::Film testFilm(int count, int width = 640, int height = 104) {
    make::Film film;
    for (int number = 0; number < count; ++number) {
        make::Picture& frame = film.frames.emplace_back(width, height);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                frame.at(x, y) = static_cast<uint8_t>(x < 8    ? number
                                                      : x < 64 ? (x * y * 37 + number) * x >> 3
                                                      : x < 96 ? (x + number) * 5 + y
                                                               : (x + y) % (2 + y / 32) + number);
        film.stereo.insert(film.stereo.end(), 2 * 1470, static_cast<int16_t>(100 * (number + 1)));
    }
    return film;
}

class MoviePlayer : public testing::Test {
protected:
    RlvResult prepare(Bytes bytes, int x = 0, int track = 0) {
        file = std::move(bytes);
        const RlvRead read = rlvReadFrom(file);
        return player.PrepMovie({.read = read,
                                 .showFrame = [this](const RlvPicture& picture, int,
                                                     int) { shown.push_back(picture.indices()); },
                                 .setPalette = [](auto, int) {}},
                                x, 0, track);
    }
    RlvResult playOut() {
        RlvResult result;
        while ((result = player.StepMovie()) == 0) {
        }
        return result;
    }

    FakeClock clock;
    Installed<Clock> installedClock{clock};
    SoundMixer mixer;
    Installed<DirectSound> installedMixer{mixer};
    Bytes file;
    std::vector<Bytes> shown;
    RlvPlayer player;
};

TEST_F(MoviePlayer, PictureAndSoundStayTogetherThoughTheCardIsSlowAndTheGameStalls) {
    const make::Film film = testFilm(90, 128, 16);
    ASSERT_EQ(prepare(packMovie(film)), 0);
    std::vector<int16_t> heard(2 * 21);  // a millisecond, less 5 %
    const auto card = clock.every(1, [&] { mixer.mix(heard); });
    for (const uint32_t start = tickCount(); tickCount() - start < 9000; clock.advance(1)) {
        const uint32_t now = tickCount() - start;
        if ((now > 2000 && now < 2400) || !player.frameIsDue()) continue;
        if (player.StepMovie() != 0) break;
        if (player.framesShown() < 3 || (now >= 2400 && now < 2600)) continue;
        EXPECT_NEAR(heard.back() / 100.0, player.framesShown(), 2) << now;
    }
    EXPECT_EQ(player.framesShown(), 90);
    EXPECT_EQ(shown.back(), film.frames.back().pixels);
}

TEST_F(MoviePlayer, EveryPixelComesBackAndAStuckCardHoldsNobodyUp) {
    const make::Film film = testFilm(4);
    ASSERT_EQ(prepare(packMovie(film)), 0);
    const uint32_t start = tickCount();
    EXPECT_EQ(playOut(), rlvEnd);
    EXPECT_LT(tickCount() - start, 4u * 2 * 67);
    ASSERT_EQ(shown.size(), 4u);
    for (size_t i = 0; i < 4; ++i) EXPECT_EQ(shown[i], film.frames[i].pixels);
}

TEST_F(MoviePlayer, TellsWhatIsWrong) {
    EXPECT_EQ(player.StepMovie(), rlvNotPrepared);
    const Bytes good = packMovie(testFilm(2));
    ASSERT_EQ(prepare(good, 16), 0);
    EXPECT_EQ(playOut(), rlvTooLarge);
    ASSERT_EQ(prepare({good.begin(), good.end() - 3000}), 0);
    EXPECT_EQ(playOut(), rlvReadFailed);
    Bytes bad = good;
    bad[24] ^= 1;
    EXPECT_EQ(prepare(bad), rlvInvalid);
    bad = good;
    bad[31] = 0xFF;  // the first record is longer than its chunk
    ASSERT_EQ(prepare(bad), 0);
    EXPECT_EQ(playOut(), rlvInvalid);
    EXPECT_STREQ(rlvErrorText(5), "Movie aborted with special code");
    EXPECT_STREQ(rlvErrorText(-20), "Unknown movie error code");
}

// --- In the game --------------------------------------------------------------------------------

Stage stageWith(const std::string& script, const std::string& cues = "") {
    return Stage({"include \"shared/home.script\"\nopenSpace()\n" + script + "\nfinish()\n",
                  "limit 30\n" + cues});
}

TEST(Movie, ADamagedOneEndsAndTheScriptGoesOn) {
    Stage stage = stageWith(R"(playmovie("cut"); note("on"))");
    const Bytes whole = packMovie(testFilm(30, 128, 16));
    stage.put("movies/cut.rlv", textOf(whole).substr(0, whole.size() / 2));
    const auto verdict = stage.run();
    EXPECT_THAT(verdict.failure, HasSubstr("File I/O error"));
    EXPECT_THAT(verdict.notes, testing::ElementsAre("on"));
}

TEST(Movie, IsHeardAndHasItsWordsBelow) {
    Stage stage("movie");
    const auto recorder = std::make_shared<Recorder>();
    stage.record(recorder);
    stage.shoot(5, [](const Picture32& shown) {
        const auto isWhite = [](Tint seen) { return seen.red > 200 && seen.blue > 200; };
        EXPECT_GT(countPixels(shown, {0, 400, 640, 80}, isWhite), 50);
    });
    stage.endAt(5.1);
    EXPECT_EQ(stage.run().failure, "");
    const auto heard = recorder->mixed();
    EXPECT_TRUE(std::ranges::any_of(heard, [](auto sample) { return std::abs(sample) > 1000; }));
}

TEST(Movie, InAConversationItLeavesItsLastFrameBehindTheOptions) {
    Stage stage = stageWith(R"(
board(place("Varkesh Cruiser", "Fair Interest", friends, 0, 0, 0))
critical proc yes { incrementScore(1) }
sayStart(); mmsayReply(0, "Seen", "VID00300"); sayOption("no", "x"); sayOption("yes", yes); sayEnd()
expect(getscore() == 1, "a choice"))",
                            "2 key Space\n3 click 320 355");
    stage.at(1.5, [] { EXPECT_TRUE(movieIsPlaying()); });
    stage.shoot(2.5, [](const Picture32& picture) {
        EXPECT_FALSE(movieIsPlaying());
        EXPECT_NE(picture.pixels[110 * 640 + 20] & 0xFFFFFF, 0u);  // the ice world
    });
    EXPECT_EQ(stage.run().failure, "");
}

class EndingKey : public testing::TestWithParam<const char*> {};

TEST_P(EndingKey, DoesNothingElse) {
    const auto held = [](const char* from) {
        return textFormat("%s key %s 1\n", from, GetParam());
    };
    Stage stage(Stage::Source{R"(
        include "shared/gunnery.script"
        var pauses = 0
        critical proc pause { pauses += 1 }
        critical proc endMovie { stopmovie() }
        critical proc endScene(how) { hudcleartimedmessages() }
        openRange()
        SetExitMissionCallback(pause)
        takeOver("Varkesh Cruiser")
        ahead = target("Dask Cruiser", 0, 0, 2000)
        addkey(-1, endMovie)
        playmovie("VID00300")
        deletekey(-1)
        wait 1500
        hudmessagesstart()
        op_addLBXTitle("Until a key ends it", 60, endScene)
        wait 3000
        sayMsg("Captain", "The same.")
        wait 1500
        expect(hitsOn(ahead) == 0, "no shot")
        expect(pauses == 0, "no pause")
        finish())",
                              held("1") + held("3.5") + held("6.5")});
    EXPECT_EQ(stage.run().failure, "");
}
INSTANTIATE_TEST_SUITE_P(, EndingKey, testing::Values("Space", "Esc"));

// He fires when it begins.
TEST(Movie, NoKeyThatIsHeldAlreadyEndsASceneOrATalk) {
    Stage stage = stageWith(R"(
        var skipped = 0
        critical proc ended(how) { skipped = how }
        board(place("Varkesh Cruiser", "Fair Interest", friends, 0, 0, 0))
        timerstart()
        wait 2000
        hudmessagesstart()
        op_addLBXTitle("A scene", 2, ended)
        wait 2500
        expect(not skipped, "the whole scene")
        hudcleartimedmessages()
        wait 1500
        sayMsg("Captain", "Until a key ends it.")
        expect(timerelapsed() > 8, "the talk to wait for the next key"))",
                            "1 key Space 3\n5 key Space 3\n9 key Space");
    EXPECT_EQ(stage.run().failure, "");
}

TEST(Movie, AShipThatIsSteeredWhenItEndsGoesOnTurning) {
    Stage stage = stageWith(R"(
        board(place("Varkesh Cruiser", "Fair Interest", friends, 0, 0, 0))
        sayMsg("Captain", "Until a key ends it.")
        wait 4000)",
                            "1 key Right 2\n1.5 key Space 1");
    const auto rate = [] { return shipGetPlayer()->angularVelocity[1]; };
    stage.at(1.4, [&] { EXPECT_EQ(rate(), 0); });
    stage.at(2.8, [&] { EXPECT_GT(rate(), 0); });
    stage.at(4, [&] { EXPECT_EQ(rate(), 0); });
    EXPECT_EQ(stage.run().failure, "");
}

TEST(MovieSprites, PlayThroughTheirMaskAndAreAskedOnceWhetherTheyStay) {
    Stage stage =
        stageWith("board(place(\"Varkesh Cruiser\", \"A\", friends, 0, 0, 0)); wait 2500");
    const auto put = [&](const std::string& name, int width) {
        make::Film film{{{width, 8, 70}, {width, 8, 80}}, 10, {}, true};
        make::Picture mask(width, 8);
        mask.at(1, 0) = 255;
        stage.put(name + ".rlv", textOf(packMovie(film)));
        stage.put(name + ".mra", textOf(make::packMovieMasks({mask, mask})));
    };
    put("one", 16);
    put("wider", 32);
    MovieSpritePtr sprite;
    int window = 0, asked = 0;
    const auto pixel = [&](int x) { return winsysWindowGetBuffer(window)[x]; };
    stage.at(0.5, [&] {
        window = winsysWindowCreate(0, 0, 32, 8, 9, WindowFlag::hidden);
        sprite = movieSpriteCreate(GamePath("one.rlv"), GamePath("one.mra"), 4, 0, 0, -1, window);
        movieSpriteSetTest(sprite.get(), [&] { return ++asked == 1; });
    });
    stage.at(1.5, [&] {
        EXPECT_EQ(pixel(4), 9);
        EXPECT_EQ(pixel(5), 80);
        EXPECT_EQ(asked, 1);
        movieSpriteOpen(sprite.get(), GamePath("wider.rlv"), GamePath("wider.mra"));
    });
    stage.at(2, [&] {
        EXPECT_EQ(asked, 2);
        EXPECT_EQ(pixel(5), 9);
        sprite = {};
    });
    EXPECT_THAT(stage.run().failure, HasSubstr("Chained movie not same size"));
}

TEST(Tokenize, FindsTheFieldAfterAWholeKey) {
    Stage stage = stageWith(R"(
expect(tokenize("a;b;c", 0, 59) == "a", "the first")
expect(tokenize("name;x;age;5", "age", 59) == "5", "the one after its key")
expect(tokenize("x;ab;y", "b", 59) == 0 and tokenize("k", "k", 59) == 0, "none")
expect(selectfilelist("Which", "*.xyz") == 0, "no list without files"))");
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
