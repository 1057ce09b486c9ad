#include "Wbx/assoc.h"

#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "platform/files.h"
#include "Wbx/database.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr size_t longestKey = 255;
constexpr size_t headerSize = 16;

ProgramState<MemFunctions> functions;

class FileAssocStream : public AssocStream {
public:
    explicit FileAssocStream(FileStream& file) : file_(file) {}
    size_t read(void* to, size_t count) override { return file_.read(to, count); }
    size_t write(const void* from, size_t count) override { return file_.write(from, count); }
    int64_t remaining() override { return file_.length() - file_.tell(); }

private:
    FileStream& file_;
};

class DbAssocStream : public AssocStream {
public:
    explicit DbAssocStream(DbFile* file) : file_(file) {}
    size_t read(void* to, size_t count) override { return dbfRead(to, 1, count, file_); }
    size_t write(const void* from, size_t count) override {
        return dbfWrite(from, 1, count, file_);
    }
    int64_t remaining() override { return dbfLength(file_) - dbfTell(file_); }

private:
    DbFile* file_;
};

// Where a key is, or where it would have to be inserted.
struct Place {
    int index;
    bool found;
};

Place findPlace(const AssocList& list, std::string_view key) {
    int low = 0, high = list.count() - 1, middle = 0, order = 0;
    while (low <= high) {
        middle = (low + high) / 2;
        order = textCompareNoCase(key, list.entries[size_t(middle)].key());
        if (order == 0) return {middle, true};
        if (order < 0)
            high = middle - 1;
        else
            low = middle + 1;
    }
    return {order > 0 ? middle + 1 : middle, false};
}

int readEntry(AssocStream& stream, AssocList& list) {
    uint8_t length;
    char key[longestKey];
    if (stream.read(&length, 1) != 1 || stream.read(key, length) != length) return -1;
    AssocEntry entry({key, length}, size_t(list.dataSize));
    if (!entry) return -1;
    if (list.dataSize > 0) {
        const auto data = entry.data();
        const bool complete = list.callbacks.read
                                  ? list.callbacks.read(stream, data) == 0
                                  : stream.read(data.data(), data.size()) == data.size();
        if (!complete) return -1;
    }
    list.entries.push_back(std::move(entry));
    return 0;
}

int readDump(AssocStream& stream, AssocList& list) {
    if (!list.ready) return -1;
    list.entries.clear();
    list.capacity = 0;

    uint8_t header[headerSize];
    if (stream.read(header, sizeof header) != sizeof header) return -1;
    ByteReader fields(header);
    const int32_t count = fields.i32be(), capacity = fields.i32be(), dataSize = fields.i32be();
    if (count <= 0) {
        list.dataSize = std::max(dataSize, 0);
        return 0;
    }
    // Each entry takes at least the byte that tells its key's length. A list that can't be in the
    // rest of the file is damaged, and would only ask for memory.
    const int64_t smallestEntry = 1 + (list.callbacks.read ? 0 : int64_t(std::max(dataSize, 0)));
    if (capacity < count || count * smallestEntry > stream.remaining()) return -1;
    if (dataSize > stream.remaining()) return -1;

    list.dataSize = std::max(dataSize, 0);
    list.entries.reserve(size_t(count));
    list.capacity = count;
    for (int i = 0; i < count; ++i)
        if (readEntry(stream, list) != 0) return -1;
    return 0;
}

int writeDump(AssocStream& stream, const AssocList& list) {
    if (!list.ready) return -1;
    for (const AssocEntry& entry : list.entries)
        if (list.dataSize > 0 && entry.data().empty()) return -1;

    ByteWriter header;
    header.u32be(uint32_t(list.count()));
    header.u32be(uint32_t(std::max(list.capacity, list.count())));
    header.u32be(uint32_t(list.dataSize));
    header.u32be(0);
    if (stream.write(header.data.data(), headerSize) != headerSize) return -1;

    for (const AssocEntry& entry : list.entries) {
        const auto key = entry.key();
        const auto length = uint8_t(key.size());
        if (stream.write(&length, 1) != 1 || stream.write(key.data(), length) != length) return -1;
        if (list.dataSize == 0) continue;
        const auto data = entry.data();
        const bool complete = list.callbacks.write
                                  ? list.callbacks.write(stream, data) == 0
                                  : stream.write(data.data(), data.size()) == data.size();
        if (!complete) return -1;
    }
    return 0;
}

}  // namespace

