// Where the library's diagnostics go: one replaceable sink, or nowhere.
//
// A sink gets finished text, one call for each message. Choosing one closes the log file that an
// earlier choice left open.
#pragma once

#include <string_view>

using DebugSink = int (*)(std::string_view text);

void debugSetOutput(DebugSink sink);
DebugSink debugGetOutput();

// What the sink answers, or -1 without one.
[[gnu::format(printf, 1, 2)]] int debugPrintf(const char* format, ...);
int debugPrintString(std::string_view text);

// By the environment variable DEBUGACTIVE: mono, log, screen or wbx.
void debugInitFromEnv();
void debugUseMono();
void debugOpenLogFile(std::string_view name, std::string_view mode);  // "wt" or "at"
void debugUseConsole();
void debugCloseLog();

int debugMonoWrite(std::string_view text);
int debugLogWrite(std::string_view text);
int debugConsoleWrite(std::string_view text);

// The mono screen: 25 rows of 80 characters, kept in memory and shown by the terminal that the
// program was started from.
constexpr int monoRows = 25, monoColumns = 80;
void debugMonoPutChar(int character);
char debugMonoCharAt(int column, int row);
int debugClearScreen();
