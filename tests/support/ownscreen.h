// A test that runs as a screen of the real game, with a cruiser as the player's ship:
//
//     OwnScreen screen;
//     screen.run([&] { mapCreate(...); screen.point(320, 240); ... });
#pragma once

#include "platform/fakes.h"
#include "tools/stage/look.h"
#include "Wbx/input.h"
#include "Wbx/mouse.h"

#include <deque>

class OwnScreen {
public:
    // The script may place further ships. Without a system they are at the mission's first place.
    explicit OwnScreen(const std::string& system = "", const std::string& script = "")
        : stage(Stage::Source{"include \"shared/screen.script\"\nopenSpace()\n"
                              "var player = place(\"Varkesh Cruiser\", \"Own\", 0, 0, 0, \"" +
                                  system + "\")\n" + script + "\nhandOver(player)\n",
                              "limit 30"}) {}

    void run(std::function<void()> screen) {
        bool finished = false;
        stage.everyFrame([this] {
            if (keys_.empty()) return;
            inputPostEvent(keys_.front());
            keys_.pop_front();
        });
        stageOpenScreen([&] {
            screen();
            finished = !inputQuitRequested();
        });
        EXPECT_EQ(stage.run().failure, "");
        EXPECT_TRUE(finished);
    }

    // For the dialogs to come, one a frame.
    void type(std::string_view keys) { keys_.insert(keys_.end(), keys.begin(), keys.end()); }
    size_t keysLeft() const { return keys_.size(); }

    // Both take effect with the next stageFrame.
    void point(int x, int y) { pointAt(stage.input(), x, y); }
    void button(bool down) { stage.input().buttons(down, false); }

    Stage stage;

private:
    std::deque<char> keys_;
};
