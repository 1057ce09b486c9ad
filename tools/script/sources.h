// A script with all that it includes, as one row of tokens.
//
// The lines of all files are numbered through, so that one number tells file and line.
#pragma once

#include "tools/script/scanner.h"

#include <filesystem>

namespace make {

class ScriptSources {
public:
    // Included names count from the including file. A file comes in only once. Throws SyntaxError.
    std::vector<Token> scan(std::string_view source, const std::filesystem::path& path);
    std::string place(int line) const;  // "name:line"

private:
    struct File {
        std::filesystem::path path;
        int firstLine;
    };
    std::vector<File> files_;
    int nextLine_ = 1;
};

}  // namespace make
