// Whole sound files, kept in memory from their first use until the mission ends.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

// Empty while sound is off, and for a file that can't be read; that isn't tried again. The function
// is called when this request has read the file.
std::span<const uint8_t> fileCacheGet(std::string_view name,
                                      const std::function<void(std::span<const uint8_t>)>& loaded);
void fileCacheFreeAll();
