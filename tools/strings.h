// Texts: numbered ones (".sdb"), and "language.csv", which translates those in the program.
#pragma once

#include <string>

#include "base/reader.h"

namespace make {

Bytes packStrings(const std::vector<std::string>&);

struct Translation {
    std::string source, shown;
};
std::string packTranslations(const std::vector<Translation>&);

}  // namespace make
