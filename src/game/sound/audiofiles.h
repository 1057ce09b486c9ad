// Sound files out of the game's database, raw or compressed, for the sound library.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// Tells whether a file is a compressed one, and may change the name to that of its twin.
using SoundExtensionRule = bool (*)(std::string& name);

void audioFileHooksInstall(SoundExtensionRule rule);
void audioFileHooksFree();

intptr_t AudioOpen(std::string_view name, int flags);  // -1 when it can't be opened
void audioFileClose(intptr_t file);
int audioFileRead(intptr_t file, std::span<uint8_t> destination);
int audioFileSeek(intptr_t file, int offset, int origin);
int audioFileTell(intptr_t file);
int audioFileLength(intptr_t file);
int AudioWrite(intptr_t file, std::span<const uint8_t> source);
