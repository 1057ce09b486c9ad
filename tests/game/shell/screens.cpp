// What the game's screens tell the player while scenes go by.
#include "tests/support/reading.h"
#include "tools/stage/stage.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace {

constexpr int planetFont = 8, listFont = 101, buttonFont = 105, titleFont = 106, smallFont = 110;

bool inAnyColor(SeenText) { return true; }
bool inGreen(SeenText seen) { return seen.letters.green > seen.letters.red + 80; }
bool inRed(SeenText seen) { return seen.letters.red > seen.letters.green + 80; }
bool inWhite(SeenText seen) { return seen.letters.blue > 200; }
bool inGrey(SeenText seen) { return std::abs(seen.letters.red - seen.letters.blue) < 40; }
bool onAmber(SeenText seen) { return seen.ground.red > seen.ground.blue + 80; }

struct Shown {
    double second;
    int font;
    const char* text;
    bool (*look)(SeenText) = inAnyColor;
};
struct Walk {
    const char* scene;
    std::vector<Shown> texts;
};
class Screens : public testing::TestWithParam<Walk> {};

TEST_P(Screens, TellWhatThePlayerAsks) {
    const auto& [scene, texts] = GetParam();
    Stage stage(scene);
    for (const Shown& shown : texts)
        stage.shoot(shown.second, [&shown](const Picture32& picture) {
            const auto seen = readText(picture, shown.text, shown.font);
            EXPECT_TRUE(seen && shown.look(*seen)) << shown.text << ", at " << shown.second;
        });
    stage.endAt(texts.back().second + 0.1);
    EXPECT_EQ(stage.run().failure, "");
}

const Walk walks[] = {
    {"lobby",
     {{4.2, smallFont, "Could not connect to host 10 (Remote Error)"},
      {9.5, smallFont, "15 Minutes"},
      {9.9, smallFont, "aDefault"},
      {9.9, smallFont, "Victory Conditions: 15 Minutes"},
      {12.2, smallFont, "Allumbrine  "},
      {12.2, smallFont, "  B  "},  // his team, and whom the computer's ship escorts
      {12.2, smallFont, "  1  "},
      {14.7, smallFont, "600"},  // the room for his crew, and the price of his ship
      {14.7, smallFont, "100"}}},
    {"menus", {{7.2, listFont, "Gunnery Practice"}, {20.3, listFont, "Allies lost: 0 of 1."}}},
    {"saving", {{21.6, buttonFont, "  LOAD  ", onAmber}}},
    {"hud",
     {{0.8, smallFont, "Keep the watch at Orrowen", inGreen},
      {0.8, smallFont, "Bad Debt", inRed},
      {0.8, smallFont, "92"},              // of the shield ahead
      {0.8, smallFont, "  40"},            // of the target's warp drive
      {0.8, smallFont, "  59        "}}},  // the clock's last number
    {"orders",
     {{4.5, smallFont, "4. Hail Long Patience"},
      {6.8, smallFont, "300k/s"},
      {21.3, smallFont, "4. Impulse Speed", inGrey},
      {21.5, smallFont, "  5 "},  // defenders
      {21.5, smallFont, "We have no impulse drive."}}},
    {"letterbox", {{1.5, titleFont, "What Is Owed"}}},
    {"talk",
     {{2.3, listFont, "throw anything away."}, {4.02, listFont, "We could share it.", inWhite}}},
    {"station-helm", {{5.45, planetFont, "Varkesh Prime"}}},
};
INSTANTIATE_TEST_SUITE_P(, Screens, testing::ValuesIn(walks));

}  // namespace
