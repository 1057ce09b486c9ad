// Conversation dialogs and the queue of messages, as far as the shell drives them.
#pragma once

#include "Wbx/rects.h"

#include <functional>
#include <string_view>

constexpr int dialogSubtitles = 2, dialogSpeech = 4;

int dialogGetFlags();
void dialogToggleFlags(int bits);  // clears them when all are set, else sets them
int dialogQuit();
void dialogMissionEnd();
void dialogSetPauseFlag(int value);
void dialogSetFullscreenName(std::string_view name);  // "": the usual one
int dialogSetBorder(int x, int y);
int dialogSetOptionWindow(int x, int y, int width, int height, std::string_view framePicture);
int dialogSetReplyWindow(std::string_view window, int x, int y, int width, int height,
                         std::string_view framePicture);
int dialogSayTimed(std::string_view title, std::string_view text, int seconds);

int mmSayMessage(std::string_view speaker, std::string_view text, std::string_view media);
void mmQueueOnVoiceDone();  // the queue's step of each frame
void mmQueueEnable(int enabled);
int mmQueueEnabled();

void dialogInit();
void dialogShutdown();
// Hears which option the player picked, and its score.
void dialogSetChoiceHook(
    std::function<void(std::string_view reply, int optionIndex, int score)> hook);
