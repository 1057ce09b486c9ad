// What ./look does with a stage, and a screen on it for the parts of the game that no script opens.
#pragma once

#include "tools/stage/stage.h"

#include <span>

// Plays it in a window, or as "--run", "--shot SECONDS,...", "--words" or "--record" say. Returns
// the exit code.
int lookAt(Stage& stage, const std::string& name, std::span<char* const> switches);

// Before a stage runs. Once its script has shown a view of the player's ship, an empty named window
// takes the view's place and the function is called; the game ends when that returns.
void stageOpenScreen(std::function<void()> screen);
int stageFrame();  // one pass of a screen's loop: the input code, and Esc when the game shall end

// A program that shows such a screen. The cues play it unless a person does, without switches.
int lookAtScreen(const std::string& name, Stage::Source source, std::function<void()> screen,
                 std::span<char* const> switches);
// For screens that need nothing but the player's ship.
constexpr const char* loneCruiser = R"(
    include "shared/screen.script"
    openSpace()
    handOver(place("Varkesh Cruiser", "Fair Interest", 0, 0, 0, ""))
)";
