// The library computer's knowledge: named libraries of topics (docs/library.md).
//
// A topic comes from the files of an index, or from a script, whose entry hides the indexed one.
// Names and topics count in any letter case. Files are read at each look-up.
#pragma once

#include "game/station/library/topicfiles.h"

#include <cstdint>

constexpr std::string_view mainLibrary = "main";  // the one that the station shows

bool libraryCreate(std::string_view name);  // false: it exists
bool libraryDelete(std::string_view name);
void libraryFreeAll();
inline void libraryClearAll() { libraryFreeAll(); }
// Adds the topics of that folder's index. The folder lies below "library", and may be empty.
bool librarySetDatabaseLocation(std::string_view name, std::string_view folder);

// The kind is a LibraryKind. With 0 the entry has no data.
bool libraryAddEntry(std::string_view library, std::string_view topic, std::string_view text,
                     std::string_view data, int dataKind);
bool libraryAddCrossRef(std::string_view library, std::string_view topic, std::string_view other);
bool libraryDeleteEntry(std::string_view library, std::string_view topic);

// These give copies: scripts may change the library at any tick.
std::optional<LibraryEntry> libraryGetEntry(std::string_view library, std::string_view topic);
std::vector<std::string> libraryGetCrossRefs(std::string_view library, std::string_view topic);
std::vector<std::string> libraryGetTopics(std::string_view library);  // sorted

// A frame of the movie that the station shows, and its 256 screen colors.
void libraryStationSetImage(const uint8_t* pixels, const uint16_t* colors, int width, int height);
