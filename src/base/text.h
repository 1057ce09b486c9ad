// Small services for text: comparison without letter case, splitting, numbers, printf into a
// string.
//
// Letters are ASCII letters, numbers are those of the C locale, whatever the player's language.
// A number that is not finite, or doesn't fit its type, is no number.
#pragma once

#include <charconv>
#include <cmath>
#include <cstdarg>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

char textLower(char c);
char textUpper(char c);
std::string textLower(std::string_view text);
std::string textUpper(std::string_view text);

int textCompareNoCase(std::string_view a, std::string_view b);  // below, equal to or above 0
bool textEqualNoCase(std::string_view a, std::string_view b);
bool textStartsNoCase(std::string_view text, std::string_view start);
bool textEndsNoCase(std::string_view text, std::string_view end);

// For std::map and std::set with keys in any letter case.
struct TextLessNoCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const {
        return textCompareNoCase(a, b) < 0;
    }
};

constexpr std::string_view textBlanks = " \t\r\n\v\f";
std::string_view textTrim(std::string_view text);  // without blanks around it
std::string_view textTrimStart(std::string_view text, std::string_view blanks = textBlanks);
std::vector<std::string_view> textSplit(std::string_view text, char separator);
// The pieces between runs of any of the separators; none is empty.
std::vector<std::string_view> textTokens(std::string_view text,
                                         std::string_view separators = textBlanks);

// What std::from_chars takes no notice of: blanks around a number, and a "+" in front of it.
std::string_view textBareNumber(std::string_view text);

// The whole text as a number, or nothing.
template <class Number>
std::optional<Number> textToNumber(std::string_view text) {
    text = textBareNumber(text);
    Number value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || text.empty()) return {};
    if constexpr (std::is_floating_point_v<Number>)
        if (!std::isfinite(value)) return {};
    return value;
}

// The number that the text begins with, 0 when there is none: what atoi and atof make of it, but
// with defined results for numbers out of range (the nearest one that fits).
int textLeadingInt(std::string_view text);
double textLeadingDouble(std::string_view text);

// A number that stays the same on every machine and in every version of the game.
uint32_t textHash(std::string_view text);

[[gnu::format(printf, 1, 2)]] std::string textFormat(const char* format, ...);
std::string textFormatList(const char* format, va_list arguments);

// Replaces the one "%d", "%02d", "%3d"... of a file-name pattern by a number. A pattern from a
// data file goes through this, never to printf; everything else in it stays as it is.
std::string textFillNumber(std::string_view pattern, int number);
