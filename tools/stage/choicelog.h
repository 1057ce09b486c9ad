// Which manoeuvres the captains of a scene choose. It has to look once in every frame:
//
//     ChoiceLog log;
//     stage.everyFrame([&] { log.look(); });
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

class ChoiceLog {
public:
    struct Choice {
        double time = 0;  // of the mission
        std::string ship;
        std::string child;  // of the plan graph's root
        std::string leaf;   // the manoeuvre at which the choices below that child end
    };

    void look();

    const std::vector<Choice>& choices() const { return choices_; }
    // By the name of a node: each choice counts for all nodes on its way down from the root.
    const std::map<std::string, int>& counts() const { return counts_; }

private:
    std::vector<Choice> choices_;
    std::map<std::string, int> counts_;
    std::map<uint64_t, std::pair<const void*, int>> running_;  // by the ship's serial: leaf, uses
};
