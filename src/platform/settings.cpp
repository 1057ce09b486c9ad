#include "platform/settings.h"

#include "base/log.h"
#include "base/text.h"
#include "platform/files.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <utility>
#include <vector>

namespace {

// Pictures of these sizes keep the aspect for which the game's screens are drawn.
constexpr std::pair<int, int> displaySizes[] = {
    {640, 480}, {800, 600}, {1024, 768}, {1152, 864}, {1280, 960}, {1400, 1050}, {1600, 1200},
};

std::string settingsFile() { return Files::get().userRoot() + "/settings.txt"; }

// Nothing when the file is there, but can't be read.
std::optional<std::vector<std::string>> readLines() {
    std::vector<std::string> lines;
    std::ifstream file(settingsFile());
    for (std::string line; std::getline(file, line);) lines.push_back(std::move(line));
    std::error_code unknown;
    if (file.eof() || !std::filesystem::exists(settingsFile(), unknown)) return lines;
    logDataFault(settingsFile(), 0, "", "can't be read, so it is left as it is");
    return {};
}

std::optional<std::string_view> valueOf(std::string_view line, std::string_view key) {
    const size_t equals = line.find('=');
    if (equals == line.npos || !textEqualNoCase(textTrim(line.substr(0, equals)), key)) return {};
    return textTrim(line.substr(equals + 1));
}

std::optional<std::string> rawValue(std::string_view key) {
    for (const std::string& line : readLines().value_or(std::vector<std::string>()))
        if (const auto value = valueOf(line, key)) return std::string(*value);
    return {};
}

// The largest size that fits into the one asked for.
std::optional<std::pair<int, int>> displaySize() {
    const auto width = textToNumber<int>(rawValue("xRes").value_or(""));
    const auto height = textToNumber<int>(rawValue("yRes").value_or(""));
    std::optional<std::pair<int, int>> found;
    for (const auto& [x, y] : displaySizes)
        if (width && height && x <= *width && y <= *height) found = {x, y};
    if (found && found != std::pair(*width, *height))
        logDataFault(settingsFile(), 0, textFormat("%d x %d", *width, *height),
                     textFormat("not offered, so it is %d x %d", found->first, found->second));
    return found;
}

}  // namespace

std::optional<std::string> settingsText(std::string_view key) {
    const bool isWidth = textEqualNoCase(key, "xRes");
    if (!isWidth && !textEqualNoCase(key, "yRes")) return rawValue(key);
    const auto size = displaySize();
    if (!size) return {};
    return std::to_string(isWidth ? size->first : size->second);
}

std::optional<int> settingsNumber(std::string_view key) {
    return textToNumber<int>(settingsText(key).value_or(""));
}

bool settingsWrite(std::string_view key, std::string_view value) {
    auto old = readLines();
    if (!old) return false;
    std::vector<std::string>& lines = *old;
    const std::string changed = std::string(key) + " = " + std::string(value);
    bool found = false;
    for (std::string& line : lines) {
        if (found || !valueOf(line, key)) continue;
        line = changed;
        found = true;
    }
    if (!found) lines.push_back(changed);

    const std::string path = settingsFile(), written = path + ".part";
    std::ofstream file(written);
    for (const std::string& line : lines) file << line << '\n';
    file.close();
    if (file && std::rename(written.c_str(), path.c_str()) == 0) return true;
    std::remove(written.c_str());
    return false;
}
