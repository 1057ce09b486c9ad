// Files that once brought a reader down. tests/fuzz/run leaves new ones in tests/fuzz/found.
#include "tests/fuzz/readers.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>

namespace {

namespace fs = std::filesystem;

// Tests run in the sources' folder or in a build folder below it.
fs::path findFolder() {
    fs::path above = fs::current_path();
    while (!fs::exists(above / "tests/fuzz/found") && above.has_relative_path())
        above = above.parent_path();
    return above / "tests/fuzz/found";
}

TEST(FoundFiles, AreReadToTheirEnd) {
    const fs::path found = findFolder();
    int count = 0;
    for (const FileReader& reader : fileReaders) {
        if (!fs::exists(found / reader.name)) continue;
        for (const auto& entry : fs::directory_iterator(found / reader.name)) {
            SCOPED_TRACE(entry.path().string());
            std::ifstream file(entry.path(), std::ios::binary);
            const std::vector<uint8_t> bytes{std::istreambuf_iterator<char>(file), {}};
            reader.read(bytes);
            ++count;
        }
    }
    EXPECT_GT(count, 0);
}

}  // namespace
