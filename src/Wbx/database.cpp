#include "Wbx/database.h"

#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "platform/files.h"
#include "Wbx/archive.h"
#include "Wbx/lzss.h"

#include <algorithm>
#include <array>
#include <cstdarg>
#include <cstring>
#include <memory>
#include <set>

struct DbDatabase {
    DbArchive archive;
    std::optional<std::string> folder;  // in front of every loose name; none: no loose files
    int openFiles = 0;
    bool closed = false;
};

namespace {

constexpr size_t maxDatabases = 10;
constexpr int maxOpenFiles = 32;
constexpr size_t windowSize = 16384;  // what each block but the last decodes to
constexpr uint32_t storedBlock = 0x8000;

struct DbState {
    std::array<std::shared_ptr<DbDatabase>, maxDatabases> databases;
    std::shared_ptr<DbDatabase> current;
    MemFunctions functions;
    bool hasAllocated = false;
    void (*progress)() = nullptr;
    size_t progressInterval = windowSize, progressCount = 0;
};
ProgramState<DbState> state;

MemBlock takeMemory(size_t size) {
    state->hasAllocated = true;
    return MemBlock(state->functions, std::max<size_t>(size, 1));
}

// Calls read(done, count) for the whole, or in pieces that end where the progress is due.
template <class Read>
size_t readWithProgress(size_t total, Read read) {
    if (!state->progress) return read(size_t(0), total);
    size_t done = 0;
    while (done < total) {
        const size_t due = state->progressInterval - state->progressCount;
        const size_t wanted = std::min(total - done, due);
        const size_t count = read(done, wanted);
        done += count;
        state->progressCount += count;
        if (state->progressCount >= state->progressInterval) {
            state->progressCount = 0;
            state->progress();
        }
        if (count < wanted) break;
    }
    return done;
}

// A name as it is looked up: the loose file's, and the archive's in capitals.
struct Names {
    std::optional<std::string> loose;
    std::string archived;
};

// Loose files are found with either separator, so archived ones are too.
std::string withBackslashes(std::string text) {
    std::ranges::replace(text, '/', '\\');
    return text;
}

Names composeNames(const DbDatabase& database, std::string_view name) {
    const bool asItStands = name.starts_with('@');
    if (asItStands) name.remove_prefix(1);
    Names names;
    if (database.folder) names.loose = (asItStands ? "" : *database.folder) + std::string(name);
    names.archived =
        withBackslashes(textUpper((asItStands ? "" : database.archive.prefix) + std::string(name)));
    return names;
}

}  // namespace

struct DbFile {
    std::shared_ptr<DbDatabase> database;
    std::unique_ptr<FileStream> stream;  // a loose file; the rest is for archive entries
    bool text = false;

    DbFileInfo info;
    uint32_t offset = 0;  // of the next byte, in the decoded entry
    // The decoded bytes at hand: the whole entry, or a piece of windowSize of it.
    MemBlock window;
    uint32_t windowStart = 0, windowEnd = 0;
    std::vector<uint32_t> blocks;  // where those found so far lie in the archive

    DbFile(std::shared_ptr<DbDatabase> owner, bool isText)
        : database(std::move(owner)), text(isText) {}

    uint32_t remaining() const { return database->closed ? 0 : info.size - offset; }
    bool openEntry(const DbFileInfo& found);
    bool fillWindow();
    size_t read(uint8_t* to, size_t count);
    int nextByte();

private:
    bool readArchive(uint32_t place, std::span<uint8_t> to);
    uint32_t findBlock(size_t index);
    bool decodeBlock(size_t index, std::span<uint8_t> to);
};

bool DbFile::readArchive(uint32_t place, std::span<uint8_t> to) {
    FileStream* archive = database->archive.stream.get();
    return archive && archive->seek(place, SeekFrom::start) &&
           archive->read(to.data(), to.size()) == to.size();
}

