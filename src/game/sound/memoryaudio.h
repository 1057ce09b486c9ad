// Compressed sounds whose whole file lies in memory: playing them never touches the disk.
#pragma once

#include "game/sound/soundlib.h"

#include <cstdint>
#include <span>
#include <string_view>

// Hooks for a sound that opens the file by its name and keeps it as long as it lives.
SoundIoHooks sfxCompressedHooks();

// The same for data that somebody else keeps. -1 when it can't be decoded.
intptr_t sfxCompressedOpenData(std::span<const uint8_t> data);
