// Movies, lists of files and words of a text.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x8079, "stopmovie", 0, none},        {0x807A, "playmovie", 1, none},
    {0x807B, "setmovieflags", 1, none},    {0x807C, "playmovieat", 5, none},
    {0x809F, "selectfilelist", 2, result}, {0x80A0, "tokenize", 3, result},
};

}  // namespace

std::span<const BuiltinRow> mediaBuiltins() { return rows; }
