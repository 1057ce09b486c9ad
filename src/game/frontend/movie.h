// Movies in windows, and small movies that lie over the view.
#pragma once

#include "Wbx/rects.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include "game/core/paths.h"
#include "Wbx/handle.h"

void movieInit(int videoMode);
void movieShutdown();
void movieSetOptions(int options);
void movieSetNameHook(std::function<std::string(std::string_view name)> hook);
void mediaSetFileHook(std::function<std::string(std::string_view name)> hook);
void movieSetSoundOn(bool on);
void movieSetVolume(int volume);  // 0 to 32767

void movieSetFlags(int flags);                                 // for the next movie
int moviePlayInWindow(int window, std::string_view fileName);  // 0 when it started
int moviePlayInRect(int window, std::string_view fileName, int x, int y, int width, int height);
int movieStep();
bool movieIsPlaying();
void movieRequestStop();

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
// Gets each frame in place of the screen; null: the screen again.
void movieSetDrawHook(std::function<void(const MovieFrame& frame)> hook);

// The frame in 16-bit colours, 640 pixels a row; the 3D library takes scaled spans from it.
std::span<const uint16_t> movieFrameBuffer();

struct MovieSprite;
void movieSpriteFree(MovieSprite* sprite);
using MovieSpritePtr = Handle<MovieSprite, movieSpriteFree>;
MovieSpritePtr movieSpriteCreate(const GamePath& movie, const GamePath& alpha, int x, int y,
                                 int priority, int framesPerSecond, int window);
void movieSpriteOpen(MovieSprite* sprite, const GamePath& movie, const GamePath& alpha);
// Asked in every frame after its end: whether it stays.
void movieSpriteSetTest(MovieSprite* sprite, std::function<bool()> stays);
void movieSpriteRemove(MovieSprite* sprite);
void movieSpritesResetRate();
void movieSpriteReset();
void movieSpritesDraw();
void movieSpritesDrawClip(const Rect& view);
void movieSpritesRefresh();
void movieSpritesFree();
