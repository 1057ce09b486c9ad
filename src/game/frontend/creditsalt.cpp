#include "game/frontend/creditsalt.h"

#include "base/random.h"
#include "base/text.h"
#include "game/core/clock.h"
#include "game/core/debug.h"
#include "game/core/gamestate.h"
#include "game/frontend/credits.h"
#include "game/frontend/options.h"
#include "game/frontend/picturescreen.h"
#include "game/picture/flic.h"
#include "game/picture/images.h"
#include "game/screen/namedwindows.h"
#include "game/screen/screeninput.h"
#include "game/script/interpret.h"
#include "game/sound/music.h"
#include "platform/window.h"
#include "Wbx/color.h"
#include "Wbx/font.h"
#include "Wbx/input.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr double secondsPerPicture = 30;
constexpr size_t dissolvePixels = 3000, dissolveStride = 296323;
constexpr int lineGap = 2;

int colorOf(std::string_view value) {
    const auto parts = textSplit(value, ',');
    int color = 0;
    for (size_t i = 0; i < 3; ++i)
        color = color << 5 | (i < parts.size() ? std::clamp(textLeadingInt(parts[i]), 0, 31) : 0);
    return color;
}

// Takes a line's settings off its front and into the style; gives the rest after them.
double readSettings(std::string_view& line, CreditsStyle& style) {
    const size_t end = line.starts_with('@') ? line.find('@', 1) : line.npos;
    if (end == line.npos) return 0;
    double hold = 0;
    for (const std::string_view entry : textSplit(line.substr(1, end - 1), '#')) {
        const size_t colon = entry.find(':');
        if (colon == entry.npos) continue;
        const std::string_view key = entry.substr(0, colon), value = entry.substr(colon + 1);
        if (key == "clr") style.color = colorOf(value);
        if (key == "fon") style.font = textLeadingInt(value);
        if (key == "jfy")
            style.justify = value == "rgt"   ? CreditsJustify::right
                            : value == "ctr" ? CreditsJustify::centre
                                             : CreditsJustify::left;
        if (key == "hld") hold = textLeadingInt(value);
    }
    line.remove_prefix(end + 1);
    return hold;
}

int shifted(int x, int width, int textWidth, CreditsJustify justify) {
    if (justify == CreditsJustify::left) return x;
    return justify == CreditsJustify::right ? x + width - textWidth : x + (width - textWidth) / 2;
}

struct Slide {
    Image picture;
    ImagePalette palette;
};

bool loadSlide(const std::string& name, Slide& slide) {
    slide.picture = imageLoad(name);
    slide.palette = imageGetPalette();
    if (!slide.picture) std::printf("Couldn't find file %s\n", name.c_str());
    return static_cast<bool>(slide.picture);
}

void shuffle(std::vector<std::string>& names) {
    DecorRandom random(static_cast<uint32_t>(clockGetGameTimeMs()));
    for (std::string& name : names)
        std::swap(name, names[static_cast<size_t>(random.next()) % names.size()]);
}

// The show's state between two passes of its loop.
class Show {
public:
    Show(PictureScreen& screen, std::vector<std::string> pictures, CreditsScroll scroll, int song,
         int songCount)
        : screen_(screen),
          pictures_(std::move(pictures)),
          scroll_(std::move(scroll)),
          song_(song),
          songCount_(songCount),
          volume_(musicGetVolume()) {}
    ~Show() { musicSetVolume(volume_); }

    bool run() {
        Slide slide;
        if (!loadSlide(pictures_[0], slide)) return false;
        base_ = slide.picture;
        screen_.setPicture(base_, slide.palette);
        screen_.showAtOnce();
        debugPrint("Music play returned %d\n", musicPlaySong(song_));
        double before = clockGetRealTime(), changeAt = before + secondsPerPicture;
        for (; !mainQuitRequested(); frameWait()) {
            if (nwinPollInput() == keyEscape) return true;
            const double now = clockGetRealTime();
            if (now >= changeAt && pictures_.size() > 1) {
                if (next_.pixels.empty() && !startDissolve()) return false;
                if (dissolve()) changeAt = now + secondsPerPicture;
            }
            copyPicture();
            if (creditsAltDrawLine(nwinGetWbxId(), scroll_, (now - before) * 1000)) return true;
            nwinRefresh();
            before = now;
        }
        return true;
    }

private:
    void copyPicture() {
        const NamedWindow* const window = nwinCurrentWindow();
        uint8_t* const to = nwinGetBuffer();
        if (!window || !to) return;
        for (int y = 0; y < std::min(base_.height, window->height); ++y)
            std::copy_n(base_.pixels.data() + y * base_.width, std::min(base_.width, window->width),
                        to + y * window->width);
    }