AssocEntry::AssocEntry(std::string_view key, size_t dataSize)
    : bytes_(*functions, key.size() + 1 + dataSize), keyLength_(key.size()) {
    if (!bytes_) return;
    std::copy(key.begin(), key.end(), bytes_.data());
    std::fill(bytes_.data() + key.size(), bytes_.data() + bytes_.size(), uint8_t(0));
}

std::span<uint8_t> AssocEntry::data() const {
    return std::span<uint8_t>(bytes_).subspan(bytes_ ? keyLength_ + 1 : 0);
}

int assocInit(AssocList& list, int capacity, int dataSize, const AssocCallbacks& callbacks) {
    list = {};
    list.dataSize = dataSize;
    list.callbacks = callbacks;
    list.ready = true;
    return capacity > 0 ? assocGrow(list, capacity) : 0;
}

int assocGrow(AssocList& list, int capacity) {
    if (!list.ready || capacity < list.count()) return -1;
    list.entries.reserve(size_t(capacity));
    list.capacity = capacity;
    return 0;
}

void assocFree(AssocList& list) { list = {}; }

int assocFind(const AssocList& list, std::string_view key) {
    if (!list.ready) return -1;
    const Place place = findPlace(list, key);
    return place.found ? place.index : -1;
}

int assocInsert(AssocList& list, std::string_view key, const void* data) {
    // A dump keeps a key as one line, with its length in a byte.
    if (!list.ready || key.size() > longestKey || key.find('\n') != key.npos) return -1;
    const Place place = findPlace(list, key);
    if (place.found) return -1;

    AssocEntry entry(key, data ? size_t(list.dataSize) : 0);
    if (!entry) return -1;
    if (data && list.dataSize > 0) std::memcpy(entry.data().data(), data, size_t(list.dataSize));
    if (list.count() == list.capacity && assocGrow(list, 2 * list.capacity + 2) != 0) return -1;
    list.entries.insert(list.entries.begin() + place.index, std::move(entry));
    return 0;
}

int assocDelete(AssocList& list, std::string_view key) {
    const int index = assocFind(list, key);
    if (index < 0) return -1;
    list.entries.erase(list.entries.begin() + index);
    return 0;
}

int assocCopy(AssocList& destination, const AssocList& source) {
    if (!source.ready) return -1;
    AssocList copy;
    if (assocInit(copy, source.capacity, source.dataSize, source.callbacks) != 0) return -1;
    for (const AssocEntry& entry : source.entries) {
        const auto data = entry.data();
        if (assocInsert(copy, entry.key(), data.empty() ? nullptr : data.data()) != 0) return -1;
    }
    destination = std::move(copy);
    return 0;
}

int assocFindVariant(const AssocList& list, std::string_view text, int start) {
    if (!list.ready) return -1;
    const int index = start == -1 ? findPlace(list, text).index : start + 1;
    if (index < 0 || index >= list.count()) return -1;
    const auto key = list.entries[size_t(index)].key();
    if (!textStartsNoCase(key, text)) return -1;
    const auto rest = key.substr(text.size());
    const bool isVariant =
        rest.empty() || rest.starts_with(" (") || rest.starts_with(" [") || rest.starts_with("/TL");
    return isVariant ? index : -1;
}

int assocRead(FileStream& file, AssocList& list) {
    FileAssocStream stream(file);
    return readDump(stream, list);
}
int assocReadDb(DbFile* file, AssocList& list) {
    DbAssocStream stream(file);
    return readDump(stream, list);
}
int assocWrite(FileStream& file, const AssocList& list) {
    FileAssocStream stream(file);
    return writeDump(stream, list);
}
int assocWriteDb(DbFile* file, const AssocList& list) {
    DbAssocStream stream(file);
    return writeDump(stream, list);
}

void assocSetAllocators(const MemFunctions& given) { *functions = given.orPlain(); }
