#include "game/sound/jumplist.h"

#include "base/reader.h"
#include "base/text.h"
#include "game/core/debug.h"

#include <algorithm>

namespace {

constexpr size_t longestName = 7;
constexpr int mostParts = 255;

using Words = std::vector<std::string_view>;

std::optional<std::string_view> nextLine(LineReader& lines) {
    while (const auto line = lines.next())
        if (const auto text = textTrim(*line); !text.starts_with('#')) return text;
    return {};
}

Words wordsOf(std::string_view line) {
    Words words;
    for (const std::string_view word : textSplit(line, ' '))
        if (!word.empty()) words.push_back(word);
    return words;
}

std::string shortName(std::string_view name) { return std::string(name.substr(0, longestName)); }

template <class Named>
std::optional<size_t> findByName(const std::vector<Named>& list, std::string_view name) {
    for (size_t i = 0; i < list.size(); ++i)
        if (textEqualNoCase(list[i].name, shortName(name))) return i;
    return {};
}

// The names of song and parts; returns the parts' lines.
std::vector<Words> readNames(std::string_view text, MusicSong& song) {
    LineReader lines(text);
    song.name = shortName(nextLine(lines).value_or(""));
    const int count = std::min(textLeadingInt(nextLine(lines).value_or("")), mostParts);
    std::vector<Words> parts;
    while (std::ssize(parts) < count) {
        Words words = wordsOf(nextLine(lines).value_or(""));
        if (words.empty()) {
            debugPrint("Not enough info in jumpList %s\n", song.name.c_str());
            break;
        }
        song.parts.push_back({shortName(words[0]), {}, {}});
        parts.push_back(std::move(words));
    }
    return parts;
}

void readItem(const std::vector<MusicSong>& songs, size_t own, MusicPart& part,
              std::string_view key, std::string_view value) {
    const bool ends = textEqualNoCase(value, "end");
    if (key.starts_with('@')) {
        if (!textEqualNoCase(key, "@tag")) return;
        part.tag = shortName(value);
        if (ends) part.jumps[own].reset();
    } else if (const auto song = findByName(songs, key)) {
        const bool nowhere = ends || textEqualNoCase(value, "none");
        part.jumps[*song] = nowhere ? std::nullopt : findByName(songs[*song].parts, value);
    } else {
        debugPrint("Couldn't find list '%s'\n", std::string(key).c_str());
    }
}

}  // namespace

std::vector<MusicSong> musicReadJumpLists(std::span<const std::string> texts) {
    std::vector<MusicSong> songs(texts.size());
    std::vector<std::vector<Words>> lines;
    for (size_t song = 0; song < songs.size(); ++song)
        lines.push_back(readNames(texts[song], songs[song]));

    for (size_t song = 0; song < songs.size(); ++song)
        for (size_t number = 0; number < lines[song].size(); ++number) {
            MusicPart& part = songs[song].parts[number];
            part.jumps.resize(songs.size());
            part.jumps[song] = (number + 1) % lines[song].size();
            const Words& words = lines[song][number];
            for (size_t word = 1; word + 1 < words.size(); word += 2)
                readItem(songs, song, part, words[word], words[word + 1]);
        }
    return songs;
}
