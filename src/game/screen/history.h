// The history: the lines of all messages so far, and the page on which the player reads them again.
#pragma once

#include <string>
#include <string_view>
#include <vector>

// Of so many lines one less is kept. Seconds below 1 are those that the options set.
void historyInit(int linesShown, int linesKept, int seconds);
void historyShutdown();
void historyClear();

void historyAddLine(std::string_view line);
int historyShow(int lines);                  // the newest lines count as shown for the line time
int historyAddText(std::string_view text);   // both; returns the number of lines that it makes
std::vector<std::string> historyGetLines();  // oldest first
int historyLinesShown();

float historyGetInfoSpeed();                                              // the line time
void historySetLimits(int linesShown, int linesKept, float lineSeconds);  // sizes only grow

void historyScreen();  // until the player closes it
