// The lines of messages over the view, and those that went before them.
#pragma once

#include <string_view>

void historyStart();
void historyClear();
int historyAddText(std::string_view text);  // returns the number of lines that it makes
void historyEnable(int value);              // -1: messages are dropped
void historySetLimits(int linesShown, int linesKept, float lineSeconds);  // -1 leaves a size
void historyScreen();  // all lines that are kept, until the player closes it
