// Keeps the mission's world for as long as a caller needs it.
//
// Game code that runs a script goes on with its ships afterwards, even if the script has ended the
// mission. While such a hold exists, that end waits for a later tick.
#pragma once

class MissionHold {
public:
    MissionHold();
    ~MissionHold();
    MissionHold(const MissionHold&) = delete;
    MissionHold& operator=(const MissionHold&) = delete;
};

bool missionIsHeld();
