// Configuration files: lines of "key = value", and comments that begin with ";".
//
// Keys are compared without letter case; when a key stands there twice, the last line counts.
// What a key means is the business of game/shell/configread.h.
#pragma once

#include <functional>
#include <string>
#include <string_view>

// Calls handle for each key line in turn; false when the file can't be opened.
[[nodiscard]] bool configForEach(
    std::string_view fileName,
    const std::function<void(std::string_view key, std::string_view value)>& handle);

// Replaces the line of the same key, or appends the line ("music = 1\n"). Everything else stays as
// it was, and so does the whole file when the writing fails. Gives 0, or -1 when it failed.
int configWriteValue(std::string_view fileName, std::string_view line);
