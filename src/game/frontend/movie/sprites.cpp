#include "game/frontend/movie/sprites.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "engine3d/backbuffer.h"
#include "engine3d/renderer.h"
#include "game/core/files.h"
#include "game/core/frametime.h"
#include "game/core/options.h"
#include "game/frontend/movie/records.h"
#include "game/screen/windowimages.h"
#include "Wbx/windows.h"

#include <algorithm>
#include <utility>

namespace {

constexpr size_t mostSprites = 16;
constexpr int usualRate = 10, firstWaitMs = 100;

// A movie and its masks in memory. It stands at its first frame once it is loaded.
class Reel {
public:
    static std::unique_ptr<Reel> load(const GamePath& movie, const GamePath& alpha) {
        auto movieBytes = fileLoadWhole(movie), alphaBytes = fileLoadWhole(alpha);
        if (!movieBytes || !alphaBytes) {
            logMissing("movie", movieBytes ? alpha : movie);
            return nullptr;
        }
        auto reel = std::make_unique<Reel>();
        reel->movie_ = std::move(*movieBytes);
        reel->alpha_ = std::move(*alphaBytes);
        if (reel->open()) return reel;
        logDataFault(movie, 0, "", "the movie or its mask is damaged, or they differ in size");
        return nullptr;
    }

    // False at the end, or at damage: the last good frame stays.
    bool step() {
        if (stream_.rlvStreamStep() != 0) return false;
        const RlvPicture& picture = stream_.picture();
        if (picture.width() != width || picture.height() != height) return false;
        pixels = picture.indices();
        const size_t length = masks_.u32be();
        mask = masks_.bytes(std::min(length, masks_.remaining()));
        return true;
    }

    int width = 0, height = 0;
    Bytes pixels;
    RlvBytes mask;

private:
    bool open() {
        masks_ = ByteReader(alpha_);
        if (masks_.text(4) != "MRA0") return false;
        masks_.skip(8);
        width = masks_.u16be();
        height = masks_.u16be();
        return !masks_.failed() && stream_.rlvStreamOpen(rlvReadFrom(movie_)) && step();
    }

    Bytes movie_, alpha_;
    RlvStream stream_;
    ByteReader masks_{{}};
};

}  // namespace

struct MovieSprite : Referable {
    std::unique_ptr<Reel> reel;
    Ref<WinsysWindow> window;
    Rect rect, lastClip;  // in the window
    int priority = 0, rate = usualRate;
    int64_t waitedMs = firstWaitMs;
    Bytes background;   // empty until it is drawn
    bool fresh = true;  // its reel's first frame is still to be shown
    bool ended = false, asked = false, removed = false, changed = false;
    std::function<bool()> stays;
};

namespace {

struct Sprites {
    std::vector<MovieSprite*> list;  // by rising priority
};
ProgramState<Sprites> sprites;

bool enlist(MovieSprite* sprite) {
    auto& list = sprites->list;
    if (std::ranges::find(list, sprite) != list.end()) return true;
    if (list.size() == mostSprites) return false;
    list.insert(std::ranges::lower_bound(list, sprite->priority, {}, &MovieSprite::priority),
                sprite);
    return true;
}

ImageTarget windowOf(const MovieSprite& sprite) {
    WinsysWindow* const window = sprite.window.get();
    if (!window || !winsysWindowGetBuffer(window->id)) return {nullptr, 0, 0};
    return {winsysWindowGetBuffer(window->id), window->width, window->height};
}

// Puts a part of a picture of the sprite's size into its window.
void put(const MovieSprite& sprite, const Bytes& picture, const Rect& part) {
    const ImageTarget window = windowOf(sprite);
    if (!window.first || picture.empty()) return;
    const int pitch = sprite.rect.width();
    const uint8_t* const first =
        picture.data() + (part.y1 - sprite.rect.y1) * pitch + (part.x1 - sprite.rect.x1);
    imageCopyCut({first, part.width(), part.height(), pitch}, window, part.x1, part.y1);
}

void blendIntoWindow(MovieSprite& sprite, const Rect& part) {
    const Reel& reel = *sprite.reel;
    Bytes picture = sprite.background;
    imageRleDecode(reel.pixels.data(), reel.width, reel.height, reel.width,
                   sprite.background.data(), reel.mask, picture.data(), reel.width);
    put(sprite, picture, part);
    sprite.changed = true;
}

void draw(MovieSprite& sprite) {
    const ImageTarget window = windowOf(sprite);
    if (!window.first) return;
    const Rect& rect = sprite.rect;
    put(sprite, sprite.background, rect);
    sprite.background.resize(sprite.reel->pixels.size());
    imageCopyCut({window.first, window.width, window.height, window.width},
                 {sprite.background.data(), rect.width(), rect.height()}, -rect.x1, -rect.y1);
    blendIntoWindow(sprite, rect);
}

void refresh(const MovieSprite& sprite) {
    if (!sprite.window) return;
    for (const Rect& strip : rectDifference(sprite.rect, sprite.lastClip))
        winsysWindowDrawRect(sprite.window->id, strip);
}

void step(MovieSprite& sprite) {
    if (!optionsFlagTest(optionMovieSprite) || sprite.removed || sprite.ended) return;
    sprite.waitedMs += mainGetFrameTimeMs();
    int64_t due = sprite.rate * sprite.waitedMs / 1000;
    if (due <= 0) return;
    sprite.waitedMs -= due * 1000 / sprite.rate;
    if (std::exchange(sprite.fresh, false)) --due;
    for (; due > 0 && !sprite.ended; --due) sprite.ended = !sprite.reel->step();
    draw(sprite);
}

void vanish(MovieSprite& sprite) {
    put(sprite, std::exchange(sprite.background, {}), sprite.rect);
    refresh(sprite);
    std::erase(sprites->list, &sprite);
}

}  // namespace

