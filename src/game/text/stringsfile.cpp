#include "game/text/stringsfile.h"

#include "base/log.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/core/paths.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <string>

namespace {

constexpr std::string_view language = "en";
constexpr uint32_t magic = 0x53444241;  // "SDBA"
constexpr uint32_t knownVersion = 1;
constexpr int headerSize = 12;
constexpr size_t resultSize = 1024;

struct StringsFile {
    std::string name;
    DbFilePtr file;
    int32_t count = 0;
    size_t next = 0;
    std::array<std::array<char, resultSize>, 4> results{};  // these outlive their table
};

struct StringsState {
    bool ready = false;
    std::array<StringsFile, 3> files;  // the last one is shared by all tables that come later
};
ProgramState<StringsState> state;

StringsFile* findTable(std::string_view name) {
    const auto found = std::ranges::find_if(state->files, [name](const StringsFile& table) {
        return table.file && textEqualNoCase(table.name, name);
    });
    return found == state->files.end() ? nullptr : &*found;
}

}  // namespace

int stringsInit() {
    if (state->ready) {
        debugPrint("stringsInit:  FAILED.  Already inited.\n");
        return 0;
    }
    state->ready = true;
    stringsOpen("qel_");
    stringsOpen("script");
    return 1;
}

int stringsOpen(std::string_view name) {
    if (!state->ready) return 0;
    auto slot = std::ranges::find_if(state->files, [](const auto& table) { return !table.file; });
    if (slot == state->files.end()) --slot;
    slot->file.reset();
    slot->next = 0;

    const std::string fileName = std::string(name).append(language) + ".SDB";
    const GamePath path = mainResolvePath(fileName);
    DbFilePtr file = fileOpen(path, "rb");
    if (!file) file = fileOpen(path, "rb");  // the first try may only have woken up the disc
    if (!file) {
        debugPrint("stringsOpen:  ERROR opening %s (errno=%d).\n", fileName.c_str(), errno);
        return 0;
    }
    uint32_t found = 0, version = 0, count = 0;
    if (dbfReadBeLong(file, found) != 0 || found != magic) {
        debugPrint("stringsOpen:  Invalid filetype for file %s.\n", fileName.c_str());
        return 0;
    }
    if (dbfReadBeLong(file, version) != 0 || version != knownVersion) {
        debugPrint("stringsOpen:  Invalid version (%d) for file %s.\n", int(version),
                   fileName.c_str());
        return 0;
    }
    if (dbfReadBeLong(file, count) != 0) return 0;
    slot->name = name;
    slot->count = int32_t(count);
    slot->file = std::move(file);
    return 1;
}

namespace {

const char* readEntry(std::string_view name, int number) {
    StringsFile* table = findTable(name);
    if (!table && stringsOpen(name)) table = findTable(name);
    if (!table || number < 0) return nullptr;
    if (number >= table->count) {
        debugPrint("stringsGet:  numEntries less than specified entry %d.\n", number);
        return nullptr;
    }

    DbFile* const file = table->file;
    int result = dbfSeek(file, headerSize + int64_t(4) * number, dbfFromStart);
    uint32_t offset = 0, length = 0;
    if (result != 0 || dbfReadBeLong(file, offset) != 0) {
        debugPrint("stringsGet:  ERROR seeking to Offset entry %d (err=%d).\n", number, result);
        return nullptr;
    }
    result = dbfSeek(file, offset, dbfFromStart);
    if (result != 0 || dbfReadBeLong(file, length) != 0 || int32_t(length) < 0) {
        debugPrint("stringsGet:  ERROR seeking to String entry %d (err=%d).\n", number, result);
        return nullptr;
    }
    auto& text = table->results[table->next];
    text.fill(0);
    const size_t size = std::min<size_t>(length, resultSize - 1);
    if (dbfRead(text.data(), 1, size, file) != size) return nullptr;
    table->next = (table->next + 1) % table->results.size();
    return text.data();
}

}  // namespace

const char* stringsGet(std::string_view name, int number) {
    const char* const text = readEntry(name, number);
    if (!text && number >= 0)
        logMissing("text", std::to_string(number).append(" of ").append(name));
    return text;
}

std::string stringsText(int number) {
    const char* const text = stringsGet("qel_", number);
    return text ? text : "";
}

int stringsClose() {
    if (!state->ready) return 0;
    *state = {};
    return 1;
}
