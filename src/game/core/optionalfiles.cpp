#include "game/core/optionalfiles.h"

#include "base/text.h"
#include "game/core/files.h"

#include <algorithm>

namespace {

// A path that begins and ends like this.
struct Pattern {
    std::string_view start, end;
};

constexpr Pattern optional[] = {
    {"gfx\\dframes\\", ""},  // the slide show ends where its pictures do
    {"", ".pmc"},
    {"", ".dmc"},  // a macro may be undefined, and the player may have no copy
};

std::string withNumber(std::string_view path, size_t from, size_t to, int number) {
    return std::string(path.substr(0, from))
        .append(textFormat("%0*d", static_cast<int>(to - from), number))
        .append(path.substr(to));
}

// Numbered pictures are read until one is missing, and may begin with 0 or 1. Voices are numbered
// too, but each is needed.
bool bordersOnFrames(std::string_view path) {
    if (textEndsNoCase(path, ".acm")) return false;
    const size_t to = path.rfind('.');
    if (to == path.npos || to == 0) return false;
    const size_t from = path.find_last_not_of("0123456789", to - 1) + 1;
    if (to - from < 2) return false;
    const int number = textLeadingInt(path.substr(from, to - from));
    return fileExists(withNumber(path, from, to, number == 0 ? 1 : number - 1));
}

}  // namespace

bool fileIsOptional(std::string_view path) {
    std::string name(path);
    std::ranges::replace(name, '/', '\\');
    const auto fits = [&name](const Pattern& pattern) {
        return textStartsNoCase(name, pattern.start) && textEndsNoCase(name, pattern.end);
    };
    return std::ranges::any_of(optional, fits) || bordersOnFrames(name);
}
