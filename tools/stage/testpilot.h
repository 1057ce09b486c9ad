// A player for the campaign. He sees what a person sees, the panel's hints above all, and answers
// with keys and clicks. He saves after the first mission, loads that game from the title, flies a
// lost mission again, and quits after the credits. A hint whose keys change nothing or lead
// elsewhere fails the scene.
#pragma once

#include "math/vector.h"

#include <set>
#include <string>

class TestPilot {
public:
    // What he does next: lines of cues (docs/scenes.md), whose seconds count from now. He looks
    // again when they are through.
    std::string look();

private:
    std::string inMenu();
    std::string atStation();
    // One after the other, and time for the crew to act on them.
    std::string type(std::string_view keys, double pause = 1);
    std::string hearOrder();  // that an officer has just asked for
    std::string followHint(const std::string& what, const std::string& keys);
    std::string steer(const Vector& toward);
    std::string approach(float distance);
    std::string fight();

    std::set<std::string> visited_;
    std::string lastHint_;
    int titleVisits_ = 0, losses_ = 0, looks_ = 0, tries_ = 0;
    size_t linesHeard_ = 0;
    bool hasTyped_ = false;
    float lastYaw_ = 0, lastPitch_ = 0;
};
