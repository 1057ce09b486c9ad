#include "game/station/library.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/core/files.h"

#include <algorithm>
#include <map>

namespace {

constexpr char languageLetter = 'e';

struct IndexEntry : LibraryIndexLine {
    bool overridden = false;  // by a script's entry, even one that was deleted since
};

struct ScriptLibrary {
    std::string folder;
    std::vector<IndexEntry> index;
    std::map<std::string, LibraryEntry, TextLessNoCase> entries;
};
ProgramState<std::map<std::string, ScriptLibrary, TextLessNoCase>> libraries;

template <class Map>
typename Map::mapped_type* findIn(Map& map, std::string_view name) {
    const auto found = map.find(name);
    return found == map.end() ? nullptr : &found->second;
}

GamePath pathOf(const ScriptLibrary& library, const std::string& file) {
    return mainResolvePath(library.folder.empty() ? file : library.folder + "/" + file);
}

std::optional<LibraryEntry> findDiskEntry(const ScriptLibrary& library, const IndexEntry& line) {
    std::string file = line.file;
    file.back() = languageLetter;
    const GamePath path = pathOf(library, file);
    const auto bytes = fileLoadWhole(path);
    if (!bytes) {
        debugPrint("findDiskEntry: Couldn't find database file %s\n", path.c_str());
        logMissing("library topic", path);
        return {};
    }
    std::string fault;
    std::optional<LibraryEntry> entry = libraryReadTopic(textOf(*bytes), line.topic, fault);
    if (!entry) {
        debugPrint("%s\n", fault.c_str());
        logDataFault(path, 0, "", fault);
    }
    return entry;
}

}  // namespace

bool libraryCreate(std::string_view name) {
    return libraries->try_emplace(std::string(name)).second;
}
bool libraryDelete(std::string_view name) { return libraries->erase(std::string(name)) > 0; }
void libraryFreeAll() { libraries->clear(); }

bool librarySetDatabaseLocation(std::string_view name, std::string_view folder) {
    ScriptLibrary* const library = findIn(*libraries, name);
    if (!library) {
        debugPrint("librarySetDatabaseLocation: Couldn't find library %s\n",
                   std::string(name).c_str());
        return false;
    }
    library->folder = folder;
    const GamePath path = pathOf(*library, textFormat("index%c.dbi", languageLetter));
    const DbFilePtr file = fileOpen(path, "rb");
    const auto bytes = dbfReadWhole(file);
    if (!bytes) {
        debugPrint("librarySetDatabaseLocation: Couldn't find index file %s\n", path.c_str());
        logMissing("library index", path);
        return false;
    }
    const auto complain = [&](int line) {
        debugPrint("Badly formed line in index %s\n", path.c_str());
        logDataFault(path, line, "", "a topic, a colon and a file name are expected");
    };
    for (const LibraryIndexLine& line : libraryReadIndex(textOf(*bytes), complain))
        library->index.push_back({line, library->entries.contains(line.topic)});
    return true;
}

bool libraryAddEntry(std::string_view name, std::string_view topic, std::string_view text,
                     std::string_view data, int dataKind) {
    ScriptLibrary* const library = findIn(*libraries, name);
    if (!library) return false;
    library->entries[std::string(topic)] = {
        std::string(text), LibraryKind(dataKind), std::string(dataKind != 0 ? data : ""), {}};
    for (IndexEntry& line : library->index) line.overridden |= textEqualNoCase(line.topic, topic);
    return true;
}

bool libraryAddCrossRef(std::string_view name, std::string_view topic, std::string_view other) {
    ScriptLibrary* const library = findIn(*libraries, name);
    LibraryEntry* const entry = library ? findIn(library->entries, topic) : nullptr;
    if (entry) entry->crossRefs.emplace_back(other);
    return entry != nullptr;
}

bool libraryDeleteEntry(std::string_view name, std::string_view topic) {
    ScriptLibrary* const library = findIn(*libraries, name);
    return library && library->entries.erase(std::string(topic)) > 0;
}

std::optional<LibraryEntry> libraryGetEntry(std::string_view name, std::string_view topic) {
    ScriptLibrary* const library = findIn(*libraries, name);
    if (!library) return {};
    if (const LibraryEntry* const entry = findIn(library->entries, topic)) return *entry;
    for (const IndexEntry& line : library->index)
        if (textEqualNoCase(line.topic, topic)) return findDiskEntry(*library, line);
    return {};
}

std::vector<std::string> libraryGetCrossRefs(std::string_view name, std::string_view topic) {
    return libraryGetEntry(name, topic).value_or(LibraryEntry()).crossRefs;
}

std::vector<std::string> libraryGetTopics(std::string_view name) {
    const ScriptLibrary* const library = findIn(*libraries, name);
    if (!library) return {};
    std::vector<std::string> topics;
    for (const auto& entry : library->entries) topics.push_back(entry.first);
    for (const IndexEntry& line : library->index)
        if (!line.overridden) topics.push_back(line.topic);
    std::ranges::stable_sort(topics, TextLessNoCase());
    return topics;
}
