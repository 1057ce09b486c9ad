// The credits: an opening movie, then a movie that runs again and again under two kinds of text:
// lines that fade in and out at their place, and a column that scrolls up after the last of them.
#pragma once

#include "game/frontend/movie.h"

#include <string>
#include <string_view>
#include <vector>

void creditsShow();
void creditsRunScreen();  // the same

// The lines up to the first empty one; none when there is no such file.
std::vector<std::string> creditsReadLines(std::string_view fileName);
void creditsAddLine(std::string_view text, int firstFrame, int lastFrame, int x, int y);
void creditsMovieFrame(const MovieFrame& frame);  // draws the next frame with its texts
bool creditsAreDone();                            // the last line has scrolled away
