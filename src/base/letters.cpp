#include "base/letters.h"

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>

namespace {

struct Letter {
    char32_t code;
    size_t bytes;
};

// A byte that begins no letter stands for itself: not every shell has UTF-8.
Letter firstLetter(std::string_view text) {
    const auto lead = static_cast<uint8_t>(text.front());
    const auto bytes = static_cast<size_t>(std::countl_one(lead));
    const auto continues = [](char byte) { return (byte & 0xC0) == 0x80; };
    if (bytes < 2 || bytes > 4 || bytes > text.size() ||
        !std::ranges::all_of(text.substr(1, bytes - 1), continues))
        return {lead, 1};
    char32_t code = lead & (0x7F >> bytes);
    for (const char byte : text.substr(1, bytes - 1)) code = code << 6 | (byte & 0x3F);
    return {code, bytes};
}

}  // namespace

std::string charactersOfText(std::string_view text) {
    std::string characters;
    while (!text.empty()) {
        const Letter letter = firstLetter(text);
        text.remove_prefix(letter.bytes);
        for (int character = ' '; character < 256; ++character)
            if (letter.code != 0 && letterOfCharacter(character) == letter.code)
                characters += static_cast<char>(character);
    }
    return characters;
}
