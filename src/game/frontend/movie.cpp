#include "game/frontend/movie.h"

#include "base/notyet.h"

void movieInit(int) { NOT_YET(); }

void movieShutdown() { NOT_YET(); }

void movieSetOptions(int) { NOT_YET(); }

void movieSetNameHook(std::function<std::string(std::string_view)>) { NOT_YET(); }

void mediaSetFileHook(std::function<std::string(std::string_view)>) { NOT_YET(); }

void movieSetSoundOn(bool) { NOT_YET(); }

void movieSetVolume(int) { NOT_YET(); }

void movieSetFlags(int) { NOT_YET(); }

int moviePlayInWindow(int, std::string_view) {
    NOT_YET();
    return 1;
}

int moviePlayInRect(int, std::string_view, int, int, int, int) {
    NOT_YET();
    return 1;
}

int movieStep() {
    NOT_YET();
    return 0;
}

bool movieIsPlaying() {
    NOT_YET();
    return false;
}

void movieRequestStop() { NOT_YET(); }

void movieSetDrawHook(std::function<void(const MovieFrame&)>) { NOT_YET(); }

std::span<const uint16_t> movieFrameBuffer() {
    NOT_YET();
    return {};
}

void movieSpriteReset() { NOT_YET(); }

void movieSpritesDraw() { NOT_YET(); }

void movieSpritesDrawClip(const Rect&) { NOT_YET(); }

void movieSpritesRefresh() { NOT_YET(); }

void movieSpritesFree() { NOT_YET(); }

void movieSpriteFree(MovieSprite*) { NOT_YET(); }

MovieSpritePtr movieSpriteCreate(const GamePath&, const GamePath&, int, int, int, int, int) {
    NOT_YET();
    return {};
}

void movieSpriteOpen(MovieSprite*, const GamePath&, const GamePath&) { NOT_YET(); }

void movieSpriteSetTest(MovieSprite*, std::function<bool()>) { NOT_YET(); }

void movieSpriteRemove(MovieSprite*) { NOT_YET(); }

void movieSpritesResetRate() { NOT_YET(); }

std::optional<MovieLastFrame> movieGetFrameInfo() {
    NOT_YET();
    return {};
}
