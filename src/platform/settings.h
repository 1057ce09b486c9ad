// The display settings of this machine: a small text file in the user's folder, "key = value" a
// line, shared by all data folders. Keys: xRes, yRes, DisplayDevice, fullScreen, drives.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// Nothing when the key is missing. xRes and yRes are a size that the game offers: the next smaller
// one, when another is asked for.
std::optional<std::string> settingsText(std::string_view key);
std::optional<int> settingsNumber(std::string_view key);

[[nodiscard]] bool settingsWrite(std::string_view key, std::string_view value);