// False for an entry that can't be in the archive, or whose bytes don't decode to its size.
bool DbFile::openEntry(const DbFileInfo& found) {
    info = found;
    const int64_t left = database->archive.stream->length() - info.offset;
    const uint32_t encoding = info.kind & dbKindEncoding;
    // A stored byte gives nine at most, so a damaged size doesn't get to ask for its memory.
    if (left < 0 || info.size / (encoding == dbKindStored ? 1 : 9) > left) return false;
    if (encoding == dbKindStored || encoding == dbKindBlocks) {
        window = takeMemory(std::min<size_t>(info.size, windowSize));
        blocks = {info.offset};
        return bool(window);
    }
    if (encoding != dbKindLzss || info.storedSize > left) return false;
    const MemBlock stored = takeMemory(info.storedSize);
    window = takeMemory(info.size);
    if (!stored || !window) return false;
    const auto storedBytes = std::span<uint8_t>(stored).first(info.storedSize);
    if (!readArchive(info.offset, storedBytes)) return false;
    windowEnd = info.size;
    return lzssDecode(storedBytes, std::span<uint8_t>(window).first(info.size)) == info.size;
}

// The place of a block in the archive, 0 when the archive ends before it.
uint32_t DbFile::findBlock(size_t index) {
    while (blocks.size() <= index) {
        uint8_t header[2];
        if (!readArchive(blocks.back(), header)) return 0;
        const uint32_t stored = uint32_t(header[0] << 8 | header[1]) & ~storedBlock;
        blocks.push_back(blocks.back() + uint32_t(sizeof header) + stored);
    }
    return blocks[index];
}

bool DbFile::decodeBlock(size_t index, std::span<uint8_t> to) {
    const uint32_t place = findBlock(index);
    uint8_t header[2];
    if (place == 0 || !readArchive(place, header)) return false;
    const uint32_t word = uint32_t(header[0] << 8 | header[1]);
    const uint32_t size = word & ~storedBlock;
    if (word & storedBlock) return size == to.size() && readArchive(place + 2, to);

    std::array<uint8_t, storedBlock> stored;
    const auto bytes = std::span(stored).first(size);
    return readArchive(place + 2, bytes) && lzssDecode(bytes, to) == to.size();
}

// Brings the next byte into the window. Where that fails the file ends: a reader that waits for
// the end must not wait for ever.
bool DbFile::fillWindow() {
    if (remaining() == 0) return false;
    if (offset >= windowStart && offset < windowEnd) return true;

    const size_t index = offset / windowSize;
    windowStart = uint32_t(index * windowSize);
    windowEnd = uint32_t(std::min<size_t>(info.size, windowStart + windowSize));
    const auto piece = std::span<uint8_t>(window).first(windowEnd - windowStart);
    const bool complete = (info.kind & dbKindEncoding) == dbKindStored
                              ? readArchive(info.offset + windowStart, piece)
                              : decodeBlock(index, piece);
    if (complete) return true;
    windowStart = windowEnd = 0;
    offset = info.size;
    return false;
}

size_t DbFile::read(uint8_t* to, size_t count) {
    size_t done = 0;
    while (done < count && fillWindow()) {
        const size_t piece = std::min<size_t>(count - done, windowEnd - offset);
        std::memcpy(to + done, window.data() + (offset - windowStart), piece);
        done += piece;
        offset += uint32_t(piece);
    }
    return done;
}

int DbFile::nextByte() { return fillWindow() ? window.data()[offset++ - windowStart] : -1; }

namespace {

// Of an entry's kind only the encoding has a meaning, and none means LZSS.
bool findArchived(const DbDatabase& database, std::string_view name, DbFileInfo& info) {
    if (dbArchiveLookup(database.archive, name, info) != 0) return false;
    info.kind &= dbKindEncoding;
    if (info.kind == 0) info.kind = dbKindLzss;
    return true;
}

DbFilePtr openArchived(const std::shared_ptr<DbDatabase>& database, std::string_view name,
                       bool text) {
    DbFileInfo info;
    if (!findArchived(*database, name, info)) return {};
    auto file = std::make_unique<DbFile>(database, text);
    if (!file->openEntry(info)) return {};
    ++database->openFiles;
    return DbFilePtr(file.release());
}

DbFilePtr openFile(const std::shared_ptr<DbDatabase>& database, std::string_view name,
                   std::string_view mode) {
    bool reads = false, writes = false;
    for (const char letter : mode) {
        if (letter == 'r') reads = true, writes = false;
        if (letter == 'w' || letter == 'a' || letter == '+') reads = false, writes = true;
    }
    if (!reads && !writes) return {};
    const bool text = mode.find('b') == mode.npos;
    const Names names = composeNames(*database, name);
    if (names.loose) {
        if (auto stream = Files::get().open(*names.loose, mode)) {
            auto file = std::make_unique<DbFile>(database, text);
            file->stream = std::move(stream);
            ++database->openFiles;
            return DbFilePtr(file.release());
        }
    }
    return reads ? openArchived(database, names.archived, text) : DbFilePtr();
}

auto findOpen(const DbDatabase* database) {
    return std::ranges::find_if(state->databases, [database](const auto& open) {
        return database && open.get() == database;
    });
}

}  // namespace

