// Another way to show credits: lines with a markup of their own scroll over pictures that dissolve
// into one another, while the music goes from song to song.
//
// A line may begin with settings between two "@": "@clr:31,31,0#fon:104#jfy:ctr#hld:2000@Text".
// They hold for the lines after it too. "left|right", "left^right" and "left~right" put two halves
// into a line: at the edges, against the middle, or each in the middle of its half. The game shows
// the other kind (credits.h).
#pragma once

#include <string>
#include <string_view>
#include <vector>

enum class CreditsJustify { left, centre, right };

struct CreditsStyle {
    int color = 0x7FFF;  // 15 bits
    int font = 101;
    CreditsJustify justify = CreditsJustify::left;
};

struct CreditsScroll {
    std::vector<std::string> lines;
    CreditsStyle style;
    size_t first = 0;            // the lines before it are gone
    double y = 0;                // of the first line
    double speed = 30;           // pixels a second
    double holdMs = 0;           // the scrolling rests
    size_t heldLine = SIZE_MAX;  // the last one that asked for a rest
};

// Draws the lines into a window and moves them on; true once all have scrolled off.
bool creditsAltDrawLine(int window, CreditsScroll& scroll, double elapsedMs);
// -1 when the text lies above the window, 1 below, else 0.
int creditsAltLayout(int window, std::string_view text, int x, int y, int width, int color,
                     CreditsJustify justify);

// False when a list or a picture is missing.
bool creditsAltRun(int song, std::string_view folder, std::string_view textList,
                   std::string_view pictureList, int songCount);
