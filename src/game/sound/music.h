// The game's songs.
#pragma once

#include <string_view>

void musicInit();
void musicShutdown();
int musicLoadList(std::string_view fileName);
int musicPlaySong(int song);  // 0 when it plays
int musicSelectSong(int song);
int musicStopSong();
void musicFadeOut(int milliseconds);
int musicGetVolume();
int musicSetVolume(int volume);
void musicUpdate();
