// The program around a group: PROGRAM SOURCES DATA WORK
//
// What lies open goes into the folder DATA, and WORK/open lists it. What belongs into the archive
// goes below WORK/packed, and WORK/sum changes only when one of those files has.
//
// Several checkouts can share what they have made: VARKESH_ART_CACHE names a folder for that.
#include "base/text.h"
#include "tools/art/group.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <random>

using namespace make;

namespace {

bool liesOpen(const fs::path& path) {
    constexpr std::string_view packed[] = {".pcx", ".bmp", ".flc", ".lwo",
                                           ".lws", ".aaf", ".fon", ".sdb"};
    return std::ranges::find(packed, path.extension().string()) == std::end(packed);
}

void removeLastRun(const fs::path& data, const fs::path& work) {
    const std::string list = readText(work / "open");
    std::error_code gone;
    for (const auto name : textSplit(list, '\n'))
        if (!name.empty()) fs::remove(data / name, gone);
    fs::remove_all(work / "packed", gone);
}

Files readFolder(const fs::path& folder) {
    Files files;
    std::error_code absent;
    for (const auto& entry : fs::recursive_directory_iterator(folder, absent))
        if (entry.is_regular_file())
            files[entry.path().lexically_relative(folder).string()] = toBytes(readText(entry));
    return files;
}

// The same program makes the same files of the same sources.
Made makeOrRecall(const fs::path& program, const fs::path& sources) {
    const char* const cache = std::getenv("VARKESH_ART_CACHE");
    if (!cache) return makeGroup(sources);
    std::string all = readText(program);
    for (const auto& [path, bytes] : readFolder(sources)) all.append(path).append(textOf(bytes));
    const fs::path kept = fs::path(cache) / textFormat("%zx", std::hash<std::string>{}(all));
    if (fs::exists(kept)) return readFolder(kept);

    Made files = makeGroup(sources);
    if (!files) return files;
    const fs::path fresh = kept.string() + '.' + std::to_string(std::random_device{}());
    std::error_code ignored;  // another checkout was faster
    if (std::ranges::all_of(*files,
                            [&](auto& file) { return writeFile(fresh / file.first, file.second); }))
        fs::rename(fresh, kept, ignored);
    fs::remove_all(fresh, ignored);
    return files;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::fprintf(stderr, "Usage: %s SOURCES DATA WORK\n", arguments[0]);
        return 2;
    }
    const fs::path data = arguments[2], work = arguments[3];
    const Made files = makeOrRecall(arguments[0], arguments[1]);
    if (!files) return 1;

    removeLastRun(data, work);
    std::string open, sum;
    bool fine = true;
    for (const auto& [path, bytes] : *files) {
        if (liesOpen(path))
            open += path + '\n';
        else
            sum += textFormat("%s %zx\n", path.c_str(),
                              std::hash<std::string>{}({bytes.begin(), bytes.end()}));
        fine = writeFile((liesOpen(path) ? data : work / "packed") / path, bytes) && fine;
    }
    if (!fs::exists(work / "sum") || readText(work / "sum") != sum)
        fine = fine && writeFile(work / "sum", toBytes(sum));
    return fine && writeFile(work / "open", toBytes(open)) ? 0 : 1;
}
