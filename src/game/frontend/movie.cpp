#include "game/frontend/movie.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/frontend/movie/player.h"
#include "game/screen/windowimages.h"
#include "game/sound/attenuation.h"
#include "game/sound/sfx.h"
#include "Wbx/color.h"
#include "Wbx/font.h"
#include "Wbx/video.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int screenWidth = 640, screenHeight = 480;

struct Subtitle {
    int frame;
    std::string text;
};

struct Playback {
    std::string name;
    DbFilePtr file;
    RlvPlayer player;
    Ref<WinsysWindow> window;
    std::optional<Rect> given;  // in the window
    std::deque<Subtitle> subtitles;
    bool mustEnd = false;
};

struct Movies {
    int flags = 0, subtitleFont = -1;
    bool soundOn = false;
    int attenuation = 0;
    std::function<std::string(std::string_view)> subtitleName;
    std::function<void(const MovieFrame&)> drawHook;

    std::unique_ptr<Playback> playing;
    std::vector<uint8_t> frame;  // the last that was shown
    int frameWidth = 0, frameHeight = 0;
    Rect shownAt;  // in the window
};
ProgramState<Movies> movies;

bool has(int flags) { return (movies->flags & flags) != 0; }

// --- Subtitles ----------------------------------------------------------------------------------

std::deque<Subtitle> readSubtitles(std::string_view movie) {
    const std::string name =
        movies->subtitleName ? movies->subtitleName(movie) : std::string(movie);
    debugPrint("Opening subtitle file %s\n", name.c_str());
    std::deque<Subtitle> subtitles;
    const DbFilePtr file = fileOpen(name, "r");
    if (!file) logMissing("subtitles", name);
    for (std::string line; dbfReadLine(line, dbfAnyLength, file);) {
        line.resize(std::min(line.find_first_of("\r\n"), line.size()));
        if (line.empty()) break;
        if (const size_t colon = line.find(':'); colon != line.npos)
            subtitles.push_back({textLeadingInt(line), line.substr(colon + 1)});
        else
            debugPrint("subtitle: couldn't parse %s\n", line.c_str());
    }
    return subtitles;
}

void drawSubtitle(const WinsysWindow& window, std::string_view text) {
    const SelectedFont font(movies->subtitleFont == -1 ? fontGetCurrent() : movies->subtitleFont);
    const int lineHeight = fontCurrent().lineHeight();
    const int below = movies->shownAt.y2 + 1;
    const int y = below + (screenHeight - below - lineHeight) / 2;
    const Rect box = rectOf(0, y, window.width, std::min(lineHeight + 4, screenHeight - y));
    winsysWindowFillRect(window.id, box.x1, box.y1, box.width(), box.height(), 0);
    const int x = std::max(0, (window.width - fontCurrent().stringWidth(text)) / 2);
    winsysWindowPrint(window.id, text, 0, x, y,
                      textNoBackground | textClip | colorRgb15ToIndex(0x7FFF));
    winsysWindowDrawRect(window.id, box);
}

void drawDueSubtitles(Playback& playback) {
    auto& subtitles = playback.subtitles;
    for (; !subtitles.empty() && subtitles.front().frame <= playback.player.framesShown();
         subtitles.pop_front())
        if (playback.window) drawSubtitle(*playback.window, subtitles.front().text);
}

// --- Frames -------------------------------------------------------------------------------------

// The screen takes palette indices, also from a movie in true color.
void keepFrame(const RlvPicture& picture) {
    movies->frameWidth = picture.width();
    movies->frameHeight = picture.height();
    movies->frame = picture.indices();
    for (const uint16_t color : picture.colors()) movies->frame.push_back(colorRgb15ToIndex(color));
}

void showDirect(const Playback& playback, const WinsysWindow& window) {
    const int width = movies->frameWidth, height = movies->frameHeight;
    const int shownWidth = has(movieStretched) ? width * 4 / 3 : width;
    const Rect place = playback.given.value_or(Rect{});
    const int x = has(movieCentered) ? (screenWidth - window.rect.x1 - shownWidth + 1) / 2
                                     : window.rect.x1 + place.x1;
    const int y = has(movieCentered) ? (screenHeight - window.rect.y1 - height + 1) / 2
                                     : window.rect.y1 + place.y1;
    movies->shownAt = rectOf(x - window.rect.x1, y - window.rect.y1, shownWidth, height);
    if (const auto hook = movies->drawHook)
        hook({movies->frame.data(), width, height, x, y});
    else if (screenBlitWindow)
        screenBlitWindow(movies->frame.data(), width, height, 0, 0, width, height, x, y);
}

// Of three pixels the last is doubled.
std::vector<uint8_t> widened(int width) {
    std::vector<uint8_t> wide;
    for (int y = 0; y < movies->frameHeight; ++y)
        for (int x = 0; x < width; ++x)
            wide.push_back(movies->frame[static_cast<size_t>(y * movies->frameWidth + x / 4 * 3 +
                                                             std::min(x % 4, 2))]);
    return wide;
}

