#include "game/frontend/pointer.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/picture/images.h"
#include "game/screen/mousetarget.h"
#include "platform/clock.h"
#include "Wbx/mouse.h"

#include <algorithm>
#include <optional>

namespace {

constexpr size_t cacheSize = 32;
constexpr int mostFrames = 255;
constexpr double longestCycle = 3600;  // seconds

struct Frame {
    Image picture;
    ImagePalette palette;
    int hotX, hotY;
};

struct Pointer {
    std::string name, secondName;  // what it was loaded from, and the file that named that
    std::vector<Frame> frames;     // never empty
    bool animated = false;
    uint64_t frameMs = 0, due = 0;
    int frame = 0, target = 0, direction = 1;

    int count() const { return int(frames.size()); }
};
using PointerPtr = std::shared_ptr<Pointer>;

struct Pointers {
    std::vector<PointerPtr> cache;  // the oldest first
    PointerPtr current;
    std::vector<uint8_t> shown;  // the window system keeps looking at it
    std::function<std::string(std::string_view)> mapPath;
};
ProgramState<Pointers> pointers;

GamePath pathOf(std::string_view name) {
    return GamePath(pointers->mapPath ? pointers->mapPath(name) : std::string(name));
}

PointerPtr mouseCacheFind(std::string_view name) {
    for (const PointerPtr& known : pointers->cache)
        if (isScreenName(known->name, name) || isScreenName(known->secondName, name)) return known;
    return nullptr;
}

PointerPtr mouseCacheAdd(Pointer pointer, std::string_view name) {
    pointer.name = pointer.secondName = screenName(name);
    if (pointers->cache.size() == cacheSize) pointers->cache.erase(pointers->cache.begin());
    return pointers->cache.emplace_back(std::make_shared<Pointer>(std::move(pointer)));
}

void show(const PointerPtr& pointer) {
    pointers->current = pointer;
    const Frame& frame = pointer->frames[size_t(pointer->frame)];
    const Image& picture = frame.picture;
    std::vector<uint8_t> pixels = picture.pixels;
    imageRemapToPalette(pixels, frame.palette);
    if (mouseSetShape(pixels.data(), picture.width, picture.height, picture.width, frame.hotX,
                      frame.hotY, 0) == 0)
        pointers->shown = std::move(pixels);
}

// --- Files

std::optional<Frame> loadFrame(std::string_view picture, int hotX, int hotY) {
    Image image = imageLoad(pathOf(picture));
    if (!image || image.pixels.empty()) return std::nullopt;
    const auto within = [](int hot) { return std::clamp(hot, -4096, 4096); };
    return Frame{std::move(image), imageGetPalette(), within(hotX), within(hotY)};
}

PointerPtr stillPointer(std::string_view picture, int hotX, int hotY) {
    if (PointerPtr known = mouseCacheFind(picture)) return known;
    auto frame = loadFrame(picture, hotX, hotY);
    if (!frame) return nullptr;
    Pointer pointer;
    pointer.frames.push_back(std::move(*frame));
    return mouseCacheAdd(std::move(pointer), picture);
}

struct FrameLine {
    std::string_view picture;
    int hotX, hotY;
};

std::optional<FrameLine> parseFrame(std::string_view file, std::string_view line) {
    const auto words = textTokens(line, " \t");
    if (words.size() >= 2)
        return FrameLine{words[0], textLeadingInt(words[1]),
                         words.size() > 2 ? textLeadingInt(words[2]) : 0};
    logDataFault(file, 0, line, "a picture and its hot spot are expected");
    return std::nullopt;
}

// From the line after "anim" on.
PointerPtr loadAnimation(std::string_view name, std::span<const std::string_view> lines) {
    const auto head = textTokens(lines.empty() ? "" : lines[0], " \t");
    const int count = head.empty() ? 0 : textLeadingInt(head[0]);
    if (count < 1 || count > mostFrames) {
        logDataFault(name, 2, "", "a pointer has 1 to 255 frames");
        return nullptr;
    }
    lines = lines.subspan(1, std::min(size_t(count), lines.size() - 1));
    if (std::ssize(lines) < count) logDataFault(name, 0, "", "not enough frames");

    Pointer pointer;
    pointer.animated = true;
    for (const std::string_view text : lines) {
        const auto line = parseFrame(name, text);
        if (!line) return nullptr;
        if (auto frame = loadFrame(line->picture, line->hotX, line->hotY))
            pointer.frames.push_back(std::move(*frame));
    }
    if (pointer.frames.empty()) return nullptr;
    const double seconds = head.size() > 1 ? textLeadingDouble(head[1]) : 0;
    pointer.frameMs = seconds > 0 ? uint64_t(std::min(seconds, longestCycle) * 1000 / count) : 0;
    return mouseCacheAdd(std::move(pointer), name);
}

PointerPtr loadFile(std::string_view name) {
    const auto bytes = fileLoadWhole(pathOf(name));
    if (!bytes) {
        logMissing("pointer", name);
        return nullptr;
    }
    const std::string text(bytes->begin(), bytes->end());
    const auto lines = textTokens(text, "\r\n");
    if (lines.empty()) return nullptr;
    if (textEqualNoCase(textTrim(lines[0]), "anim"))
        return loadAnimation(name, std::span(lines).subspan(1));
    const auto line = parseFrame(name, lines[0]);
    return line ? stillPointer(line->picture, line->hotX, line->hotY) : nullptr;
}

PointerPtr findOrLoad(std::string_view name) {
    if (PointerPtr known = mouseCacheFind(name)) return known;
    PointerPtr loaded = textEndsNoCase(name, ".mou") ? stillPointer(name, 0, 0) : loadFile(name);
    if (loaded) loaded->secondName = screenName(name);
    return loaded;
}

// The shorter way round the ring.
int directionTo(const Pointer& pointer) {
    const int ahead = pointer.target - pointer.frame;
    if (ahead >= 0) return ahead < pointer.count() - ahead ? 1 : -1;
    return -ahead < pointer.count() + ahead ? -1 : 1;
}

}  // namespace

