#include "game/core/config.h"

#include "base/log.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "platform/files.h"

#include <optional>
#include <vector>

namespace {

struct KeyLine {
    std::string_view key, value;
};

// A line as the reader takes it; nothing for comments and lines without a key.
std::optional<KeyLine> parse(std::string_view line) {
    line = line.substr(0, line.find_first_of("\r\n"));
    const size_t equals = line.find('=');
    if (line.starts_with(';') || equals == line.npos) return {};
    const std::string_view key = line.substr(0, equals);
    return KeyLine{key.substr(0, key.find_last_not_of(textBlanks) + 1),
                   textTrimStart(line.substr(equals + 1))};
}

// The key of a line that this writer rewrites: one word, a blank and an equals sign. Lines in
// another form were written by hand and stay as they are.
std::string_view rewrittenKey(std::string_view line) {
    line = textTrimStart(line);
    const std::string_view key = line.substr(0, line.find_first_of(textBlanks));
    return textTrimStart(line.substr(key.size())).starts_with('=') ? key : std::string_view();
}

std::vector<std::string> readLines(DbFile* file) {
    std::vector<std::string> lines;
    for (std::string line; dbfReadLine(line, dbfAnyLength, file);) lines.push_back(line);
    return lines;
}

void endLine(std::string& line) {
    if (!line.ends_with('\n')) line += '\n';
}

}  // namespace

bool configForEach(std::string_view fileName,
                   const std::function<void(std::string_view, std::string_view)>& handle) {
    const DbFilePtr file = fileOpen(fileName, "r");
    if (!file) return false;
    for (std::string line; dbfReadLine(line, dbfAnyLength, file);)
        if (const auto entry = parse(line)) handle(entry->key, entry->value);
    return true;
}

int configWriteValue(std::string_view fileName, std::string_view line) {
    const std::string name(fileName);
    const std::string key(rewrittenKey(line));
    if (key.empty()) {
        debugPrint("Error parsing malformed line (%s) for file (%s)\n", std::string(line).c_str(),
                   name.c_str());
        return -1;
    }

    std::vector<std::string> lines;
    const char* purpose = "rewrite";
    if (const DbFilePtr old = fileOpen(fileName, "rb")) {
        lines = readLines(old);
    } else if (Files::get().info(fileName)) {
        logDataFault(fileName, 0, "", "can't be read, so it is left as it is");
        return -1;
    } else {
        debugPrint("Couldn't open %s...creating it.\n", name.c_str());
        purpose = "write";
    }

    // The last line of a key is the one that counts.
    std::string* last = nullptr;
    for (std::string& one : lines) {
        const auto entry = parse(one);
        if (textEqualNoCase(rewrittenKey(one), key) || (entry && textEqualNoCase(entry->key, key)))
            last = &one;
    }
    if (!last || !textEqualNoCase(rewrittenKey(*last), key)) {
        if (!lines.empty()) endLine(lines.back());
        last = &lines.emplace_back();
    }
    *last = line;
    endLine(*last);

    DbFilePtr file = fileOpen(fileName, "wb");
    if (!file) {
        debugPrint("Error: Couldn't open %s for %s!\n", name.c_str(), purpose);
        return -1;
    }
    for (const std::string& one : lines)
        if (dbfWrite(one.data(), 1, one.size(), file) != one.size()) return -1;
    return dbfClose(file.release()) == 0 ? 0 : -1;
}
