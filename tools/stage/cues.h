// The list beside a scene, NAME.keys: the machine that it runs on, and what the player does when.
// docs/scenes.md tells the lines.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

class FakeInput;

struct Cue {
    double second;
    std::function<void(FakeInput&)> act;
};

struct Cues {
    int width = 640, height = 480;
    double limit = 120;  // a scene that takes more game seconds has failed
    bool gamepad = false, testPilot = false;
    std::vector<std::string> options;  // lines of the player's "options.cfg"
    std::vector<Cue> cues;
    std::string error;  // "line: what is wrong"
};

Cues readCues(std::string_view text);

void pointAt(FakeInput& input, int x, int y);  // moves the mouse to this place of the screen
