// The assembler of mission scripts: from a readable source to the ".int" file that the interpreter
// runs. The language is told in docs/scripts.md.
#pragma once

#include "base/reader.h"

#include <string>
#include <string_view>

namespace make {

struct AssembledScript {
    Bytes code;         // empty after an error
    std::string error;  // "name:line: what is wrong"
};

[[nodiscard]] AssembledScript assembleScript(std::string_view source, std::string_view name);

}  // namespace make
