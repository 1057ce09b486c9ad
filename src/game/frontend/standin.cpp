// Bodies that let the game run until menus, options, movies and music are there.
#include "base/state.h"
#include "game/ai/core/difficulty.h"
#include "game/frontend/menu.h"
#include "game/frontend/movie.h"
#include "game/frontend/options.h"
#include "game/frontend/pointer.h"
#include "game/picture/images.h"
#include "game/sound/music.h"
#include "Wbx/mouse.h"

namespace {

struct Options {
    int musicVolume = 0x7fff;
};
ProgramState<Options> options;

}  // namespace

void feLoadMainButtons() {}
bool feMainMenuActive() { return false; }
void feShutdown() {}

void mouseShow() { mouseShowCursor(); }
void mouseHide() { mouseHideCursor(); }
bool mouseLoadShape(std::string_view picture, int hotX, int hotY) {
    static ProgramState<Image> shown;  // the pointer keeps looking at it
    Image image = imageLoadRemapped(picture);
    if (!image) return false;
    mouseSetShape(nullptr, 0, 0, 0, 0, 0, 0);
    *shown = std::move(image);
    return mouseSetShape(shown->pixels.data(), shown->width, shown->height, shown->width, hotX,
                         hotY, 0) == 0;
}
void mouseAnimate() {}
void mouseResetSpeed() { mouseSetSensitivity(1); }
void mouseSetPathHook(std::function<std::string(std::string_view)>) {}
void mouseShutdown() {}

void optionsSetDifficulty(uint32_t bit) {
    optionValues().flags = (optionValues().flags & ~(optionEasy | optionMedium | optionHard)) | bit;
    SetAIDifficulty(bit == optionMedium ? 1 : bit == optionHard ? 2 : 0);
}
void optionsSetEfxVolume(int) {}
void optionsPressDefaultButton(int) {}

void movieInit(int) {}
void movieShutdown() {}
void movieSetOptions(int) {}
void movieSetNameHook(std::function<std::string(std::string_view)>) {}
void mediaSetFileHook(std::function<std::string(std::string_view)>) {}
void movieSetSoundOn(bool) {}
void movieSetVolume(int) {}
void movieSetFlags(int) {}
int moviePlayInWindow(int, std::string_view) { return 1; }
int moviePlayInRect(int, std::string_view, int, int, int, int) { return 1; }
int movieStep() { return 0; }
bool movieIsPlaying() { return false; }
void movieRequestStop() {}
void movieSetDrawHook(std::function<void(const MovieFrame&)>) {}
std::span<const uint16_t> movieFrameBuffer() { return {}; }
void movieSpriteReset() {}
void movieSpritesDraw() {}
void movieSpritesDrawClip(const Rect&) {}
void movieSpritesRefresh() {}
void movieSpritesFree() {}

void musicInit() {}
void musicShutdown() {}
int musicLoadList(std::string_view) { return 0; }
int musicPlaySong(int) { return 1; }
int musicSelectSong(int) { return 1; }
int musicStopSong() { return 1; }
void musicFadeOut(int) {}
int musicGetVolume() { return options->musicVolume; }
int musicSetVolume(int volume) {
    options->musicVolume = volume;
    return 0;
}
void musicUpdate() {}

void feMainMenuSetProcs(ScriptProgram*, std::span<const int, 5>, int, int) {}
std::string quickBattleGetShip(int, int) { return {}; }
std::string quickBattleGetSystem() { return {}; }
float quickBattleGetCoord(int) { return 0; }
int feTeamHandleFirst() { return 0; }
int feTeamHandleSecond() { return 0; }
