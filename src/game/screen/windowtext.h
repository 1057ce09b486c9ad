// Text in named windows: at the cursor, in boxes with line breaks, and the state that all of it
// shares: colours, flags, font.
//
// Flags are those of winsysWindowPrint, with a palette index in the low byte. Colour 0 is never
// used for text, since transparent copies leave it out.
#pragma once

#include <string>
#include <string_view>
#include <vector>

enum TextJustify : int { justifyLeft = 0, justifyRight = 1, justifyCenter = 2 };

int nwinSetFont(int font);
int nwinGetFont();
int nwinSetTextColor(float red, float green, float blue);
int nwinSetHighlightColor(float red, float green, float blue);
int nwinResetTextColor();
int nwinSetTextFlags(int flags);
int nwinGetTextFlags();
int nwinGetTextColorIndex();
int nwinGetHighlightColorIndex();
// On: a text that needs more than one line is tried in the next smaller fonts.
void nwinSetShrinkToFit(int on);
void nwinSetMinFont(int font);
int nwinShrinkToFit();
int nwinMinFont();

// ---- In the current window ----

int nwinGotoXY(int x, int y);
int nwinPrintAtCursor(std::string_view text);
int nwinPrintRect(std::string_view text, int width, int justify);
int nwinPrint(std::string_view text, int x, int y, int width, int height, int justify);
int nwinPrintColored(std::string_view text, int x, int y, int width, int height, int justify,
                     int flags);
int nwinDrawString(std::string_view text, int width, int x, int y, int flags);
int nwinDrawStringFont(std::string_view text, int width, int x, int y, int flags, int font);

// ---- In any window of the window system: the number of lines ----

int nwinPrintBox(int window, std::string_view text, int width, int height, int x, int y, int flags,
                 int justify, int lineSpacing, int firstLine);
int nwinPrintBoxEx(int window, std::string_view text, int width, int height, int x, int y,
                   int flags, int justify, int lineSpacing);
int nwinPrintBoxIn(int window, std::string_view text, int width, int height, int x, int y,
                   int flags, int justify);
void nwinDrawTextLine(int window, std::string_view line, int width, int bottom, int x, int y,
                      int flags, int justify);

// Breaks a text into lines of at most `width` pixels in the current font. `used` pixels of the
// first line are taken already.
std::vector<std::string> nwinWrapText(std::string_view text, int width, int used = 0);
int nwinCountTextLines(std::string_view text, int width, int used = 0);
