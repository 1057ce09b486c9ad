// Movies in windows, one at a time, with their subtitles. The tick steps the one that plays.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>

void movieInit();
void movieShutdown();
void movieSetOptions(int subtitleFont);                                          // -1: the current
void movieSetNameHook(std::function<std::string(std::string_view movie)> hook);  // of subtitles
void movieSetSoundOn(bool on);
void movieSetVolume(int volume);  // 0 to 32767

enum MovieFlag : int {
    movieStretched = 0x1,  // by 4/3 across
    movieDirect = 0x2,     // straight to the screen, and not through the window
    movieCentered = 0x4,   // that too, in the middle of the screen
    movieSubtitled = 0x8,
    movieKeepsPalette = 0x10,
};
void movieSetFlags(int flags);  // for the next movie

// 0 when it started. The name comes with its folder.
int moviePlayInWindow(int window, std::string_view fileName);
int moviePlayInRect(int window, std::string_view fileName, int x, int y, int width, int height);
void movieStep();  // does nothing until the next frame is due
bool movieIsPlaying();
void movieRequestStop();  // the next step ends it

// What the movie that ended last has left, and where in its window that was shown.
struct MovieLastFrame {
    std::span<const uint8_t> pixels;
    int sourceWidth = 0, sourceHeight = 0;
    int x = 0, y = 0, width = 0, height = 0;
};
std::optional<MovieLastFrame> movieGetFrameInfo();

struct MovieFrame {
    const uint8_t* pixels = nullptr;  // palette indices
    int width = 0, height = 0;
    int x = 0, y = 0;  // on the screen
};
// Gets each direct frame in place of the screen; null: the screen again.
void movieSetDrawHook(std::function<void(const MovieFrame& frame)> hook);
