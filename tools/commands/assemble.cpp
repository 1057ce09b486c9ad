// assemble SOURCE OUTPUT: turns the source of a script into the file that the game runs.
#include "tools/formats/files.h"
#include "tools/script/assembler.h"

#include <cstdio>
#include <fstream>
#include <iterator>

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs("Usage: assemble SOURCE OUTPUT\n", stderr);
        return 2;
    }
    std::ifstream file(arguments[1], std::ios::binary);
    const std::string source{std::istreambuf_iterator<char>(file), {}};
    if (!file) {
        std::fprintf(stderr, "%s can't be read\n", arguments[1]);
        return 1;
    }
    const make::AssembledScript script = make::assembleScript(source, arguments[1]);
    if (!script.error.empty()) {
        std::fprintf(stderr, "%s\n", script.error.c_str());
        return 1;
    }
    if (make::writeFile(arguments[2], script.code)) return 0;
    std::fprintf(stderr, "%s can't be written\n", arguments[2]);
    return 1;
}
