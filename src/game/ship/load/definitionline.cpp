#include "game/ship/load/definitionline.h"

#include "base/log.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/ship/systems/lookup.h"

#include <algorithm>
#include <limits>

void DefinitionLine::fault(std::string_view what) const { logDataFault(file, number, key, what); }

Resource* DefinitionLine::system(const Ship* ship, std::string_view name) const {
    Resource* const found = shipFindResource(ship, name);
    if (!found) fault("Couldn't find resource \"" + std::string(name) + "\"");
    return found;
}

std::optional<DefinitionLine> definitionSplitLine(std::string_view text, std::string_view file,
                                                  int number) {
    text = text.substr(0, text.find_first_of("\r\n"));
    const size_t colon = text.find(':');
    if (colon == text.npos) return {};
    return DefinitionLine{file, number, text.substr(0, colon),
                          textTrimStart(text.substr(colon + 1), " ")};
}

std::vector<std::string_view> definitionFields(std::string_view value, char separator) {
    std::vector<std::string_view> fields;
    for (size_t end; (end = value.find(separator)) != value.npos;) {
        fields.push_back(value.substr(0, end));
        value = textTrimStart(value.substr(end + 1), " ");
    }
    fields.push_back(value);
    return fields;
}

std::string_view definitionField(const std::vector<std::string_view>& fields, size_t index) {
    return index < fields.size() ? fields[index] : std::string_view("");
}

float definitionFloat(std::string_view text) {
    constexpr double most = std::numeric_limits<float>::max();
    return static_cast<float>(std::clamp(textLeadingDouble(text), -most, most));
}

std::vector<float> definitionFloats(std::string_view text) {
    std::vector<float> numbers;
    for (std::string_view token : textTokens(text, " \t")) {
        token = textBareNumber(token);
        float number = 0;
        const auto [end, error] = std::from_chars(token.begin(), token.end(), number);
        if (error != std::errc() || !std::isfinite(number)) break;
        numbers.push_back(number);
        if (end != token.end()) break;
    }
    return numbers;
}

std::optional<std::string> definitionReadFile(std::string_view path) {
    const auto bytes = fileLoadWhole(path);
    if (!bytes) return {};
    std::string text;
    for (const uint8_t byte : *bytes) {
        if (byte == '\n' && text.ends_with('\r')) text.pop_back();
        text += static_cast<char>(byte);
    }
    return text;
}

std::string shipFolderPath(std::string_view folder, std::string_view name) {
    return std::string("ships/").append(folder).append("/").append(name);
}
