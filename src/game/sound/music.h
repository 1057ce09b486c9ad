// The music: songs that are cut into parts, played one after another through one stream.
//
// When another song is selected, the change comes at the end of a part: by that part's jump to the
// other song, or through its tag, a short piece in between. See jumplist.h for the files.
#pragma once

#include <functional>
#include <string>
#include <string_view>

enum MusicResult : int {
    musicDone = 0,
    musicNotInitialized = 1,
    musicNoSongs = 2,
    musicNothingPlays = 3,
    musicNoSound = 5,
};

void musicInit();
void musicShutdown();
void musicEnable(bool enabled);
void mediaSetFileHook(std::function<std::string(std::string_view name)> hook);
// With its folder. The song that was selected last, if it hasn't ended, plays again.
int musicLoadList(std::string_view fileName);

int musicPlaySong(int song);    // at once, from its first part
int musicSelectSong(int song);  // the number of songs means none
int musicStopSong();
void musicFadeOut(int milliseconds);
int musicCurrentSong();  // -1: none
void musicUpdate();      // once a frame: starts a song that was selected while the last one ended

int musicGetVolume();
void musicSetVolume(int volume);  // 0 to 32767
