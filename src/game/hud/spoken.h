// Spoken lines as text: the box at the foot of the view while a voice plays, and the log of all
// that was said in a mission.
#pragma once

#include <string>
#include <string_view>
#include <vector>

constexpr double hudUntilCancelled = -1;

// Of those that are live, the box shows the latest of the smallest kind. Returns its key.
int hudAddSpokenMessage(std::string_view speaker, std::string_view text, double seconds, int kind);
void hudCancelSpokenMessage(int key);  // it stays in the log
bool hudSkipSpokenMessage(int value);  // ends the voice of the one in the box; false without one

void hudDrawSpokenMessages(int x, int y, int width);
bool hudDialogBoxShown();  // at the last draw

std::vector<std::string> hudListVoiceQueue();  // oldest first
void hudFreeVoiceQueue();
void hudClearVoiceQueue(int completed, int value);  // and stops the dialogues' voices
