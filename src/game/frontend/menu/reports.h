// The pages that follow a mission: the three of the debriefing (debrief.h), and the crew's, which
// shows the scripts' exported variables.
#pragma once

#include <string>
#include <vector>

struct ReportLine {
    std::string text;
    int color = 0;
};
std::vector<ReportLine> objectivesLines();

struct CrewLine {
    std::string officer, score;
};
std::vector<CrewLine> crewLines();

void debriefScreenOpen();
bool debriefScreenStep(int code);  // plays the voices, one after another
void debriefScreenClose();
void statsScreenOpen();
void objectivesScreenOpen();
bool reportScreenStep(int code);
void crewScreenOpen();