bool showInWindow(const Playback& playback, const WinsysWindow& window) {
    Rect place = playback.given.value_or(rectOf(0, 0, window.width, window.height));
    const int width = movies->frameWidth, height = movies->frameHeight;
    std::vector<uint8_t> picture;
    if (has(movieStretched)) {
        const int room = place.width() * 3 / 4;
        if (playback.given ? width > room : width != room) return false;
        place = rectOf(place.x1, place.y1, width / 3 * 4, height);
        picture = widened(place.width());
    } else {
        if (place.empty() || place.width() > screenWidth || place.height() > screenHeight)
            return false;
        picture.resize(static_cast<size_t>(place.width() * place.height()));
        imageScale(picture.data(), place.width(), place.height(), movies->frame.data(), width,
                   height);
    }
    uint8_t* const buffer = winsysWindowGetBuffer(window.id);
    if (!buffer) return false;
    imageCopyCut({picture.data(), place.width(), place.height(), place.width()},
                 {buffer, window.width, window.height}, place.x1, place.y1);
    movies->shownAt = place;
    winsysWindowDrawRect(window.id, place);
    return true;
}

void showFrame(const RlvPicture& picture, int, int) {
    Playback& playback = *movies->playing;
    keepFrame(picture);
    if (playback.window && has(movieDirect | movieCentered))
        showDirect(playback, *playback.window);
    else if (!playback.window || !showInWindow(playback, *playback.window))
        playback.mustEnd = true;
}

void setPalette(std::span<const uint8_t> triplets, int first) {
    if (!has(movieKeepsPalette))
        colorSetPaletteRange(triplets, first, first + static_cast<int>(triplets.size() / 3) - 1);
}

// --- Beginning and end --------------------------------------------------------------------------

void tellFailure(const Playback& playback, RlvResult result) {
    if (result != rlvEnd) logDataFault(playback.name, 0, "", rlvErrorText(result));
}

void movieFinish() {
    if (const auto playback = std::exchange(movies->playing, nullptr))
        debugPrint("Frames %d, dropped %d\n", playback->player.framesShown(),
                   playback->player.framesDropped());
}

int movieOpen(int window, std::string_view fileName, std::optional<Rect> place) {
    if (movies->playing) return 1;
    movies->frame.clear();
    movies->shownAt = place.value_or(Rect{});
    auto playback = std::make_unique<Playback>();
    playback->file = fileOpen(fileName, "rb");
    if (!playback->file) {
        logMissing("movie", fileName);
        return 1;
    }
    playback->name = fileName;
    playback->window = winsysWindowFind(window);
    playback->given = place;
    if (has(movieSubtitled)) playback->subtitles = readSubtitles(fileName);

    const bool direct = has(movieDirect | movieCentered) && playback->window;
    const int x = direct ? playback->window->rect.x1 + movies->shownAt.x1 : 0;
    const int y = direct ? playback->window->rect.y1 + movies->shownAt.y1 : 0;
    const auto read = [file = playback->file.get()](std::span<uint8_t> to) {
        return dbfRead(to.data(), 1, to.size(), file);
    };
    const RlvResult result = playback->player.PrepMovie({.read = read,
                                                         .showFrame = showFrame,
                                                         .setPalette = setPalette,
                                                         .narrowed = direct && has(movieStretched),
                                                         .sound = movies->soundOn,
                                                         .attenuation = movies->attenuation},
                                                        x, y, 0);
    if (result != 0) tellFailure(*playback, result);
    playback->mustEnd = result != 0;
    movies->playing = std::move(playback);
    return 0;
}

}  // namespace

void movieInit() {
    movies->soundOn = sfxGetSetting(sfxSoundEnabled) != 0;
    movieSetVolume(sfxGetSetting(sfxMovieVolume));
}

void movieShutdown() {
    movieFinish();
    movies->frame = {};
}

void movieSetOptions(int subtitleFont) { movies->subtitleFont = subtitleFont; }

void movieSetNameHook(std::function<std::string(std::string_view)> hook) {
    movies->subtitleName = std::move(hook);
}

void movieSetSoundOn(bool on) {
    movies->soundOn = on;
    if (!on && movies->playing) movies->playing->player.rlvSetSoundOff();
}

void movieSetVolume(int volume) {
    movies->attenuation = soundVolumeToAttenuation(volume);
    if (movies->playing) movies->playing->player.rlvSetVolume(movies->attenuation);
}

void movieSetFlags(int flags) { movies->flags = flags; }

int moviePlayInWindow(int window, std::string_view fileName) {
    return movieOpen(window, fileName, {});
}

int moviePlayInRect(int window, std::string_view fileName, int x, int y, int width, int height) {
    return movieOpen(window, fileName, rectOf(x, y, width, height));
}

void movieStep() {
    if (!movies->playing) return;
    Playback& playback = *movies->playing;
    if (playback.mustEnd) return movieFinish();
    if (!playback.player.frameIsDue()) return;
    if (const RlvResult result = playback.player.StepMovie()) {
        tellFailure(playback, result);
        return movieFinish();
    }
    drawDueSubtitles(playback);
}

bool movieIsPlaying() { return movies->playing != nullptr; }

void movieRequestStop() {
    if (movies->playing) movies->playing->mustEnd = true;
}

std::optional<MovieLastFrame> movieGetFrameInfo() {
    if (movies->frame.empty()) return {};
    const Rect& at = movies->shownAt;
    return MovieLastFrame{movies->frame, movies->frameWidth, movies->frameHeight, at.x1,
                          at.y1,         at.width(),         at.height()};
}

void movieSetDrawHook(std::function<void(const MovieFrame&)> hook) {
    movies->drawHook = std::move(hook);
}
