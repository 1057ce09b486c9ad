// Services for those who make the game: text over the picture, a typed line for a script, and a
// file of debug lines.
//
// debugPrint and debugPrintLevel say what the game is doing, in some 400 places. They print nothing
// and cost nothing, until the build option DEBUG_PRINT sends them to the log.
#pragma once

#include <cstdint>
#include <string_view>

#ifdef DEBUG_PRINT
[[gnu::format(printf, 1, 2)]] int debugPrint(const char* format, ...);
[[gnu::format(printf, 2, 3)]] int debugPrintLevel(int level, const char* format, ...);
#else
[[gnu::format(printf, 1, 2)]] inline int debugPrint(const char*, ...) { return 1; }
[[gnu::format(printf, 2, 3)]] inline int debugPrintLevel(int, const char*, ...) { return 1; }
#endif

int debugOutputString(std::string_view text);  // to the system's debugger; gives 0

// A line over the next frame's picture.
[[gnu::format(printf, 5, 6)]] void debugTextAdd(int x, int y, uint32_t colour, float alpha,
                                                const char* format, ...);
void debugDrawText();

// Asks the player for a line of text at the main loop's next pass and hands it to the script that
// waits for it.
void debugSetTypedLine(std::string_view prompt, int maxLength);
void debugFlushTypedLine();
