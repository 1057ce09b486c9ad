// Ships of the fleet in the real game, and a test that follows them through the game's time.
//
//     Story story({{"Nolvari Cruiser", "A", 1, {0, 0, 0}}, ...});
//     story.then([] { orderTractor(agentOf("A"), named("B")); });
//     story.until("the hold", 20, [] { return named("B")->tractorHolder; });
//     story.run();
#pragma once

#include "base/text.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/motion/shipgeometry.h"
#include "game/core/clock.h"
#include "tests/support/named.h"
#include "tools/stage/stage.h"

#include <deque>
#include <gtest/gtest.h>

inline RShipAI* agentOf(std::string_view name) { return GetOrMakeShipAI(named(name)); }

inline std::string leafOf(const Ship* ship) {
    const RPlan* plan = ship && ship->ai ? ship->ai->planner.root() : nullptr;
    while (plan && plan->currentChild()) plan = plan->currentChild();
    return plan ? plan->name() : "";
}

class Story {
public:
    // Team 1 is the enemy of team 2. The first ship is the player's.
    struct Actor {
        const char *className, *name;
        int team;
        DVector place;
    };

    explicit Story(const std::vector<Actor>& cast) : stage_(sourceOf(cast)) {}

    void then(std::function<void()> action) {
        until("", 0, [action] { return action(), true; });
    }
    // The story ends, and the test fails, when it doesn't come about in time.
    template <class Test>
    void until(std::string what, double seconds, Test test) {
        steps_.push_back({std::move(what), seconds, [test]() mutable { return bool(test()); }});
    }
    void wait(double seconds) {
        until("", seconds + 1, [this, seconds] { return clockGetGameTime() - since_ >= seconds; });
    }
    void always(std::function<void()> check) { checks_.push_back(std::move(check)); }

    void run() {
        stage_.setFrameRate(20);
        stage_.at(0.5, [this] { begun_ = true; });
        stage_.everyFrame([this] { advance(); });
        EXPECT_EQ(stage_.run().failure, "");
        EXPECT_TRUE(steps_.empty());
    }

private:
    struct Step {
        std::string what;
        double seconds;
        std::function<bool()> done;
    };

    static Stage::Source sourceOf(const std::vector<Actor>& cast) {
        std::string text =
            "include \"shared/home.script\"\nopenSpace()\n"
            "setTeamRelationship(1, 2, enemies)\nsetTeamRelationship(2, 1, enemies)\n";
        text += "critical proc enter {\n";  // all in one frame
        for (const Actor& actor : cast)
            text += textFormat("%s(place(\"%s\", \"%s\", %d, %d, %d, %d))\n",
                               &actor == &cast.front() ? "board" : "validHandle", actor.className,
                               actor.name, actor.team, int(actor.place.x), int(actor.place.y),
                               int(actor.place.z));
        return {text + "}\nenter()\nwhile 1 { wait 1000 }\n", "limit 900\n"};
    }

    static std::string situation() {
        std::string text;
        for (const Ship& ship : ships()) {
            if (leafOf(&ship).empty() || ship.flags2.has(ShipState2::celestialBody)) continue;
            const DVector at = shipPosition(&ship);
            text +=
                textFormat("\n  %s at %.0f %.0f %.0f, speed %.0f, hull %.2f: %s", ship.name.c_str(),
                           at.x, at.y, at.z, shipVelocityInShipFrame(&ship).z,
                           ship.hull ? double(ship.hull->efficiency) : 0, leafOf(&ship).c_str());
        }
        return text;
    }

    void advance() {
        if (!begun_) return;
        for (const auto& check : checks_) check();
        const double now = clockGetGameTime();
        if (since_ < 0) since_ = now;
        if (steps_.front().done()) {
            steps_.pop_front();
            since_ = now;
        } else if (now - since_ > steps_.front().seconds) {
            ADD_FAILURE() << "waited in vain for " << steps_.front().what << situation();
        }
        if (!steps_.empty() && !testing::Test::HasFailure()) return;
        begun_ = false;
        stage_.endAt(0);
    }

    Stage stage_;
    std::deque<Step> steps_;
    std::vector<std::function<void()>> checks_;
    double since_ = -1;
    bool begun_ = false;
};
