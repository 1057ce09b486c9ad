// One "key: value" line of a definition file, and the ways in which values are taken apart.
#pragma once

#include "base/text.h"
#include "game/names.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct DefinitionLine {
    std::string_view file;
    int number = 0;
    std::string_view key, value;

    // Tells the file's author, with file, line and key.
    void fault(std::string_view what) const;
    // The ship's system of that name. Null, and a fault, when it has none yet.
    Resource* system(const Ship* ship, std::string_view name) const;
};

// Splits at the first colon; blanks after it are skipped. Nothing for a line without one.
std::optional<DefinitionLine> definitionSplitLine(std::string_view text, std::string_view file,
                                                  int number);
// Splits at every separator. Blanks after one are skipped, blanks before it stay.
std::vector<std::string_view> definitionFields(std::string_view value, char separator = ':');
// The field at this place, or an empty one.
std::string_view definitionField(const std::vector<std::string_view>& fields, size_t index);

float definitionFloat(std::string_view text);  // that it begins with; 0 without one
// The numbers that the text begins with, with white space between them.
std::vector<float> definitionFloats(std::string_view text);

// A whole text file; CR LF reads as LF.
std::optional<std::string> definitionReadFile(std::string_view path);
// "ships/<folder>/<name>"
std::string shipFolderPath(std::string_view folder, std::string_view name);
