// How fast game files come in: opening an archive of 10,000 entries takes less than 10 ms, and LZSS
// gives 200 MB or more a second.
#include "tools/formats/archive.h"

#include "base/random.h"
#include "bench/limits.h"
#include "tests/support/datafolder.h"
#include "Wbx/database.h"
#include "Wbx/lzss.h"

static void openArchive(bench::Limits& limits) {
    DataFolder folder;
    make::Archive archive;
    for (int i = 0; i < 10000; ++i) {
        const std::string name =
            "folder" + std::to_string(i % 40) + "/file" + std::to_string(i) + ".pcx";
        limits.require("packed", archive.add(name, Bytes(10), make::Storage::stored));
    }
    folder.put("data.dat", archive.pack());
    const auto open = [&] {
        DbDatabase* database = dbOpen("data.dat", "", "");
        limits.require("opened", database);
        dbClose(database);
    };
    limits.atMost("opening an archive, ms", bench::bestOf(20, open), 10);
}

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

static void unpack(bench::Limits& limits) {
    const Bytes bytes = screenBytes(), stored = make::lzssEncode(bytes);
    Bytes decoded(bytes.size());
    const double time = bench::bestOf(100, [&] { (void)lzssDecode(stored, decoded); });
    limits.require("decoded", decoded == bytes);
    limits.atLeast("LZSS, MB a second", double(bytes.size()) / time / 1000, 200);
}

int main() {
    bench::Limits limits;
    openArchive(limits);
    unpack(limits);
    return limits.exitCode();
}