// --- Databases ---------------------------------------------------------------------------

DbDatabase* dbOpen(std::optional<std::string_view> archive, std::string_view archivePrefix,
                   std::optional<std::string_view> folder) {
    const auto slot = std::ranges::find(state->databases, nullptr);
    if (slot == state->databases.end()) return nullptr;
    auto database = std::make_shared<DbDatabase>();
    if (dbArchiveOpen(database->archive, archive, archivePrefix) != 0) return nullptr;
    if (folder) {
        database->folder = *folder;
        if (!folder->empty() && !folder->ends_with('\\')) *database->folder += '\\';
    }
    if (!state->current) state->current = database;
    *slot = std::move(database);
    return slot->get();
}

int dbSelect(DbDatabase* database) {
    const auto open = findOpen(database);
    if (open == state->databases.end()) return -1;
    state->current = *open;
    return 0;
}

DbDatabase* dbGetCurrent() { return state->current.get(); }

int dbCount() {
    return int(
        std::ranges::count_if(state->databases, [](const auto& open) { return bool(open); }));
}

int dbClose(DbDatabase* database) {
    const auto open = findOpen(database);
    if (open == state->databases.end()) return -1;
    if (state->current == *open) state->current.reset();
    database->closed = true;
    dbArchiveClose(database->archive);
    open->reset();
    return 0;
}

void dbCloseAll() {
    for (const auto& open : state->databases) dbClose(open.get());
}

void dbSetAllocators(const MemFunctions& functions) {
    if (!state->hasAllocated) state->functions = functions.orPlain();
}

void dbSetProgressCallback(void (*callback)(), size_t interval) {
    state->progress = callback;
    state->progressInterval = std::max<size_t>(interval, 1);
    state->progressCount = 0;
}

// --- Whole files and listings --------------------------------------------------------------

int dbFileStat(std::string_view name, DbFileInfo& info) {
    if (!state->current) return -1;
    const Names names = composeNames(*state->current, name);
    if (names.loose) {
        const auto loose = Files::get().info(*names.loose);
        if (loose && !loose->folder) {
            info = {dbKindLoose, 0, uint32_t(std::min<uint64_t>(loose->size, UINT32_MAX)), 0};
            return 0;
        }
    }
    if (!findArchived(*state->current, names.archived, info)) return -1;
    info.kind |= dbKindArchived;
    return 0;
}

int dbReadFile(std::string_view name, std::span<uint8_t> destination) {
    if (!state->current) return -1;
    const DbFilePtr file = openFile(state->current, name, "rb");
    const int64_t length = dbfLength(file);
    if (length < 0 || size_t(length) > destination.size()) return -1;
    return dbfRead(destination.data(), 1, size_t(length), file) == size_t(length) ? 0 : -1;
}

int dbReadRaw(std::string_view name, uint32_t& storedSize, uint32_t& size, MemBlock& bytes) {
    DbFileInfo info;
    if (dbFileStat(name, info) != 0) return -1;
    MemBlock block;
    if (info.kind & dbKindLoose) {
        block = takeMemory(info.size);
        if (!block || dbReadFile(name, block) != 0) return -1;
    } else {
        FileStream& archive = *state->current->archive.stream;
        if (info.storedSize > archive.length()) return -1;
        block = takeMemory(info.storedSize);
        if (!block || !archive.seek(info.offset, SeekFrom::start) ||
            archive.read(block.data(), info.storedSize) != info.storedSize)
            return -1;
    }
    storedSize = info.storedSize;
    size = info.size;
    bytes = std::move(block);
    return 0;
}

