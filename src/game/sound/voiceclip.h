// The one voice clip of dialogues and messages.
//
// A clip that can't be heard takes its time all the same. Its end is told exactly once, however it
// ends.
#pragma once

#include <functional>
#include <string_view>

struct Sound;

void voiceInit();
// Of two clips the one with the smaller priority is heard, and 0 always. False: it was refused.
bool voicePlay(std::string_view fileName, Sound** out, unsigned modeFlags, unsigned formatFlags,
               int priority, std::function<void()> ended);
int hudVoicePriority();  // that of the clip; the largest int without one
void voiceStop();
void voiceCancel();
void voiceEnable(int enabled);
void voiceUpdate();  // once a frame
