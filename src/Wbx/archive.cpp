#include "Wbx/archive.h"

#include "base/reader.h"
#include "platform/files.h"

#include <cstring>

namespace {

constexpr int entrySize = sizeof(DbFileInfo);

int openIndex(DbArchive& archive) {
    // The folders' own data mean nothing here, but they have to be read past.
    if (assocInit(archive.folders, 0, 40) != 0) return -1;
    if (assocRead(*archive.stream, archive.folders) != 0) return -1;

    archive.files.resize(size_t(archive.folders.count()));
    for (AssocList& files : archive.files) {
        if (assocInit(files, 0, entrySize, {dbArchiveEntryRead, dbArchiveEntryWrite}) != 0)
            return -1;
        if (assocRead(*archive.stream, files) != 0) return -1;
        if (files.count() > 0 && files.dataSize != entrySize) return -1;
    }
    return 0;
}

}  // namespace

int dbArchiveOpen(DbArchive& archive, std::optional<std::string_view> path,
                  std::string_view prefix) {
    archive = {};
    if (!path) return 0;
    archive.stream = Files::get().open(*path, "rb");
    if (!archive.stream || openIndex(archive) != 0) {
        archive = {};
        return -1;
    }
    if (prefix.starts_with('\\')) prefix.remove_prefix(1);
    archive.prefix = prefix.empty() ? "." : prefix;
    if (!archive.prefix.ends_with('\\')) archive.prefix += '\\';
    return 0;
}

void dbArchiveClose(DbArchive& archive) { archive = {}; }

std::string_view dbArchiveFromRoot(std::string_view name) {
    if (name.starts_with('.')) name.remove_prefix(name.starts_with(".\\") ? 2 : 1);
    return name;
}

int dbArchiveFolder(const DbArchive& archive, std::string_view name) {
    if (name.empty()) return archive.folders.count() > 0 ? 0 : -1;
    return assocFind(archive.folders, name);
}

int dbArchiveLookup(const DbArchive& archive, std::string_view name, DbFileInfo& info) {
    if (!archive.stream) return -1;
    name = dbArchiveFromRoot(name);
    const size_t separator = name.rfind('\\');
    const bool inRoot = separator == name.npos;
    const int folder = dbArchiveFolder(archive, inRoot ? "" : name.substr(0, separator));
    if (folder < 0) return -1;

    const AssocList& files = archive.files[size_t(folder)];
    const int index = assocFind(files, inRoot ? name : name.substr(separator + 1));
    if (index < 0) return -1;
    std::memcpy(&info, files.entries[size_t(index)].data().data(), sizeof info);
    return 0;
}

int dbArchiveEntryRead(AssocStream& stream, std::span<uint8_t> data) {
    uint8_t stored[entrySize];
    if (data.size() != entrySize || stream.read(stored, entrySize) != entrySize) return -1;
    ByteReader fields(stored);
    DbFileInfo info;
    info.kind = fields.u32be();
    info.offset = fields.u32be();
    info.size = fields.u32be();
    info.storedSize = fields.u32be();
    std::memcpy(data.data(), &info, sizeof info);
    return 0;
}

int dbArchiveEntryWrite(AssocStream& stream, std::span<const uint8_t> data) {
    if (data.size() != entrySize) return -1;
    DbFileInfo info;
    std::memcpy(&info, data.data(), sizeof info);
    ByteWriter fields;
    for (const uint32_t field : {info.kind, info.offset, info.size, info.storedSize})
        fields.u32be(field);
    return stream.write(fields.data.data(), entrySize) == entrySize ? 0 : -1;
}
