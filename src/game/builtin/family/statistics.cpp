// A ship's figures, the score and the stardate.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80C1, "incrementScore", 1, none},
    {0x80C2, "getscore", 0, result},
    {0x80C3, "setscore", 1, none},
    {0x80C4, "getcurrentstardate", 0, result},
    {0x80C5, "getStarDate", 1, none},
    {0x80C6, "getshipstat", 2, result},
    {0x80C7, "getshippower", 2, result},
    {0x80C8, "getshipspeed", 1, result},
    {0x8155, "shipsetnumphotons", 2, none},
    {0x8156, "shipgetnumphotons", 1, result},
    {0x8157, "shipcheckresource", 2, result},
    {0x8160, "shipgetnumphotons2", 1, result},
};

}  // namespace

std::span<const BuiltinRow> statisticsBuiltins() { return rows; }
