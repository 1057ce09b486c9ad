// The library computer's databases.
#pragma once

#include <cstdint>
#include <string_view>

int libraryCreate(std::string_view name);
int libraryDelete(std::string_view name);
int libraryAddEntry(std::string_view library, std::string_view topic, std::string_view text,
                    std::string_view data, int dataKind);
int libraryDeleteEntry(std::string_view library, std::string_view topic);
int librarySetDatabaseLocation(std::string_view name, std::string_view folder);
void libraryFreeAll();

// A frame of the movie that the station shows, and its 256 screen colors.
void libraryStationSetImage(const uint8_t* pixels, const uint16_t* colors, int width, int height);
