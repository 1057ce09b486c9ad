// How fast game files come in: opening an archive of 10,000 entries takes less than 10 ms, and LZSS
// gives 200 MB or more a second. A plain copy of the same bytes stands beside it.
#include "tools/formats/archive.h"
#include "base/random.h"
#include "tests/support/datafolder.h"
#include "Wbx/color.h"
#include "Wbx/database.h"
#include "Wbx/lzss.h"

#include <benchmark/benchmark.h>

static void openArchive(benchmark::State& state) {
    DataFolder folder;
    make::Archive archive;
    for (int i = 0; i < 10000; ++i) {
        const std::string name =
            "folder" + std::to_string(i % 40) + "/file" + std::to_string(i) + ".pcx";
        if (!archive.add(name, Bytes(10), make::Storage::stored)) state.SkipWithError("not packed");
    }
    folder.put("data.dat", archive.pack());
    for (auto _ : state) {
        DbDatabase* database = dbOpen("data.dat", "", "");
        if (!database) state.SkipWithError("not opened");
        dbClose(database);
    }
}
BENCHMARK(openArchive)->Unit(benchmark::kMillisecond);

// What screens are made of: surfaces with little noise, edges, and lines of text.
static Bytes screenBytes() {
    Bytes bytes;
    DecorRandom random;
    for (int y = 0; y < 480; ++y) {
        for (int x = 0; x < 640; ++x) {
            const int noise = random.next() >> 12;
            const bool panel = x / 80 % 2 == y / 60 % 2;
            bytes.push_back(uint8_t(panel ? 40 + y / 60 : 18 + x / 64 + noise));
        }
    }
    for (int i = 0; i < 4000; ++i) {
        const std::string line = "object_" + std::to_string(i * 37 % 1000) + " = model, speed " +
                                 std::to_string(i) + "\r\n";
        bytes.insert(bytes.end(), line.begin(), line.end());
    }
    return bytes;
}

static void lzss(benchmark::State& state) {
    const Bytes bytes = screenBytes(), stored = make::lzssEncode(bytes);
    Bytes decoded(bytes.size());
    for (auto _ : state) {
        if (lzssDecode(stored, decoded) != bytes.size()) state.SkipWithError("not decoded");
        benchmark::DoNotOptimize(decoded.data());
    }
    state.SetBytesProcessed(int64_t(bytes.size()) * state.iterations());
    state.counters["stored per byte"] = double(stored.size()) / double(bytes.size());
}
BENCHMARK(lzss);

static void copy(benchmark::State& state) {
    const Bytes bytes = screenBytes();
    Bytes copied(bytes.size());
    for (auto _ : state) {
        std::copy(bytes.begin(), bytes.end(), copied.begin());
        benchmark::DoNotOptimize(copied.data());
    }
    state.SetBytesProcessed(int64_t(bytes.size()) * state.iterations());
}
BENCHMARK(copy);

// A screen with a palette of its own pays this once.
static void colorTablesOfAPalette(benchmark::State& state) {
    ColorPalette palette;
    DecorRandom random;
    for (uint8_t& value : palette) value = uint8_t(random.next() >> 7);
    for (auto _ : state) colorBuildTables(palette);
}
BENCHMARK(colorTablesOfAPalette)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
