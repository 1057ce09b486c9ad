// pack-world ARCHIVE FOLDER...: one archive of what the groups of the small world have made.
#include "tools/formats/archive.h"
#include "tools/formats/files.h"

#include <cstdio>

namespace fs = std::filesystem;

int main(int count, char** arguments) {
    if (count < 2) {
        std::fputs("Usage: pack-world ARCHIVE FOLDER...\n", stderr);
        return 2;
    }
    make::Archive archive;
    for (const fs::path folder : std::span(arguments + 2, arguments + count)) {
        std::error_code none;  // a group may have only files that lie open
        for (const auto& entry : fs::recursive_directory_iterator(folder, none)) {
            if (!entry.is_regular_file()) continue;
            const std::string name = entry.path().lexically_relative(folder).generic_string();
            if (archive.add(name, make::toBytes(make::readText(entry.path())))) continue;
            std::fprintf(stderr, "pack-world: can't store %s\n", name.c_str());
            return 1;
        }
    }
    return make::writeFile(arguments[1], archive.pack()) ? 0 : 1;
}
