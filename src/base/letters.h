// Which letters the characters of the game's fonts show: those of Windows' western code page.
#pragma once

#include <string>
#include <string_view>

// In Unicode; 0 for a character without a letter.
constexpr char32_t letterOfCharacter(int character) {
    // From 128 on, where Unicode has nothing to see.
    constexpr char16_t extras[32] = {
        0x20AC, 0,      0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
        0x2039, 0x0152, 0,      0x017D, 0,      0,      0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
        0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0,      0x017E, 0x0178};
    if (character < 32 || character > 255 || character == 127) return 0;
    return character >= 128 && character < 160 ? extras[character - 128]
                                               : static_cast<char32_t>(character);
}

// What the fonts have of a text from outside the game, which is in UTF-8.
std::string charactersOfText(std::string_view text);
