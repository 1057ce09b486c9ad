// The index of a resource archive: a list of folders, and for each of them a list of files that
// tells where an entry's bytes lie and how they are stored. Used by the database only.
#pragma once

#include "Wbx/assoc.h"
#include "Wbx/database.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct DbArchive {
    std::unique_ptr<FileStream> stream;  // null: the database has no archive
    std::string prefix;                  // in front of every name that is looked up
    AssocList folders;                   // the first one is the root
    std::vector<AssocList> files;        // one list for each folder
};

// Without a path there is nothing to open, and that is a success.
[[nodiscard]] int dbArchiveOpen(DbArchive&, std::optional<std::string_view> path,
                                std::string_view prefix);
void dbArchiveClose(DbArchive&);
// Without the "." or ".\" that stands for the root.
std::string_view dbArchiveFromRoot(std::string_view name);
// The folder's index in the list, or -1. Without a name it is the root.
int dbArchiveFolder(const DbArchive&, std::string_view name);
int dbArchiveLookup(const DbArchive&, std::string_view name, DbFileInfo& info);

int dbArchiveEntryRead(AssocStream&, std::span<uint8_t> data);
int dbArchiveEntryWrite(AssocStream&, std::span<const uint8_t> data);
