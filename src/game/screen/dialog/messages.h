// Messages that need no answer: one that is waited for, and a queue that plays while the game goes
// on. Both go into the history while that is recording.
#pragma once

#include "game/screen/dialog/frames.h"

// A message without media also ends after so many seconds, unless they are 0.
void dialogSayTimed(const DialogText& title, const DialogText& text, int seconds);
// While the history is recording it only starts the media.
void mmSayMessage(const DialogText& speaker, const DialogText& text, std::string_view media,
                  int seconds = 0);

void mmQueueMessage(std::string_view speaker, std::string_view text, std::string_view media);
void mmQueuePlayNext();                                       // once a frame
inline constexpr auto& mmQueueOnVoiceDone = mmQueuePlayNext;  // old name
void mmQueueClear();
// Off: conversations and messages are dropped, and their media count as over at once.
void mmQueueEnable(bool enabled);
bool mmQueueEnabled();

// 0 stops the recording, 1 starts it; -1 switches messages off, and any other value on.
void historyEnable(int value);
