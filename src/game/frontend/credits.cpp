#include "game/frontend/credits.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/core/gamestate.h"
#include "game/frontend/options.h"
#include "game/frontend/picturescreen.h"
#include "game/frontend/pointer.h"
#include "game/picture/aaf.h"
#include "game/picture/flic.h"
#include "game/screen/dialog/media.h"
#include "game/screen/dialog/messages.h"
#include "game/screen/history.h"
#include "game/screen/namedwindows.h"
#include "game/screen/screeninput.h"
#include "game/script/interpret.h"
#include "game/sound/music.h"
#include "platform/window.h"
#include "Wbx/color.h"
#include "Wbx/input.h"
#include "Wbx/video.h"

#include <algorithm>

namespace {

constexpr int timedFont = 106, scrollingFont = 104;
constexpr int fadeInFrames = 15, fadeOutFrames = 25;
constexpr int lineHeight = 12, columnX = 20;
constexpr int topEdge = 10, bottomEdge = 60;  // the column is seen between them
constexpr int creditsSong = 25, menuSong = 26;
constexpr int historyOff = -1, historyOn = 1;
constexpr int openingFlags = 4, loopFlags = 20;
constexpr int white = 0x7FFF;  // as a 15-bit colour

struct TimedLine {
    std::string text;
    int first, last;  // frames
    int x, y;
};

struct Credits {
    std::vector<TimedLine> timed;
    std::vector<std::string> scrolling;
    int frame = 0;
    int scrollStart = -1;   // the frame of the last timed line's end
    size_t firstTimed = 0;  // those before it are over
    size_t firstScrolling = 0;
    bool done = false;
};
ProgramState<Credits> credits;

// "first last x y text", a line each.
void readTimedLines() {
    for (const std::string& line : creditsReadLines("gfx\\credits\\main.txt")) {
        if (line.starts_with('#')) continue;
        std::string_view rest = line;
        int numbers[4] = {};
        for (int& number : numbers) {
            rest = textTrim(rest);
            number = textLeadingInt(rest);
            rest.remove_prefix(std::min(rest.find(' '), rest.size()));
        }
        creditsAddLine(textTrim(rest), numbers[0], numbers[1], numbers[2], numbers[3]);
    }
}

double timedIntensity(const TimedLine& line, int frame) {
    if (line.last - frame < fadeOutFrames)
        return static_cast<double>(line.last - frame) / fadeOutFrames;
    return std::min((frame - static_cast<double>(line.first)) / fadeInFrames, 1.0);
}

double scrollingIntensity(int y, int height) {
    const int left = height - bottomEdge - y;
    if (y > topEdge && y < topEdge + fadeOutFrames)
        return static_cast<double>(y - topEdge) / fadeOutFrames;
    return left < fadeOutFrames ? static_cast<double>(left) / fadeOutFrames : 1.0;
}

struct Canvas {
    std::vector<uint8_t> pixels;
    int width, height;

