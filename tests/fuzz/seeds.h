// Good inputs to begin with: written into the corpus folder of a fuzzing program, its last
// argument.
#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <span>
#include <string>

inline void fuzzSeed(int argc, char** argv, const std::string& name,
                     std::span<const uint8_t> data) {
    if (argc < 2 || !std::filesystem::is_directory(argv[argc - 1])) return;
    std::ofstream out(std::filesystem::path(argv[argc - 1]) / ("seed-" + name), std::ios::binary);
    out.write(reinterpret_cast<const char*>(data.data()),
              static_cast<std::streamsize>(data.size()));
}
