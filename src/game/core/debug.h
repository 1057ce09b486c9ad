// Services for those who make the game: text over the picture, a typed line for a script, and a
// file of debug lines.
//
// debugPrint and debugPrintLevel say what the game is doing, in some 400 places. They write to the
// log if VARKESH_DEBUG was set when the game started, and else do nothing.
#pragma once

#include <cstdint>
#include <string_view>

[[gnu::format(printf, 1, 2)]] int debugPrint(const char* format, ...);  // returns 1
[[gnu::format(printf, 2, 3)]] int debugPrintLevel(int level, const char* format, ...);

int debugOutputString(std::string_view text);  // to the system's debugger; gives 0

// A line over the next frame's picture.
[[gnu::format(printf, 5, 6)]] void debugTextAdd(int x, int y, uint32_t colour, float alpha,
                                                const char* format, ...);
void debugDrawText();

// Asks the player for a line of text at the main loop's next pass and hands it to the script that
// waits for it.
void debugSetTypedLine(std::string_view prompt, int maxLength);
void debugFlushTypedLine();
