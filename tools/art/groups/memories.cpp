// What the captains know: CLASS.txt becomes the one memory file of that class, which it uses
// against every opponent. A plan has three lines: "plan NAME", "reward WEIGHTS" and "harm WEIGHTS".
#include "tools/art/group.h"

#include <cstdio>
#include <iterator>
#include <sstream>

namespace make {
namespace {

constexpr uint16_t version = 101;

void putName(ByteWriter& writer, std::string_view name) {
    writer.text(name);
    writer.u8(0);
}

// What follows the word on the next line that isn't a comment.
std::optional<std::istringstream> take(std::istream& text, std::string_view word) {
    std::string line;
    while (std::getline(text, line) && line.starts_with('#')) {
    }
    if (!line.starts_with(word)) return std::nullopt;
    return std::istringstream(line.substr(word.size()));
}

[[nodiscard]] bool putWeights(ByteWriter& writer, std::optional<std::istringstream> line) {
    if (!line) return false;
    const std::vector<float> weights(std::istream_iterator<float>(*line), {});
    writer.u16be(uint16_t(weights.size()));
    for (const float weight : weights) writer.f32be(weight);
    return line->eof();
}

std::optional<Bytes> packMemory(const std::string& ship, const std::string& source) {
    std::istringstream text(source);
    ByteWriter plans, file;
    uint16_t count = 0;
    for (; auto head = take(text, "plan "); ++count) {
        std::string name;
        *head >> name;
        putName(plans, name);
        if (!putWeights(plans, take(text, "reward ")) || !putWeights(plans, take(text, "harm ")))
            return std::nullopt;
    }
    if (!text.eof()) return std::nullopt;
    file.u16be(version);
    putName(file, "ships\\" + ship);
    putName(file, ship);
    file.u16be(count);
    file.bytes(plans.data);
    return file.data;
}

}  // namespace

Made makeGroup(const fs::path& folder) {
    Files files;
    for (const auto& entry : fs::directory_iterator(folder)) {
        const std::string ship = entry.path().stem().string();
        const auto bytes = packMemory(ship, readText(entry.path()));
        if (!bytes) {
            std::fprintf(stderr, "%s: a line is out of place\n", entry.path().c_str());
            return std::nullopt;
        }
        files["ships/" + ship + '/' + ship + ".mem"] = *bytes;
    }
    return files;
}

}  // namespace make
