// The compression of archive entries: literals, and matches in the last 4096 bytes.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

// Returns the number of bytes written, or nothing when they don't fit.
[[nodiscard]] std::optional<size_t> lzssDecode(std::span<const uint8_t> stored,
                                               std::span<uint8_t> decoded);
