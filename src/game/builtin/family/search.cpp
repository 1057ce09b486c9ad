// Finding ships by their index.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80F4, "netEnumShips", 1, result},     {0x80F5, "netaddship", 2, none},
    {0x81BB, "shipSetIndex", 2, none},       {0x81BC, "shipFindByIndex", 1, result},
    {0x81BD, "shipGetIndex", 1, result},     {0x81BE, "shipGetStatus", 1, result},
    {0x81BF, "shipFindFirst", 1, result},    {0x81C0, "shipFindNext", 2, result},
    {0x823C, "getTeamByIndex", 1, result},   {0x8262, "ship_IsInMask", 2, result},
    {0x8264, "shipFindFirstDOA", 1, result}, {0x8265, "shipFindNextDOA", 2, result},
};

}  // namespace

std::span<const BuiltinRow> searchBuiltins() { return rows; }
