// The reader of a star system's text file, "*.zrs". docs/systems.md tells every key.
#pragma once

#include <string_view>

// Fills the system of this index and claims its place. A faulty line is reported and skipped.
void systemParseZrs(std::string_view fileName, std::string_view text, int index);
