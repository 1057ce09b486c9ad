// Every station survives a player who presses everything while ships die, and the end of the game.
#include "base/text.h"
#include "game/shell/mainview.h"
#include "game/ship/flight/target.h"
#include "game/ship/life/death.h"
#include "game/ship/life/player.h"
#include "game/ship/life/services.h"
#include "game/ship/lifecycle.h"
#include "game/ship/ship.h"
#include "game/station/frame/screen.h"
#include "game/station/layout/selectbar.h"
#include "platform/fakes.h"
#include "tools/stage/stage.h"
#include "Wbx/color.h"
#include "Wbx/input.h"

#include <gtest/gtest.h>
#include <random>

namespace {

struct Visit {
    const char* name;
    Station station;
    int digit;  // of its order
};
constexpr Visit visits[] = {
    {"Engineering", Station::engineering, 1},
    {"Helm", Station::helm, 2},
    {"Comm", Station::comm, 3},
    {"Security", Station::security, 4},
    {"Medical", Station::medical, 5},
    {"Science", Station::science, 6},
    {"Weapons", Station::weapons, 7},
    {"Library", Station::library, 8},
    {"Damage", Station::damage, 9},
};
class EachStation : public testing::TestWithParam<Visit> {};

constexpr const char* battle = R"(
    include "shared/command.script"
    critical proc stay { }
    takeCommand()
    SetExitMissionCallback(stay)
    setTeamRelationship(2, 1, enemies)
    for number = 0 to 2 {
        var enemy = place("Dask Cruiser", "Bailiff", 2, number * 2000 - 2000, 900, 2500)
        addhail(player, enemy)
        op_AICommandWith2Arg("Attack", enemy, player)
    }
    while 1 { wait 60000 })";

// Goes to his station whenever he isn't there, and does something else in every frame.
class Vandal {
public:
    Vandal(const Visit& visit, unsigned seed) : visit_(visit), random_(seed) {}

    bool isSeated() const { return stationIsActive() && stationGetCurrent() == visit_.station; }
    int below(int limit) { return int(random_() % unsigned(limit)); }
    void rest() { input().buttons(false, false); }

    int buttonsHit() const { return hits_; }

    // Leaving one button and entering the next take a poll each; only then a press is heard.
    void act() {
        if (!isSeated()) return findWayBack();
        lost_ = 0;
        if (below(8) == 0) input().type(uint8_t(below(4) ? 2 + below(0x42) : 0xC7 + below(13)));
        const int step = step_++ % 5;
        if (step == 0) below(3) ? pointAtButton() : pointAnywhere();
        if (step == 2) {
            wasDown_ = looksDown();
            input().buttons(true, below(20) == 0);
        }
        if (step == 3) {
            hits_ += !wasDown_ && looksDown();
            below(4) ? rest() : pointAnywhere();
        }
        if (step == 4) rest();
    }

private:
    static FakeInput& input() { return static_cast<FakeInput&>(DirectInput::get()); }

    bool looksDown() const {
        const WinsysButton* const button = winsysFindButton(button_);
        return button && button->shown == ButtonRole::down;
    }
    void pointAnywhere() {
        const int x = below(640);
        pointAt(input(), x, 9 + below(462));  // between the tabs
    }
    void pointAtButton() {
        const NamedWindow* const window = nwinCurrentWindow();
        if (!window || window->buttons.empty()) return pointAnywhere();
        const auto& button = window->buttons[size_t(below(int(window->buttons.size())))];
        if (!button) return pointAnywhere();
        button_ = button->buttonId;
        const int x = button->x + below(button->width);
        pointAt(input(), x, button->y + below(button->height));
    }
    void findWayBack() {
        constexpr int scanCodeOfZero = 1;  // if it stood before 1
        rest();
        const int step = lost_++ % 20;
        if (step == 5) input().type(scanCodeOfZero + 9);
        if (step == 10) input().type(uint8_t(scanCodeOfZero + visit_.digit));
    }