    void print(const std::string& text, int x, int y, double intensity) {
        aafPrintFaded({.pixels = pixels.data(),
                       .width = width,
                       .height = height,
                       .pitch = width,
                       .x = x,
                       .y = y},
                      text, width, colorRgb15ToIndex(white), intensity);
    }
};

void drawTimedLines(Canvas& canvas, int frame) {
    const auto& lines = credits->timed;
    while (credits->firstTimed < lines.size() && lines[credits->firstTimed].last < frame)
        ++credits->firstTimed;
    aafSelectFont(timedFont);
    for (size_t i = credits->firstTimed; i < lines.size() && lines[i].first < frame; ++i)
        if (lines[i].last >= frame)
            canvas.print(lines[i].text, lines[i].x, lines[i].y, timedIntensity(lines[i], frame));
}

void drawScrollingLines(Canvas& canvas, int frame) {
    const auto& lines = credits->scrolling;
    if (frame <= credits->scrollStart) return;
    if (credits->firstScrolling + 1 >= lines.size()) credits->done = true;
    aafSelectFont(scrollingFont);
    for (size_t i = credits->firstScrolling; i < lines.size(); ++i) {
        const int y = lineHeight * static_cast<int>(i) - bottomEdge + credits->scrollStart +
                      canvas.height - frame;
        if (y < topEdge) credits->firstScrolling = i;
        if (y >= canvas.height - bottomEdge) break;
        if (y > topEdge) canvas.print(lines[i], columnX, y, scrollingIntensity(y, canvas.height));
    }
}

// Runs until the movie is over: true, or until the player has seen enough. A movie that is over at
// once is polled for as well, since it may be played again without end.
bool watchMovie() {
    do {
        const int code = nwinPollInput();
        if (code == keyEscape || code == ' ' || credits->done || mainQuitRequested()) return false;
        frameWait();
    } while (movieIsPlaying());
    return true;
}

void playMovies() {
    const int window = nwinGetWbxId();
    movieSetFlags(openingFlags);
    moviePlayInWindow(window, "movies\\credits0.rlv");
    musicSelectSong(creditsSong);
    if (!watchMovie()) return;

    // The texts keep off the palette's two fixed ends.
    std::array<uint8_t, 256> excluded{};
    excluded[0] = excluded[255] = 1;
    ColorPalette palette;
    std::ranges::transform(colorGetPalette(), palette.begin(),
                           [](uint8_t part) { return static_cast<uint8_t>(part * 4); });
    colorBuildTables(palette, excluded);
    credits->frame = 0;
    credits->done = false;
    movieSetFlags(loopFlags);
    movieSetDrawHook(creditsMovieFrame);
    do {
        movieSetFlags(loopFlags);
        if (moviePlayInWindow(window, "movies\\credits.rlv") != 0) return;
    } while (watchMovie());
}

}  // namespace

CreditsStandstill::CreditsStandstill() {
    flicSingleStepOn();
    interpretSetEnabled(0);
}
CreditsStandstill::~CreditsStandstill() {
    if (optionsFlagTest(optionAnims)) flicSingleStepOff();
    interpretSetEnabled(1);
}

void creditsShow() { creditsRunScreen(); }

std::vector<std::string> creditsReadLines(std::string_view fileName) {
    std::vector<std::string> lines;
    const DbFilePtr file = fileOpen(fileName, "r");
    if (!file) logMissing("credits", fileName);
    for (std::string line; dbfReadLine(line, dbfAnyLength, file);) {
        line.resize(std::min(line.find_first_of("\r\n"), line.size()));
        if (line.empty()) break;
        lines.push_back(line);
    }
    return lines;
}

void creditsAddLine(std::string_view text, int firstFrame, int lastFrame, int x, int y) {
    credits->timed.push_back({std::string(text), firstFrame, lastFrame, x, y});
    credits->scrollStart = std::max(credits->scrollStart, lastFrame);
}

bool creditsAreDone() { return credits->done; }

void creditsMovieFrame(const MovieFrame& frame) {
    const size_t size = static_cast<size_t>(frame.width) * static_cast<size_t>(frame.height);
    Canvas canvas{{frame.pixels, frame.pixels + size}, frame.width, frame.height};
    const int number = ++credits->frame;
    drawTimedLines(canvas, number);
    drawScrollingLines(canvas, number);
    if (screenBlitWindow)
        screenBlitWindow(canvas.pixels.data(), frame.width, frame.height, 0, 0, frame.width,
                         frame.height, frame.x, frame.y);
}

void creditsRunScreen() {
    const CreditsStandstill standstill;
    const bool queueWasOn = mmQueueEnabled();
    historyEnable(historyOff);
    PictureScreen screen("movie window");
    nwinShow();
    nwinRefresh();
    dialogSetFullscreenName("movie window");
    mmQueueEnable(true);  // the movies bring messages of their own

    *credits = {};
    readTimedLines();
    credits->scrolling = creditsReadLines("gfx\\credits\\zr.txt");
    if (credits->scrollStart < 0) credits->scrollStart = 0;
    playMovies();

    musicSelectSong(menuSong);
    movieRequestStop();
    movieStep();
    movieSetDrawHook({});
    *credits = {};
    dialogDrainInput();
    historyEnable(historyOn);
    mmQueueEnable(queueWasOn);
    dialogSetFullscreenName("");
    colorRestorePalette();
}
