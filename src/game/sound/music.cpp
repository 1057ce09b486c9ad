#include "game/sound/music.h"

#include "base/notyet.h"
#include "base/state.h"

namespace {

struct Music {
    int volume = 0x7fff;
};
ProgramState<Music> music;

}  // namespace

void musicInit() { NOT_YET(); }

void musicShutdown() { NOT_YET(); }

int musicLoadList(std::string_view) {
    NOT_YET();
    return 0;
}

int musicPlaySong(int) {
    NOT_YET();
    return 1;
}

int musicSelectSong(int) {
    NOT_YET();
    return 1;
}

int musicStopSong() {
    NOT_YET();
    return 1;
}

void musicFadeOut(int) { NOT_YET(); }

int musicGetVolume() { return music->volume; }

int musicSetVolume(int volume) {
    music->volume = volume;
    return 0;
}

void musicUpdate() { NOT_YET(); }
