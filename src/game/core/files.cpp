#include "game/core/files.h"

#include "base/state.h"
#include "base/text.h"
#include "platform/files.h"

#include <algorithm>
#include <bit>

namespace {

struct Databases {
    DbDatabase* patch = nullptr;
    DbDatabase* main = nullptr;
    DbDatabase* mission = nullptr;
};
ProgramState<Databases> databases;

// Makes another database the current one until the end of a block.
class Selected {
public:
    explicit Selected(DbDatabase* database) : before_(dbGetCurrent()) { dbSelect(database); }
    ~Selected() {
        if (before_) dbSelect(before_);
    }
    Selected(const Selected&) = delete;
    Selected& operator=(const Selected&) = delete;

private:
    DbDatabase* before_;
};

std::vector<std::string> sortedByBytes(std::vector<std::string> names) {
    std::sort(names.begin(), names.end());  // char_traits<char> compares as unsigned bytes
    return names;
}

}  // namespace

DbFilePtr fileOpen(std::string_view name, std::string_view mode) {
    if (databases->patch) {
        const Selected patch(databases->patch);
        DbFileInfo info;
        if (dbFileStat(name, info) == 0) return dbfOpen(name, mode);
    }
    return dbfOpen(name, mode);
}

DbFilePtr fileOpen(std::string_view name, int mode) {
    std::string text = mode & fileForWriting ? "w" : mode & fileForUpdate ? "w+" : "r";
    if (mode & fileText)
        text += 't';
    else if (mode & fileBinary)
        text += 'b';
    return fileOpen(name, text);
}

bool fileExists(std::string_view name) {
    DbFileInfo info;
    if (databases->patch) {
        const Selected patch(databases->patch);
        if (dbFileStat(name, info) == 0) return true;
    }
    return dbFileStat(name, info) == 0;
}

std::optional<std::vector<uint8_t>> fileLoadWhole(std::string_view name) {
    return fileLoadWhole(mainResolvePath(name));
}

std::optional<std::vector<uint8_t>> fileLoadWhole(const GamePath& path) {
    const DbFilePtr file = fileOpen(path, "rb");
    return dbfReadWhole(file);
}

void patchInit() {
    DbDatabase* const current = dbGetCurrent();
    databases->patch = dbOpen("patch.dat", "", "");
    if (current) dbSelect(current);
}

std::vector<std::string> dirListSorted(std::string_view folder) {
    return sortedByBytes(dbListDirs(folder));
}

std::vector<std::string> fileListSorted(std::string_view pattern) {
    return sortedByBytes(dbListFiles(pattern));
}

void dbSelectMission(int mission) {
    DbDatabase* const wanted = mission ? databases->mission : databases->main;
    if (wanted) dbSelect(wanted);
}
void dbSetMissionDatabase(DbDatabase* database) { databases->mission = database; }
DbDatabase* dbGetMissionDatabase() { return databases->mission; }
void dbSetMainDatabase(DbDatabase* database) { databases->main = database; }

bool fileWriteWhole(std::string_view name, std::span<const uint8_t> bytes) {
    const auto file = Files::get().open(name, "wb");
    return file && file->write(bytes.data(), bytes.size()) == bytes.size() && file->close();
}

uint8_t dbfReadByteValue(DbFile* file) {
    uint8_t value = 0;
    return dbfReadByte(file, value) == 0 ? value : 0;
}
int16_t dbfReadShortValue(DbFile* file) {
    uint16_t value = 0;
    return dbfReadBeShort(file, value) == 0 ? static_cast<int16_t>(value) : 0;
}
int32_t dbfReadLongValue(DbFile* file) {
    uint32_t value = 0;
    return dbfReadBeLong(file, value) == 0 ? static_cast<int32_t>(value) : 0;
}
float dbfReadFloatValue(DbFile* file) { return std::bit_cast<float>(dbfReadLongValue(file)); }

bool soundFileFallback(std::string& name) {
    const size_t dot = name.rfind('.');
    if (dot == name.npos) return false;
    const std::string extension = textLower(std::string_view(name).substr(dot + 1));
    const auto isCompressed = [](std::string_view kind) { return kind == "acm" || kind == "scm"; };
    if (fileExists(name)) return isCompressed(extension);

    constexpr std::string_view twins[][2] = {
        {"acm", "raw"}, {"raw", "acm"}, {"scm", "srw"}, {"srw", "scm"}};
    for (const auto& [missing, twin] : twins) {
        if (extension != missing) continue;
        name.replace(dot + 1, name.npos, twin);
        return isCompressed(twin);
    }
    return false;
}

bool soundNameToRaw(std::string& name) {
    const size_t dot = name.rfind('.');
    if (dot != name.npos) name.replace(dot + 1, name.npos, "raw");
    return false;
}
