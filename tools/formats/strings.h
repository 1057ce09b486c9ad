// Texts: numbered ones (".sdb"), and "language.csv", which translates those in the program.
#pragma once

#include "base/reader.h"

#include <string>

namespace make {

Bytes packStrings(const std::vector<std::string>&);
// Lines of a number and its text. Numbers between them have no text.
std::vector<std::string> readNumberedTexts(std::string_view source);

struct Translation {
    std::string source, shown;
};
std::string packTranslations(const std::vector<Translation>&);

}  // namespace make
