// Opening game files, listing them, and the choice between a compressed and a raw sound file.
//
// "patch.dat", where there is one, comes before the current database. Names are taken as they
// stand: mainResolvePath (game/core/paths.h) finds a bare name's folder first.
#pragma once

#include "game/core/paths.h"
#include "Wbx/database.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

[[nodiscard]] DbFilePtr fileOpen(std::string_view name, std::string_view mode);
// The same with the mode as bits, as the hooks of lower rooms have it; no bit: reading.
enum FileMode : int {
    fileForWriting = 0x1,
    fileForUpdate = 0x2,
    fileText = 0x4000,
    fileBinary = 0x8000,
};
[[nodiscard]] DbFilePtr fileOpen(std::string_view name, int mode);
bool fileExists(std::string_view name);  // where fileOpen looks
// The whole file, its name mapped first; nothing when it can't be opened or read.
std::optional<std::vector<uint8_t>> fileLoadWhole(std::string_view name);
std::optional<std::vector<uint8_t>> fileLoadWhole(const GamePath& path);

void patchInit();

// Names in the order of their bytes. A pattern ends in "*." and three letters.
std::vector<std::string> dirListSorted(std::string_view folder);
std::vector<std::string> fileListSorted(std::string_view pattern);

// The mission-data database is open while a mission with sounds of its own is selected. 1 makes it
// the current one when it is open, 0 the main one.
void dbSelectMission(int mission);
void dbSetMissionDatabase(DbDatabase* database);
DbDatabase* dbGetMissionDatabase();
void dbSetMainDatabase(DbDatabase* database);

// Replaces a file of the player's; when that fails, the old one is still there.
[[nodiscard]] bool fileWriteWhole(std::string_view name, std::span<const uint8_t> bytes);

// Big-endian values, 0 behind the end.
uint8_t dbfReadByteValue(DbFile* file);
int16_t dbfReadShortValue(DbFile* file);
int32_t dbfReadLongValue(DbFile* file);
float dbfReadFloatValue(DbFile* file);

// Whether the sound file is a compressed one. When there is no such file, the extension becomes
// that of its twin: acm and raw, scm and srw.
bool soundFileFallback(std::string& name);
bool soundNameToRaw(std::string& name);
