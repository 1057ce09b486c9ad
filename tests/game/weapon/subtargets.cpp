// A gunner who is told to aim at a system makes it fail, whatever side he fires from.
#include "base/text.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/ai/order/combatorders.h"
#include "game/ship/flight/target.h"
#include "game/ship/systems/damagecontrol.h"
#include "math/rotation.h"
#include "tests/support/named.h"
#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

constexpr const char* peoples[] = {"Varkesh", "Allumbrine", "Nolvari",
                                   "Dask",    "Crysand",    "Morivanth"};
// From the target to the gunner: ahead of it, abeam and astern.
constexpr DVector sides[] = {{0, 0, 1}, {1, 0, 0}, {0, 0, -1}};
constexpr int pairCount = std::size(peoples) * std::size(sides);

struct Pair {
    Ship *gun = nullptr, *target = nullptr;
    float hullLeft = 0;  // when the system had fallen below a third
};

struct Aim {
    const char *name, *gunner;
    Resource* (*system)(const Ship&);
    float (*state)(const Resource*);  // as the bridge shows it
    bool isOrdered = false;           // as "attackimpulse" does it, not chosen by the player
};

Resource* sensors(const Ship& ship) { return ship.sensors; }
Resource* impulse(const Ship& ship) { return ship.impulse; }
Resource* guns(const Ship& ship) { return ship.weaponSystems[0]; }

class AimedFire : public testing::TestWithParam<Aim> {};

INSTANTIATE_TEST_SUITE_P(
    , AimedFire,
    testing::Values(Aim{"sensors", "Varkesh", sensors, resourceGetEfficiency},
                    Aim{"guns", "Varkesh", guns, damageAverageChildren},
                    Aim{"gunsByGuidedTorpedoes", "Allumbrine", guns, damageAverageChildren},
                    Aim{"impulseByOrder", "Varkesh", impulse, resourceGetEfficiency, true}),
    [](const auto& info) { return info.param.name; });

TEST_P(AimedFire, WearsDownTheSystemBeforeTheShip) {
    constexpr double begin = 0.5, seconds = 115, gap = 4000;  // from abeam few guns bear on a Dask
    std::string script = R"(include "shared/home.script"
        openSpace()
        setTeamRelationship(1, 2, enemies)
        critical proc enter {
            shipsetplayer(place("Varkesh Fighter", "Watcher", 3, 0, -900000, 0)))";
    for (int i = 0; i < pairCount; ++i)
        script += textFormat(R"(
            place("%s Cruiser", "gun%d", 1, 0, %d, 0)
            turnoff(place("%s Cruiser", "target%d", 2, 0, %d, 9000), "Shields"))",
                             GetParam().gunner, i, i * 40000, peoples[i / 3], i, i * 40000);
    Stage stage(Stage::Source{script + "\n}\nenter()\nwhile 1 { wait 60000 }"});
    stage.setFrameRate(20);
    stage.endAt(begin + seconds);

    Pair pairs[pairCount];
    stage.at(begin, [&] {
        for (int i = 0; Pair & pair : pairs) {
            pair = {named(textFormat("gun%d", i)), named(textFormat("target%d", i))};
            const DVector way = sides[i++ % 3];
            DMatrix facing;
            mat3dTurnAxis2Toward(facing, -way);
            shipPlaceWithOrientation(pair.gun, shipPosition(pair.target) + way * gap, facing);
            RShipAI* captain = GetOrMakeShipAI(pair.gun);
            orderShootAt(captain, pair.target);
            shipSetTargetObject(pair.gun, pair.target);
            Resource* system = GetParam().system(*pair.target);
            if (!GetParam().isOrdered) {
                shipSetSubtarget(pair.gun, system);
                continue;
            }
            captain->mode.set(AgentMode::preferredTarget);
            captain->SetPreferredTarget(system->name);
        }
    });
    stage.everyFrame([&] {
        for (Pair& pair : pairs)
            if (pair.hullLeft == 0 && shipIsValid(pair.target) &&
                GetParam().state(GetParam().system(*pair.target)) < 1.0f / 3)
                pair.hullLeft = pair.target->hull->efficiency;
    });
    EXPECT_EQ(stage.run().failure, "");
    for (int i = 0; const Pair& pair : pairs) {
        EXPECT_GT(pair.hullLeft, 0.25) << peoples[i / 3] << ", side " << i % 3;
        ++i;
    }
}

}  // namespace
