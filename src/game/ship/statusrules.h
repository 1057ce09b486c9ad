// What the crew says when a system of the player's ship fails, weakens or comes back: the rules of
// "rsrcstat.dat", bound to the systems by name.
#pragma once

#include "game/names.h"

#include <string>
#include <vector>

struct StatusRule {
    enum Kind { destroyed, efficiency, backOnline, repaired };

    struct Line {
        int role = 0;
        std::string fileName;  // empty: nobody says anything
        float maxWait = 0;
        int priority = 0;
    };

    Kind kind = destroyed;
    float threshold = -1;
    float repeatInterval = 0;  // seconds
    Line report, reply;
    int replyDelay = 0;  // seconds
};

struct StatusRules {
    std::string name;  // of the system
    std::vector<StatusRule> rules;
};

int sfxLoadResourceRules();  // 1 when there is no file
void sfxFreeResourceRules();
int sfxBindShipResourceRules(Ship* ship);
// A system's efficiency or a shield's strength has changed.
void sfxResourceStatus(Resource* resource, float before, float now);