    Visit visit_;
    std::mt19937 random_;
    int step_ = 0, lost_ = 0, button_ = -1, hits_ = 0;
    bool wasDown_ = false;
};

Ship* findAlive(std::string_view name) {
    for (Ship& ship : ships())
        if (ship.name == name && shipIsInPlay(&ship) && !ship.flags2.has(ShipState2::hulk))
            return &ship;
    return nullptr;
}

void expectEmptyScreen() {
    EXPECT_FALSE(stationIsActive());
    EXPECT_TRUE(mainHasView() || !shipGetPlayer());
    EXPECT_FALSE(colorPaletteStackPop());
    EXPECT_TRUE(std::ranges::equal(colorGetPalette(), colorGetTablePalette()));
    for (int i = 0; i < namedWindowCount; ++i)
        for (const auto& button : nwinGetWindow(i)->buttons) EXPECT_FALSE(button) << button->name;
}

// Other runs than this one: --gtest_shuffle --gtest_repeat=N.
TEST_P(EachStation, SurvivesRandomInputWhileShipsDie) {
    const int seed = GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0;
    Vandal vandal(GetParam(), unsigned(seed));
    Stage stage(Stage::Source{battle, "limit 30"});

    Ref<Ship> victim;
    const auto aim = [&] {
        victim = findAlive("Bailiff");
        shipSetTargetObject(shipGetPlayer(), victim.get());
    };
    const auto die = [&] {
        vandal.below(2) ? shipDie(shipGetPlayer(), 1) : shipDelete(shipGetPlayer());
    };
    const struct {
        int after;  // frames
        std::function<void()> happen;
        bool atStation = true;  // only such frames count; otherwise he keeps his hands still
    } events[] = {
        {300, aim},
        {2, [&] { shipStartExplosion(victim.get()); }},
        {120, aim},
        {2, [&] { shipDelete(victim.get()); }},
        {120, aim},
        {30, die},
        {30, expectEmptyScreen, false},
        {1, [] { shipMakePlayerShip(findAlive("Long Patience")); }, false},
        {60, [] { stationRequestExit(); }},
        {30, expectEmptyScreen, false},
        {1, [&] { stage.endAt(0); }, false},
    };
    const auto* next = events;
    int waited = 0;
    stage.everyFrame([&] {
        if (next == std::end(events)) return;
        next->atStation ? vandal.act() : vandal.rest();
        if ((next->atStation && !vandal.isSeated()) || ++waited < next->after) return;
        waited = 0;
        next++->happen();
    });
    EXPECT_EQ(stage.run().failure, "");
    EXPECT_EQ(next - events, std::ssize(events));
    EXPECT_GE(vandal.buttonsHit(), 3);
}

TEST_P(EachStation, EndsWithTheGame) {
    Stage stage(Stage::Source{battle, textFormat("0.1 key 9\n0.2 key %d", GetParam().digit)});
    stage.at(0.6, [] {
        EXPECT_TRUE(stationIsActive());
        EXPECT_EQ(stationGetCurrent(), GetParam().station);
        for (const auto& button : nwinCurrentWindow()->buttons)
            for (const stationLayout::Box tab :
                 {stationLayout::newStationTab, stationLayout::leaveStationTab})
                EXPECT_TRUE(!button || button->x >= tab.right() ||
                            button->x + button->width <= tab.x || button->y >= tab.bottom() ||
                            button->y + button->height <= tab.y)
                    << button->name << " lies under a tab";
    });
    stage.endAt(0.6);
    const SceneVerdict verdict = stage.run();
    EXPECT_EQ(verdict.failure, "");
    EXPECT_LT(verdict.gameSeconds, 2);
}

INSTANTIATE_TEST_SUITE_P(At, EachStation, testing::ValuesIn(visits),
                         [](const auto& row) { return row.param.name; });

}  // namespace
