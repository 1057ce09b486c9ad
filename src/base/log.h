// One line of diagnostics for those who make the game or a mission.
//
// Lines go to stderr until a sink is installed, as the game's switch -d does.
#pragma once

#include <functional>
#include <string_view>

using LogSink = void (*)(std::string_view line);

// A fault in a data file, told once on stderr as "file:line: key: what". Line 0 and an empty key
// are left out.
void logDataFault(std::string_view file, int line, std::string_view key, std::string_view what);
// A picture, model, sound or text that the game asked for and has to do without, told once.
void logMissing(std::string_view kind, std::string_view name);
void logSetOptionalTest(bool (*isOptional)(std::string_view name));  // these aren't missed
// A script has gone wrong. Always on stderr.
void logScriptError(std::string_view message);

// Whoever tests the game hears of all these.
enum class Complaint { dataFault, missing, scriptError };
void logSetListener(std::function<void(Complaint, std::string_view text)> listener);

void logSetSink(LogSink sink);  // null: stderr again
[[gnu::format(printf, 1, 2)]] void logLine(const char* format, ...);
