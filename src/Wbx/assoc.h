// A sorted dictionary of text keys, compared without regard to the case of ASCII letters, each
// with an optional block of data of a fixed size. The indexes of archives are such lists.
//
// A list can be written as a dump and read back; the dump's numbers are big-endian. Results are 0
// or an index for success, -1 for failure. A list that was never set up refuses everything.
#pragma once

#include "Wbx/memory.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

class FileStream;
struct DbFile;

// Where dumps come from and go to: a file of the machine, or one of a database.
class AssocStream {
public:
    virtual ~AssocStream() = default;
    virtual size_t read(void* to, size_t count) = 0;
    virtual size_t write(const void* from, size_t count) = 0;
    virtual int64_t remaining() = 0;  // bytes up to the end
};

// How the data of an entry is read and written; without them its bytes are taken as they are.
// The result is 0, anything else ends the reading or writing.
struct AssocCallbacks {
    int (*read)(AssocStream&, std::span<uint8_t> data) = nullptr;
    int (*write)(AssocStream&, std::span<const uint8_t> data) = nullptr;
};

class AssocEntry {
public:
    AssocEntry() = default;
    // Has no memory behind it when there was none.
    AssocEntry(std::string_view key, size_t dataSize);

    explicit operator bool() const { return static_cast<bool>(bytes_); }
    std::string_view key() const {
        return {reinterpret_cast<const char*>(bytes_.data()), keyLength_};
    }
    std::span<uint8_t> data() const;  // empty when the entry was inserted without

private:
    MemBlock bytes_;  // the key, a zero, and the data
    size_t keyLength_ = 0;
};

struct AssocList {
    bool ready = false;
    int capacity = 0;
    int dataSize = 0;  // 0: only keys
    AssocCallbacks callbacks;
    std::vector<AssocEntry> entries;  // in key order

    int count() const { return static_cast<int>(entries.size()); }
};

int assocInit(AssocList&, int capacity, int dataSize, const AssocCallbacks& = {});
int assocGrow(AssocList&, int capacity);
void assocFree(AssocList&);
int assocFind(const AssocList&, std::string_view key);
int assocInsert(AssocList&, std::string_view key, const void* data = nullptr);
int assocDelete(AssocList&, std::string_view key);
int assocCopy(AssocList& destination, const AssocList& source);
// Walks through the entries that are the text itself or the text and a note: " (", " [" or "/TL"
// follows. Begin with -1, go on with the last result.
int assocFindVariant(const AssocList&, std::string_view text, int start);

int assocRead(FileStream&, AssocList&);
int assocReadDb(DbFile*, AssocList&);
int assocWrite(FileStream&, const AssocList&);
int assocWriteDb(DbFile*, const AssocList&);

void assocSetAllocators(const MemFunctions&);