std::vector<std::string> dbListFiles(std::string_view pattern) {
    const size_t separator = pattern.find_last_of("\\/");
    const auto last = separator == pattern.npos ? pattern : pattern.substr(separator + 1);
    const size_t extensionSize = 4;
    const bool bare = last.starts_with('@') && separator == pattern.npos;
    const auto wildcard = bare ? last.substr(1) : last;
    if (!state->current || wildcard.size() != 1 + extensionSize || !wildcard.starts_with("*."))
        return {};

    std::set<std::string, TextLessNoCase> found;
    const DbDatabase& database = *state->current;
    const Names names = composeNames(database, pattern);
    if (database.archive.stream) {
        std::string_view folder = names.archived;
        folder.remove_suffix(wildcard.size());
        folder = dbArchiveFromRoot(folder);
        if (folder.ends_with('\\')) folder.remove_suffix(1);
        const int index = dbArchiveFolder(database.archive, folder);
        if (index >= 0)
            for (const AssocEntry& entry : database.archive.files[size_t(index)].entries)
                if (entry.key().size() > extensionSize &&
                    textEndsNoCase(entry.key(), wildcard.substr(1)))
                    found.emplace(entry.key());
    }
    if (names.loose)
        for (std::string& name : Files::get().listFiles(*names.loose))
            found.insert(std::move(name));
    return {found.begin(), found.end()};
}

std::vector<std::string> dbListDirs(std::string_view path) {
    const bool asItStands = path.starts_with('@');
    std::string folder = withBackslashes(std::string(path.substr(asItStands)));
    if (folder.starts_with('\\')) folder.erase(0, 1);
    if (!state->current || folder.empty()) return {};

    std::set<std::string, TextLessNoCase> found;
    const DbDatabase& database = *state->current;
    for (int i = 0; i < database.archive.folders.count(); ++i) {
        std::string_view key = database.archive.folders.entries[size_t(i)].key();
        if (folder == ".") {
            if (i > 0) found.emplace(key);
            continue;
        }
        if (!textStartsNoCase(key, folder)) continue;
        key.remove_prefix(folder.size());
        if (key.starts_with('\\') && key.rfind('\\') == 0) found.emplace(key.substr(1));
    }
    if (database.folder)
        for (std::string& name :
             Files::get().listFolders((asItStands ? "" : *database.folder) + folder))
            found.insert(std::move(name));
    return {found.begin(), found.end()};
}

// --- Files ---------------------------------------------------------------------------------

DbFilePtr dbfOpen(std::string_view name, std::string_view mode) {
    if (!state->current || state->current->openFiles >= maxOpenFiles) return {};
    return openFile(state->current, name, mode);
}

int dbfClose(DbFile* file) {
    if (!file) return -1;
    const bool complete = !file->stream || file->stream->close();
    --file->database->openFiles;
    delete file;
    return complete ? 0 : -1;
}

size_t dbfRead(void* destination, size_t itemSize, size_t itemCount, DbFile* file) {
    if (!file || !destination || itemSize == 0 || file->database->closed) return 0;
    const size_t most = file->stream ? SIZE_MAX / itemSize : file->remaining() / itemSize;
    auto* to = static_cast<uint8_t*>(destination);
    return readWithProgress(std::min(itemCount, most) * itemSize,
                            [file, to](size_t done, size_t count) {
                                return file->stream ? file->stream->read(to + done, count)
                                                    : file->read(to + done, count);
                            }) /
           itemSize;
}

int dbfGetc(DbFile* file) {
    if (!file || file->database->closed) return -1;
    int byte = -1;
    readWithProgress(1, [file, &byte](size_t, size_t) {
        byte = file->stream ? file->stream->getByte() : file->nextByte();
        return size_t(byte >= 0);
    });
    // Loose files fold the line ends by themselves.
    if (byte == '\r' && file->text && !file->stream && file->remaining() > 0) {
        const int next = file->nextByte();
        if (next == '\n') return next;
        if (next >= 0) --file->offset;
    }
    return byte;
}

int dbfUngetc(int byte, DbFile* file) {
    if (!file || byte < 0) return -1;
    if (file->stream) return file->stream->ungetByte(byte);
    if (file->offset == 0) return -1;
    --file->offset;
    return byte;
}

std::optional<std::vector<uint8_t>> dbfReadWhole(DbFile* file) {
    const int64_t length = dbfLength(file);
    if (length < 0) return {};
    std::vector<uint8_t> bytes(static_cast<size_t>(length));
    if (dbfRead(bytes.data(), 1, bytes.size(), file) != bytes.size()) return {};
    return bytes;
}

bool dbfReadLine(std::string& line, size_t size, DbFile* file) {
    line.clear();
    while (line.size() + 1 < size) {
        const int byte = dbfGetc(file);
        if (byte < 0) break;
        line += char(byte);
        if (byte == '\n') break;
    }
    return !line.empty();
}

