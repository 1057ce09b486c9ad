// The crew speaks one line at a time: what is said, what waits, and what interrupts what.
//
// A line may belong to a script, which is asked before it begins and told when it ends. Lines
// without a voice file take their time all the same, so that texts show and missions go on.
#pragma once

#include "game/script/procref.h"
#include "game/sound/soundlib.h"

#include <functional>
#include <string>
#include <string_view>

enum VoiceType : unsigned {
    voiceDialogue = 1,
    voiceReport = 2,
    voiceAcknowledge = 4,
    voiceReply = 8
};

enum CrewRole : int {
    crewCaptain = 0x1,
    crewFirstOfficer = 0x2,
    crewWeapons = 0x4,
    crewSecurity = 0x8,
    crewHelm = 0x10,
    crewComm = 0x20,
    crewScience = 0x40,
    crewEngineer = 0x80,
    crewMedical = 0x100,
    crewComputer = 0x200,
    crewOffship = 0x400,
};
int sfxCrewRoleFromName(std::string_view word);  // or -1

struct VoiceLine {
    unsigned type = voiceReport;
    int speakers = 0;  // CrewRole bits; 0 never keeps anybody silent
    std::string fileName;
    std::string hudText, hudName;  // the speaker's title, and the words
    double duration = -1, maxWait = 5;
    int priority = 5;
    ScriptProgram* owner = nullptr;
    int endProcedure = 0, startProcedure = 0;
};

int sfxQueueVoice(const VoiceLine& line);  // -1 when it is refused
void sfxVoiceService();                    // once a frame

// Each ends the lines that fit; "completed" tells their owners, with the value.
void sfxCancelVoicesByOwner(ScriptProgram* owner, int completed, int value);
void sfxCancelVoicesByType(unsigned types, int completed, int value);
void sfxCancelVoicesByName(std::string_view start, int completed, int value);
void sfxCancelVoiceById(int hudMessage, int completed, int value);
void sfxSetGameArea(int area);  // which set of voices reports

// While there is one, the crew listens to somebody else: who speaks breaks off, as if he had ended,
// and who waits speaks afterwards.
class CrewSilence {
public:
    CrewSilence();
    ~CrewSilence();
    CrewSilence(const CrewSilence&) = delete;
};
