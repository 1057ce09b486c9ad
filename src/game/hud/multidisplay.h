// The panel at the left edge: a title and twelve lines, each a label and a value; over it the
// mission's clock.
//
// It shows the objectives, or how a boarding goes, unless a script or an officer's report has put
// its own texts there for a while. A running self-destruct takes its place.
#pragma once

#include "game/hud/colors.h"
#include "game/names.h"

// An officer's report. Line 0 is its title; false for a line that isn't there.
void hudBeginReport();
constexpr double hudReportSeconds = 8;
bool hudSetTimedTextA(int line, std::string_view label, int row, HudAlign align, double seconds);
bool hudSetTimedTextB(int line, std::string_view value, int row, HudAlign align, double seconds);
void hudEndReport();  // before its time, if there is one
void hudReportObjectives(const Ship& player);

// A script's texts. While a report is shown they wait, and their time stands still.
bool hudSetScriptTextA(int line, std::string_view label, int row, HudAlign align, double seconds);
bool hudSetScriptTextB(int line, std::string_view value, int row, HudAlign align, double seconds);
void hudClearScriptTexts();

// What a script or a report shows in this line just now: its label and its value.
std::pair<std::string, std::string> hudReadTimedTexts(int line);

void hudDrawClockAndDisplay(Ship* player, int x, int y);  // without one: what scripts show

// The five systems of a ship that get the most power, the hungriest first.
std::vector<const Resource*> hudRankPowerUsers(const Ship* ship);
