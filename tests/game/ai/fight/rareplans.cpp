// Plans that duels seldom come to, each in flight.
#include "game/ai/fight/search.h"
#include "game/ai/fight/turningwar.h"
#include "game/ai/gunnery/guns.h"
#include "game/ai/order/contract.h"
#include "game/ai/plan/tractorplans.h"
#include "tests/game/ai/fight/arena.h"

namespace {

class TurningWar : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(, TurningWar, testing::Range(0, 4));

// The captain sets out along a circle about his foe, with that to starboard.
TEST_P(TurningWar, EachWayOutChangesTheCircle) {
    constexpr double radius = 5000;
    Story story(duellists("Varkesh Cruiser", {radius, 0, 0}));
    story.then([] {
        foe()->flags.set(ShipState::invulnerable);
        setOff(own(), {}, {0, 0, 1}, 500);
        captain().SetTarget(foe());
        const Plan way = TurningWarManeuverPlan(foe())->children()[size_t(GetParam())];
        giveOrder(&captain(), way);
    });
    const std::function<bool()> results[] = {
        [] { return shipDistance(own(), foe()) > radius + 3500 && facing() > -0.65; },
        [] { return facing() > 0.95; },
        [] { return facing() < -0.7 && shipPosition(own()).x < -1000; },
        [] { return vec3Cross(shipVectorTo(own(), foe()), shipAxisZ(own())).y > 0.3; },
    };
    story.then([&] { EXPECT_FALSE(results[GetParam()]()); });
    story.until("the change", 10, results[GetParam()]);
    story.run();
}

TEST(RarePlans, ASearchClosesInOnWhatItSeesAndShoots) {
    Story story(duellists("Varkesh Cruiser", {3000, 0, 15000}));
    story.then([] { giveOrder(&captain(), SearchForCloakedShipPlan(foe(), shootUsualWeapons)); });
    story.until("the approach", 30, [] { return gap() < 4000 && foe()->lastAttacker == own(); });
    story.run();
}

TEST(RarePlans, ATractorFightTurnsItsGunsOnTheOther) {
    Story story(duellists("Varkesh Cruiser", {0, 0, -4000}));
    story.then([] { giveOrder(&captain(), TractorFightPlan(foe())); });
    story.until("a hit", 90, [] { return foe()->lastAttacker == own(); });
    story.run();
}

}  // namespace