MovieSpritePtr movieSpriteCreate(const GamePath& movie, const GamePath& alpha, int x, int y,
                                 int priority, int framesPerSecond, int window) {
    MovieSpritePtr sprite(new MovieSprite);
    sprite->reel = Reel::load(movie, alpha);
    sprite->priority = priority;
    if (!sprite->reel || !enlist(sprite.get())) return {};
    sprite->window = winsysWindowFind(window);
    sprite->rect = rectOf(x, y, sprite->reel->width, sprite->reel->height);
    sprite->rate = framesPerSecond == -1 ? usualRate : framesPerSecond;
    return sprite;
}

void movieSpriteOpen(MovieSprite* sprite, const GamePath& movie, const GamePath& alpha) {
    if (!sprite || !enlist(sprite)) return;
    sprite->asked = false;
    std::unique_ptr<Reel> reel = Reel::load(movie, alpha);
    if (!reel) return;
    if (reel->width != sprite->reel->width || reel->height != sprite->reel->height)
        return logDataFault(movie, 0, "", "Chained movie not same size!!!!");
    sprite->reel = std::move(reel);
    sprite->ended = sprite->removed = sprite->fresh = false;
    draw(*sprite);
}

void movieSpriteSetTest(MovieSprite* sprite, std::function<bool()> stays) {
    if (sprite) sprite->stays = std::move(stays);
}

void movieSpriteRemove(MovieSprite* sprite) {
    if (sprite) sprite->removed = true;
}

void movieSpriteFree(MovieSprite* sprite) {
    std::erase(sprites->list, sprite);
    delete sprite;
}

void movieSpritesDraw() {
    const std::vector<Ref<MovieSprite>> all(sprites->list.begin(), sprites->list.end());
    for (const Ref<MovieSprite>& sprite : all) {
        if (!sprite) continue;
        if (!sprite->ended || std::exchange(sprite->asked, true)) {
            step(*sprite);
            continue;
        }
        const std::function<bool()> stays = sprite->stays;
        if (!(stays && stays()) && sprite) vanish(*sprite);
    }
}

void movieSpritesDrawClip(const Rect& view) {
    for (MovieSprite* const sprite : sprites->list) {
        const Rect& rect = sprite->rect;
        Rect part;
        if (sprite->background.empty() || rectIntersect(rect, view, part) != 0) continue;
        if (!d3d_IsActive()) {
            blendIntoWindow(*sprite, part);
            continue;
        }
        d3d_BlitMovieSprite(sprite->reel->pixels.data(), rect.width(), rect.x1, rect.y1,
                            sprite->reel->mask, part.x1 - rect.x1, part.y1 - rect.y1,
                            part.x2 - rect.x1, part.y2 + 1 - rect.y1);
        sprite->lastClip = part;
    }
}

void movieSpritesRefresh() {
    for (MovieSprite* const sprite : sprites->list)
        if (std::exchange(sprite->changed, false)) refresh(*sprite);
}

void movieSpritesResetRate() {
    for (MovieSprite* const sprite : sprites->list)
        sprite->waitedMs = sprite->rate != 0 ? 1000 / sprite->rate : firstWaitMs;
}

void movieSpritesFree() { sprites->list.clear(); }
