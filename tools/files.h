// Writing what a maker made.
#pragma once

#include <filesystem>
#include <span>

namespace make {

// Makes the folders above the file too.
[[nodiscard]] bool writeFile(const std::filesystem::path&, std::span<const uint8_t>);

}  // namespace make
