#include "base/text.h"

#include <algorithm>
#include <cstdio>
#include <limits>

char textLower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }
char textUpper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; }

std::string textLower(std::string_view text) {
    std::string result(text);
    for (char& c : result) c = textLower(c);
    return result;
}

std::string textUpper(std::string_view text) {
    std::string result(text);
    for (char& c : result) c = textUpper(c);
    return result;
}

int textCompareNoCase(std::string_view a, std::string_view b) {
    const size_t common = std::min(a.size(), b.size());
    for (size_t i = 0; i < common; ++i) {
        const int difference = static_cast<unsigned char>(textLower(a[i])) -
                               static_cast<unsigned char>(textLower(b[i]));
        if (difference != 0) return difference;
    }
    return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}

bool textEqualNoCase(std::string_view a, std::string_view b) {
    return a.size() == b.size() && textCompareNoCase(a, b) == 0;
}

bool textStartsNoCase(std::string_view text, std::string_view start) {
    return textEqualNoCase(text.substr(0, start.size()), start);
}

bool textEndsNoCase(std::string_view text, std::string_view end) {
    return text.size() >= end.size() && textEqualNoCase(text.substr(text.size() - end.size()), end);
}

std::string_view textTrim(std::string_view text) {
    text = text.substr(0, text.find_last_not_of(textBlanks) + 1);
    return textTrimStart(text);
}

std::string_view textTrimStart(std::string_view text, std::string_view blanks) {
    return text.substr(std::min(text.find_first_not_of(blanks), text.size()));
}

std::vector<std::string_view> textSplit(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    for (;;) {
        const size_t end = text.find(separator);
        pieces.push_back(text.substr(0, end));
        if (end == std::string_view::npos) return pieces;
        text.remove_prefix(end + 1);
    }
}

std::string_view textBareNumber(std::string_view text) {
    text = textTrim(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    return text;
}

int textLeadingInt(std::string_view text) {
    text = textBareNumber(text);
    int value = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (result.ec != std::errc::result_out_of_range) return value;
    return text.starts_with('-') ? std::numeric_limits<int>::min()
                                 : std::numeric_limits<int>::max();
}

double textLeadingDouble(std::string_view text) {
    text = textBareNumber(text);
    double value = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (result.ec == std::errc::result_out_of_range) {
        // Too small reads as 0. What is too large has a positive exponent or many digits.
        const std::string_view number =
            text.substr(0, static_cast<size_t>(result.ptr - text.data()));
        const bool tiny = number.find("e-") != number.npos || number.find("E-") != number.npos ||
                          number.starts_with("0.") || number.starts_with("-0.");
        if (tiny) return 0;
        return text.starts_with('-') ? std::numeric_limits<double>::lowest()
                                     : std::numeric_limits<double>::max();
    }
    return std::isfinite(value) ? value : 0;
}

uint32_t textHash(std::string_view text) {
    uint32_t hash = 2166136261;
    for (const char c : text) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619;
    return hash;
}

std::string textFormatList(const char* format, va_list arguments) {
    va_list again;
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, again);
    va_end(again);
    if (length <= 0) return {};
    std::string text(static_cast<size_t>(length), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, arguments);
    return text;
}

std::string textFormat(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string text = textFormatList(format, arguments);
    va_end(arguments);
    return text;
}

std::string textFillNumber(std::string_view pattern, int number) {
    for (size_t start = pattern.find('%'); start != std::string_view::npos;
         start = pattern.find('%', start + 1)) {
        size_t at = start + 1;
        const bool zeros = at < pattern.size() && pattern[at] == '0';
        size_t width = 0;
        while (at < pattern.size() && pattern[at] >= '0' && pattern[at] <= '9')
            width = std::min<size_t>(width * 10 + static_cast<size_t>(pattern[at++] - '0'), 32);
        if (at >= pattern.size() || pattern[at] != 'd') continue;
        std::string digits = std::to_string(number);
        const size_t sign = zeros && number < 0 ? 1 : 0;
        if (digits.size() < width) digits.insert(sign, width - digits.size(), zeros ? '0' : ' ');
        return std::string(pattern.substr(0, start)) + digits + std::string(pattern.substr(at + 1));
    }
    return std::string(pattern);
}

std::vector<std::string_view> textTokens(std::string_view text, std::string_view separators) {
    std::vector<std::string_view> tokens;
    for (size_t end = 0;;) {
        const size_t start = text.find_first_not_of(separators, end);
        if (start == std::string_view::npos) return tokens;
        end = text.find_first_of(separators, start);
        tokens.push_back(text.substr(start, end - start));
    }
}