int dbfSeek(DbFile* file, int64_t offset, int origin) {
    if (!file || origin < dbfFromStart || origin > dbfFromEnd) return -1;
    if (file->stream) {
        constexpr SeekFrom from[] = {SeekFrom::start, SeekFrom::current, SeekFrom::end};
        return file->stream->seek(offset, from[origin]) ? 0 : -1;
    }
    const int64_t bases[] = {0, file->offset, file->info.size};
    const int64_t base = bases[origin], size = file->info.size;
    if (offset < -base || offset > size - base) return -1;
    file->offset = uint32_t(base + offset);
    return 0;
}

int64_t dbfTell(DbFile* file) {
    if (!file) return -1;
    return file->stream ? file->stream->tell() : file->offset;
}

void dbfRewind(DbFile* file) { dbfSeek(file, 0, dbfFromStart); }

int dbfEof(DbFile* file) {
    if (!file) return -1;
    if (file->stream && !file->database->closed) return file->stream->atEnd();
    return file->remaining() == 0;
}

int64_t dbfLength(DbFile* file) {
    if (!file) return -1;
    return file->stream ? file->stream->length() : file->info.size;
}

size_t dbfWrite(const void* source, size_t itemSize, size_t itemCount, DbFile* file) {
    if (!file || !file->stream || !source || itemSize == 0 || itemCount > SIZE_MAX / itemSize)
        return 0;
    return file->stream->write(source, itemSize * itemCount) / itemSize;
}

int dbfPutc(int byte, DbFile* file) {
    const auto value = uint8_t(byte);
    return dbfWrite(&value, 1, 1, file) == 1 ? value : -1;
}

int dbfPuts(std::string_view text, DbFile* file) {
    if (!file || !file->stream) return -1;
    return dbfWrite(text.data(), 1, text.size(), file) == text.size() ? 0 : -1;
}

int dbfPrintf(DbFile* file, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = textFormatList(format, arguments);
    va_end(arguments);
    return dbfPuts(text, file) == 0 ? int(text.size()) : -1;
}

namespace {

template <class Number>
int readNumber(DbFile* file, Number& value) {
    Number read = 0;
    for (size_t i = 0; i < sizeof(Number); ++i) {
        const int byte = dbfGetc(file);
        if (byte < 0) return -1;
        read = Number(read << 8 | Number(byte));
    }
    value = read;
    return 0;
}

template <class Number>
int writeNumber(DbFile* file, Number value) {
    uint8_t bytes[sizeof(Number)];
    for (size_t i = 0; i < sizeof(Number); ++i)
        bytes[i] = uint8_t(value >> 8 * (sizeof(Number) - 1 - i));
    return dbfWrite(bytes, sizeof bytes, 1, file) == 1 ? 0 : -1;
}

template <class Number>
int readNumbers(DbFile* file, std::span<Number> values) {
    for (Number& value : values)
        if (readNumber(file, value) != 0) return -1;
    return 0;
}

template <class Number>
int writeNumbers(DbFile* file, std::span<const Number> values) {
    for (const Number value : values)
        if (writeNumber(file, value) != 0) return -1;
    return 0;
}

}  // namespace

int dbfReadByte(DbFile* file, uint8_t& value) { return readNumber(file, value); }
int dbfReadBeShort(DbFile* file, uint16_t& value) { return readNumber(file, value); }
int dbfReadBeLong(DbFile* file, uint32_t& value) { return readNumber(file, value); }
int dbfReadBytes(DbFile* file, std::span<uint8_t> values) { return readNumbers(file, values); }
int dbfReadBeShorts(DbFile* file, std::span<uint16_t> values) { return readNumbers(file, values); }
int dbfReadBeLongs(DbFile* file, std::span<uint32_t> values) { return readNumbers(file, values); }
int dbfWriteByte(DbFile* file, uint8_t value) { return writeNumber(file, value); }
int dbfWriteBeShort(DbFile* file, uint16_t value) { return writeNumber(file, value); }
int dbfWriteBeLong(DbFile* file, uint32_t value) { return writeNumber(file, value); }
int dbfWriteBytes(DbFile* file, std::span<const uint8_t> values) {
    return writeNumbers(file, values);
}
int dbfWriteBeShorts(DbFile* file, std::span<const uint16_t> values) {
    return writeNumbers(file, values);
}
int dbfWriteBeLongs(DbFile* file, std::span<const uint32_t> values) {
    return writeNumbers(file, values);
}