void mouseShow() { mouseShowCursor(); }

void mouseHide() { mouseHideCursor(); }

bool mouseSetPointer(std::string_view name) {
    const PointerPtr pointer = findOrLoad(name);
    if (!pointer) return false;
    pointer->frame = pointer->target = 0;
    show(pointer);
    return true;
}

bool mouseSetFrame(std::string_view name, int frame) {
    const PointerPtr pointer = findOrLoad(name);
    if (!pointer) return false;
    pointer->target = std::clamp(frame, 0, pointer->count() - 1);
    pointer->direction = directionTo(*pointer);
    pointer->due = tickCount64();
    if (pointer != pointers->current || !pointer->animated) show(pointer);
    return true;
}

bool mouseLoadShape(std::string_view picture, int hotX, int hotY) {
    const PointerPtr pointer = stillPointer(picture, hotX, hotY);
    if (pointer) show(pointer);
    return pointer != nullptr;
}

void mouseAnimate() {
    const PointerPtr pointer = pointers->current;
    if (!pointer || pointer->frame == pointer->target || tickCount64() < pointer->due) return;
    pointer->due = tickCount64() + pointer->frameMs;
    pointer->frame = (pointer->frame + pointer->direction + pointer->count()) % pointer->count();
    show(pointer);
}

void mouseRefresh() {
    if (const PointerPtr pointer = pointers->current) show(pointer);
}

void mouseResetSpeed() { mouseSetSensitivity(1); }

void mouseSetPathHook(std::function<std::string(std::string_view)> hook) {
    pointers->mapPath = std::move(hook);
}

void mouseShutdown() {
    if (pointers->current) mouseSetShape(nullptr, 0, 0, 0, 0, 0, 0);
    pointers->cache.clear();
    pointers->current.reset();
    pointers->shown.clear();
}
