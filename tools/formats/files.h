// Reading sources, and writing what a maker made.
#pragma once

#include "base/reader.h"

#include <filesystem>
#include <span>
#include <string>

namespace make {

std::string readText(const std::filesystem::path&);  // empty when it can't be read
inline Bytes toBytes(std::string_view text) { return {text.begin(), text.end()}; }

// Makes the folders above the file too.
[[nodiscard]] bool writeFile(const std::filesystem::path&, std::span<const uint8_t>);

}  // namespace make
