// The panel at the left edge: a title and twelve lines, each a label and a value; over it the
// mission's clock.
//
// It shows the objectives, or how a boarding goes, unless a script or a report has put its own
// texts there for a while. A running self-destruct takes its place.
#pragma once

#include "game/hud/colors.h"
#include "game/names.h"

enum class DisplayPage {
    objectives = 1,
    script,
    report,
    securityAlert,
    transporting,
    awayTeam,
    retrieving
};
void hudSetMultiDisplayMode(DisplayPage page);

// Line 0 is the title. False for a line that isn't there.
bool hudSetTimedTextA(int line, std::string_view label, int row, HudAlign align, double seconds);
bool hudSetTimedTextB(int line, std::string_view value, int row, HudAlign align, double seconds);
constexpr double hudReportSeconds = 8;
void hudReportObjectives(const Ship& player);
bool hudShowsReport();  // an officer's, which a script's lines don't replace
void hudClearTimedTexts();
// What a script or a report shows in this line just now: its label and its value.
std::pair<std::string, std::string> hudReadTimedTexts(int line);

void hudDrawClockAndDisplay(Ship* player, int x, int y);  // without one: what scripts show

// The five systems of a ship that get the most power, the hungriest first.
std::vector<const Resource*> hudRankPowerUsers(const Ship* ship);
