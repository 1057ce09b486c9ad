// The compression of archive entries: single bytes, and copies of up to 18 bytes out of the last
// 4096. There is no end mark: a stream ends with its stored bytes.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

class FileStream;

// The number of bytes written, or nothing when they don't fit.
[[nodiscard]] std::optional<size_t> lzssDecode(std::span<const uint8_t> stored,
                                               std::span<uint8_t> decoded);
// The same into a file; nothing when it can't be written.
[[nodiscard]] std::optional<size_t> lzssDecodeToFile(std::span<const uint8_t> stored,
                                                     FileStream& output);
