// The credits: an opening movie, then a movie that runs again and again under two kinds of text:
// lines that fade in and out at their place, and a column that scrolls up after the last of them.
#pragma once

#include "game/core/gamestate.h"
#include "game/frontend/movie.h"

#include <string>
#include <string_view>
#include <vector>

// While credits run, the game, its scripts and its animated pictures stand still.
class CreditsStandstill {
public:
    CreditsStandstill();
    ~CreditsStandstill();

private:
    PausedGame paused_;
};

void creditsShow();
void creditsRunScreen();  // the same

// The lines up to the first empty one; none when there is no such file.
std::vector<std::string> creditsReadLines(std::string_view fileName);
void creditsAddLine(std::string_view text, int firstFrame, int lastFrame, int x, int y);
void creditsMovieFrame(const MovieFrame& frame);  // draws the next frame with its texts
bool creditsAreDone();                            // the last line has scrolled away
