// The crew's voices: one line at a time, by priority. And the single clip of dialogues.
#pragma once

#include "game/script/procref.h"
#include "game/sound/soundlib.h"

#include <functional>
#include <string_view>

enum VoiceType : unsigned {
    voiceDialogue = 1,
    voiceReport = 2,
    voiceAcknowledge = 4,
    voiceReply = 8
};

struct VoiceLine {
    unsigned type = voiceReport, speakers = 0;
    std::string_view fileName, hudText, hudName;
    double duration = -1, maxWait = 5;
    int priority = 5;
    ScriptProgram* owner = nullptr;
    int endProcedure = 0, startProcedure = 0;
};

int sfxQueueVoice(const VoiceLine& line);  // -1 when it is refused
void sfxVoiceService();                    // once a frame
void sfxCancelVoicesByOwner(ScriptProgram* owner, int completed, int value);
void sfxCancelVoicesByType(unsigned types, int completed, int value);
void sfxCancelVoicesByName(std::string_view start, int completed, int value);
void sfxCancelVoiceById(int hudMessage, int completed, int value);
void sfxSetGameArea(int area);

// The dialogue's clip. The callback runs exactly once, however the clip ends.
void voiceInit();
bool voicePlay(std::string_view fileName, unsigned modeFlags, unsigned formatFlags, int priority,
               std::function<void(int)> ended);
void voiceStop();
void voiceCancel();
void voiceEnable(int enabled);
void voiceUpdate();  // once a frame

// The player's warp sequence.
void warpSequenceBegin();
void warpSequenceEnd();
bool warpSequenceActive();
