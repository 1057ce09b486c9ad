// Damaged library files: an index names only files that have a name, and no word of a topic is
// lost.
#include "base/reader.h"
#include "game/station/library/topicfiles.h"
#include "tests/fuzz/seeds.h"

#include <algorithm>
#include <cstdlib>

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    fuzzSeed(*argc, *argv, "index", bytesOf("Law:law.dbe\r\n\"Old Iron\":ships/iron.dbx\n"));
    fuzzSeed(*argc, *argv, "topic",
             bytesOf("topic: \"Law\"\ntype: ship\ndata: Probe\ncrossref: a, \"b, c\" d, e\n"
                     "text: What is owed#is owed,\n and more.\n"));
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view text = textOf({data, size});
    for (const LibraryIndexLine& line : libraryReadIndex(text, [](int) {}))
        if (line.file.empty()) std::abort();

    std::string fault;
    const auto entry = libraryReadTopic(text, "law", fault);
    if (entry.has_value() != fault.empty()) std::abort();
    if (!entry) return 0;
    const auto isInk = [](char c) { return c != ' ' && c != '#'; };
    auto missing = std::ranges::count_if(entry->text, isInk);
    for (const std::string& line :
         libraryLayOutText(entry->text, 40, [](char c) { return c & 63; }))
        missing -= std::ranges::count_if(line, isInk);
    if (missing != 0) std::abort();
    return 0;
}
