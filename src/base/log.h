// One line of diagnostics for those who make the game or a mission.
//
// Lines go to stderr until a sink is installed, as the game's switch -d does.
#pragma once

#include <string_view>

using LogSink = void (*)(std::string_view line);

void logSetSink(LogSink sink);  // null: stderr again
[[gnu::format(printf, 1, 2)]] void logLine(const char* format, ...);
