// Packs files into an archive: "data.dat", "patch.dat" and "music.dat" are made here.
//
// Folders come into being with the files in them, and all names are kept in capitals, as the
// game looks them up.
#pragma once

#include "base/reader.h"
#include "base/text.h"

#include <map>
#include <string>

namespace make {

enum class Storage : uint32_t {
    unmarked = 0,  // packed as one piece, like lzss
    lzss = 0x10,
    stored = 0x20,
    blocks = 0x40,  // packed in pieces of 16384 bytes, so that the game can seek in it
};

class Archive {
public:
    // The path counts from the archive's root; slashes and backslashes are the same.
    // A second file of the same name replaces the first. False for a name that the index
    // can't hold: an empty one, or a part of more than 255 letters.
    [[nodiscard]] bool add(std::string_view path, Bytes data, Storage = Storage::lzss);
    Bytes pack() const;

private:
    struct Entry {
        Bytes stored;
        Storage storage;
        size_t size;
    };
    using Folder = std::map<std::string, Entry, TextLessNoCase>;

    std::map<std::string, Folder, TextLessNoCase> folders{{"", {}}};  // the first is the root
};

Bytes lzssEncode(std::span<const uint8_t>);

// The sorted lists that an archive's index consists of: keys with data of one size each.
using AssocEntries = std::map<std::string, Bytes, TextLessNoCase>;
Bytes packAssocList(const AssocEntries&, size_t dataSize);

}  // namespace make
