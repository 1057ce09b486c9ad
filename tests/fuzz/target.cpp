// The program that libFuzzer runs. Its own name tells which reader it feeds.
#include "tests/fuzz/readers.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>

static void (*reader)(std::span<const uint8_t>);

extern "C" int LLVMFuzzerInitialize(int*, char*** arguments) {
    const std::string name = std::filesystem::path((*arguments)[0]).filename();
    for (const FileReader& one : fileReaders)
        if (one.name == name) reader = one.read;
    if (reader) return 0;
    std::fprintf(stderr, "no reader is called %s\n", name.c_str());
    std::exit(1);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // A copy of its own, so that a byte read too far is noticed.
    const std::vector<uint8_t> bytes(data, data + size);
    reader(bytes);
    return 0;
}