    // The next picture, in the colours and the size of the first.
    bool startDissolve() {
        current_ = (current_ + 1) % pictures_.size();
        Slide slide;
        if (!loadSlide(pictures_[current_], slide)) return false;
        imageRemapToPalette(slide.picture.pixels, slide.palette);
        next_ = std::move(slide.picture);
        next_.pixels.resize(base_.pixels.size());
        done_ = 0;
        return true;
    }

    // A step of it; true when the next picture is complete, and the next song plays.
    bool dissolve() {
        const size_t size = base_.pixels.size();
        for (size_t i = 0; i < dissolvePixels && done_ < size; ++i, ++done_) {
            const size_t at = done_ * dissolveStride % size;
            base_.pixels[at] = next_.pixels[at];
        }
        musicSetVolume(static_cast<int>(
            volume_ * (1 - static_cast<double>(done_) / static_cast<double>(size))));
        if (done_ < size) return false;
        base_.pixels = std::move(next_.pixels);
        next_ = {};
        song_ = songCount_ > 0 ? (song_ + 1) % songCount_ : song_;
        musicSetVolume(volume_);
        musicPlaySong(song_);
        return true;
    }

    PictureScreen& screen_;
    std::vector<std::string> pictures_;
    CreditsScroll scroll_;
    int song_, songCount_, volume_;
    Image base_, next_;
    size_t current_ = 0, done_ = 0;
};

}  // namespace

int creditsAltLayout(int window, std::string_view text, int x, int y, int width, int color,
                     CreditsJustify justify) {
    const int height = winsysWindowGetHeight(window);
    if (y + fontCurrent().lineHeight() <= 0) return -1;
    if (y >= height) return 1;

    struct Halves {
        char mark;
        CreditsJustify left, right;
    };
    constexpr Halves halves[] = {{'|', CreditsJustify::left, CreditsJustify::right},
                                 {'^', CreditsJustify::right, CreditsJustify::left},
                                 {'~', CreditsJustify::centre, CreditsJustify::centre}};
    for (const Halves& one : halves) {
        const size_t mark = text.find(one.mark);
        if (mark == text.npos) continue;
        creditsAltLayout(window, text.substr(0, mark), x, y, width / 2, color, one.left);
        creditsAltLayout(window, text.substr(mark + 1), x + width / 2, y, width / 2, color,
                         one.right);
        return 0;
    }
    const int windowWidth = winsysWindowGetWidth(window);
    uint8_t* const buffer = winsysWindowGetBuffer(window);
    if (!buffer) return 0;
    fontCurrent().print({.pixels = buffer,
                         .width = windowWidth,
                         .height = height,
                         .pitch = windowWidth,
                         .x = shifted(x, width, fontCurrent().stringWidth(text), justify),
                         .y = y},
                        text, width, colorRgb15ToIndex(color));
    return 0;
}

bool creditsAltDrawLine(int window, CreditsScroll& scroll, double elapsedMs) {
    const int fontBefore = fontGetCurrent();
    const int width = winsysWindowGetWidth(window);
    CreditsStyle style = scroll.style;
    double y = scroll.y;
    for (size_t i = scroll.first; i < scroll.lines.size(); ++i) {
        std::string_view line = scroll.lines[i];
        const double hold = readSettings(line, style);
        if (hold > 0 && scroll.holdMs <= 0 &&
            (scroll.heldLine == SIZE_MAX || i > scroll.heldLine)) {
            scroll.holdMs = hold;
            scroll.heldLine = i;
        }
        fontSelect(style.font);
        const int place = creditsAltLayout(window, line, 0, static_cast<int>(y), width, style.color,
                                           style.justify);
        if (place > 0) break;
        y += fontCurrent().lineHeight() + lineGap;
        if (place < 0) {  // its settings become those that the next first line begins with
            scroll.style = style;
            scroll.first = i + 1;
            scroll.y = y;
        }
    }
    fontSelect(fontBefore);
    if (scroll.holdMs > 0)
        scroll.holdMs -= elapsedMs;
    else
        scroll.y -= scroll.speed * elapsedMs / 1000;
    return scroll.first >= scroll.lines.size();
}

bool creditsAltRun(int song, std::string_view folder, std::string_view textList,
                   std::string_view pictureList, int songCount) {
    const std::string path = std::string(folder) + "\\";
    const auto readList = [&path](std::string_view name) {
        auto lines = creditsReadLines(path + std::string(name));
        if (lines.empty())
            std::printf("Couldn't find file %s%.*s\n", path.c_str(), int(name.size()), name.data());
        return lines;
    };
    std::vector<std::string> pictures = readList(pictureList);
    CreditsScroll scroll;
    scroll.lines = readList(textList);
    if (pictures.empty() || scroll.lines.empty()) return false;
    shuffle(pictures);

    const CreditsStandstill standstill;
    bool complete;
    {
        PictureScreen screen("credits window");
        scroll.y = nwinGetHeight();
        complete = Show(screen, std::move(pictures), std::move(scroll), song, songCount).run();
    }
    musicStopSong();
    return complete;
}
