#include "game/core/forcefeedback.h"

#include "game/core/effectsfile.h"
#include "platform/fakes.h"
#include "tests/support/datafolder.h"
#include "tools/formats/forces.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr size_t kindInList = 12 + effectsFileNameSize + 56;

// Each is known by its magnitude, which is its place.
Bytes sevenEffects() {
    std::vector<make::NamedForce> forces;
    for (int place = 0; place < 7; ++place)
        forces.push_back({"an effect", {.duration = 1000, .magnitude = place}});
    return make::packForces(forces);
}

struct Forces : testing::Test {
    Forces() { input.forceLog = &log; }
    ~Forces() override { FFShutdown(); }

    // What the device is told to change.
    template <class Play>
    std::string changeBy(Play play) {
        log.clear();
        EXPECT_EQ(play(), 0);
        return log.empty() ? "" : log.front();
    }

    OpenDataFolder folder;
    std::vector<std::string> log;
    FakeInput input;
    Installed<DirectInput> installed{input};
};

TEST_F(Forces, NothingIsFeltWithoutADeviceOrAFile) {
    EXPECT_LT(FFInit(), 0);
    EXPECT_THAT(log, ElementsAre("close"));
    folder.put("zr.ffe", sevenEffects());
    input.forceLog = nullptr;
    EXPECT_LT(FFInit(), 0);
    FFSetActive(true);
    EXPECT_FALSE(FFIsActive());
    EXPECT_EQ(FFPlayCollisionTimed(5000, 1), 0);
}

TEST_F(Forces, EffectsKeepTheirPlaceWhenOneCannotBeMade) {
    Bytes file = sevenEffects();
    file[12 + kindInList] = 0x2B;  // the first is of a kind that no device plays
    folder.put("zr.ffe", file);
    ASSERT_EQ(FFInit(), 0);
    EXPECT_EQ(log.back(), "start 2 times 1");  // the stick's resistance
    for (const int empty : {0, 7, 9, -1})
        EXPECT_EQ(changeBy([=] { return FFPlayEffectTime(empty, 1); }), "") << empty;
    EXPECT_THAT(changeBy([] { return FFPlayEffectGain(6, 7000); }),
                HasSubstr("gain 7000 duration 1000 direction 0,0 magnitude 6"));
}

TEST_F(Forces, TimesAndPullsAreLimited) {
    folder.put("zr.ffe", sevenEffects());
    ASSERT_EQ(FFInit(), 0);
    EXPECT_THAT(changeBy([] { return FFPlayEffectTime(0, -0.5); }), HasSubstr("duration 500000 "));
    EXPECT_THAT(changeBy([] { return FFPlayEffectTime(0, 20); }), HasSubstr("duration 10000000 "));
    EXPECT_EQ(changeBy([] { return FFPlayCollisionEffect(0); }), "");
    const std::tuple<int, int, const char*> pulls[] = {
        {3, 4, "direction -3,-4 magnitude 20"},
        {0, 0, "direction 0,0 magnitude 0"},
        {30000, 15000, "direction -10000,-5000 magnitude 10000"},
        {INT_MIN, 0, "direction 10000,0 magnitude 10000"},
    };
    for (const auto& pull : pulls)
        EXPECT_THAT(changeBy([&] { return FFUpdateTractor(get<0>(pull), get<1>(pull)); }),
                    testing::EndsWith(get<2>(pull)));
}

TEST(EffectsFile, KeepsEnvelopesAndSeparateAxesAndRefusesWhatIsCutOff) {
    const make::NamedForce forces[] = {
        {"a",
         {.kind = ForceKind::sine, .directionY = -1, .period = 40, .fadeTime = 9, .phase = 90}},
        {"b", {.kind = ForceKind::spring, .axes = {{{.positive = 1}, {.negative = 2}}}}},
    };
    const Bytes file = make::packForces(forces);
    const auto read = effectsFileDecode(file);
    ASSERT_TRUE(read && read->size() == 2 && read->at(0) && read->at(1));
    const make::NamedForce again[] = {{"a", *read->at(0)}, {"b", *read->at(1)}};
    EXPECT_EQ(make::packForces(again), file);
    EXPECT_FALSE(effectsFileDecode(std::span(file).first(file.size() - 1)));
}

}  // namespace
