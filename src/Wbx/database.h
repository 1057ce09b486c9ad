// The library's file system: every data file is opened by name through the current database.
//
// A database joins a folder of loose files with an archive. For reading, a loose file wins over
// the archive's entry of the same name; only loose files are written. Up to ten databases are
// open at a time, and all names are looked up in the current one. A leading "@" takes the rest
// of the name as it stands, without the folder and the archive's prefix; only code uses it.
//
// Results are those of the stdio functions that these stand for: 0 or a count for success, -1
// or nothing for failure. Everything here accepts a null file.
#pragma once

#include "Wbx/handle.h"
#include "Wbx/memory.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct DbDatabase;
struct DbFile;

// --- Databases ---------------------------------------------------------------------------

// Without an archive or without a folder the database has only the other. An empty folder is
// the program's. The first database becomes the current one. Null when it can't be opened.
[[nodiscard]] DbDatabase* dbOpen(std::optional<std::string_view> archive,
                                 std::string_view archivePrefix,
                                 std::optional<std::string_view> folder);
int dbSelect(DbDatabase*);
DbDatabase* dbGetCurrent();
int dbCount();
// Files that are still open stay valid handles, but reading them gives nothing any more.
int dbClose(DbDatabase*);
void dbCloseAll();

// For the memory of decoded files; ignored once some has been taken.
void dbSetAllocators(const MemFunctions&);
// Runs each time that another `interval` bytes have been read.
void dbSetProgressCallback(void (*callback)(), size_t interval = 16384);

// --- Whole files and listings --------------------------------------------------------------

enum DbFileKind : uint32_t {
    dbKindLoose = 0x4,
    dbKindArchived = 0x8,
    dbKindLzss = 0x10,
    dbKindStored = 0x20,
    dbKindBlocks = 0x40,
    dbKindEncoding = 0xF0,  // the bits that tell how the bytes are stored
};

struct DbFileInfo {
    uint32_t kind = 0;
    uint32_t offset = 0;      // of the stored bytes in the archive
    uint32_t size = 0;        // of the file as it is read
    uint32_t storedSize = 0;  // 0 for a loose file
};

int dbFileStat(std::string_view name, DbFileInfo& info);
// The destination has the size that dbFileStat gave.
[[nodiscard]] int dbReadFile(std::string_view name, std::span<uint8_t> destination);
// The bytes as they are stored; storedSize is 0 for a loose file.
[[nodiscard]] int dbReadRaw(std::string_view name, uint32_t& storedSize, uint32_t& size,
                            MemBlock& bytes);

// The pattern ends in "*." and three letters. Names come sorted, each once.
std::vector<std::string> dbListFiles(std::string_view pattern);
std::vector<std::string> dbListDirs(std::string_view folder);

// --- Files ---------------------------------------------------------------------------------

int dbfClose(DbFile*);
using DbFilePtr = Handle<DbFile, dbfClose>;

// Modes are those of fopen. In text mode dbfGetc and dbfReadLine fold CR LF into LF.
[[nodiscard]] DbFilePtr dbfOpen(std::string_view name, std::string_view mode);

size_t dbfRead(void* destination, size_t itemSize, size_t itemCount, DbFile*);
// All of a file that was just opened; nothing when it can't be read to its end.
std::optional<std::vector<uint8_t>> dbfReadWhole(DbFile*);
int dbfGetc(DbFile*);
int dbfUngetc(int byte, DbFile*);

// Reads at most size - 1 bytes up to and including a line feed, which stays in the line.
// False when there is nothing left.
constexpr size_t dbfAnyLength = SIZE_MAX;
bool dbfReadLine(std::string& line, size_t size, DbFile*);

enum DbfOrigin { dbfFromStart = 0, dbfFromHere = 1, dbfFromEnd = 2 };
int dbfSeek(DbFile*, int64_t offset, int origin);
int64_t dbfTell(DbFile*);
void dbfRewind(DbFile*);
int dbfEof(DbFile*);
int64_t dbfLength(DbFile*);

size_t dbfWrite(const void* source, size_t itemSize, size_t itemCount, DbFile*);
int dbfPutc(int byte, DbFile*);
int dbfPuts(std::string_view text, DbFile*);
[[gnu::format(printf, 2, 3)]] int dbfPrintf(DbFile*, const char* format, ...);

// Big-endian numbers; 0, or -1 at the end of the file or when it can't be written.
int dbfReadByte(DbFile*, uint8_t& value);
int dbfReadBeShort(DbFile*, uint16_t& value);
int dbfReadBeLong(DbFile*, uint32_t& value);
int dbfReadBytes(DbFile*, std::span<uint8_t> values);
int dbfReadBeShorts(DbFile*, std::span<uint16_t> values);
int dbfReadBeLongs(DbFile*, std::span<uint32_t> values);
int dbfWriteByte(DbFile*, uint8_t value);
int dbfWriteBeShort(DbFile*, uint16_t value);
int dbfWriteBeLong(DbFile*, uint32_t value);
int dbfWriteBytes(DbFile*, std::span<const uint8_t> values);
int dbfWriteBeShorts(DbFile*, std::span<const uint16_t> values);
int dbfWriteBeLongs(DbFile*, std::span<const uint32_t> values);
