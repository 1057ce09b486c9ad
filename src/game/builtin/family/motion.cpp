// Where ships are and how they move.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80CF, "findobj", 1, result},       {0x80D3, "shipsetrelv", 5, none},
    {0x80D4, "shipsetabsv", 4, none},     {0x80D5, "shipsetaim", 3, none},
    {0x80D6, "shipsetcourse", 3, none},   {0x80D9, "InRangeOf", 3, result},
    {0x80DA, "IterateOver", 2, none},     {0x80E5, "moveToOffset", 5, none},
    {0x80E6, "moveBetween", 4, none},     {0x8100, "setshipspeed", 4, none},
    {0x810D, "getObjRadius", 1, result},  {0x812C, "getplanet", 1, result},
    {0x8135, "getPos", 2, result},        {0x8136, "shipGetRelativePos", 2, result},
    {0x8143, "objsettarget", 5, none},    {0x8164, "moveInFrontOf", 4, none},
    {0x8165, "objectGetName", 1, result}, {0x81C7, "getShipDistance", 2, result},
    {0x8231, "shipCollide", 2, none},     {0x823D, "getShipAxis", 3, result},
    {0x8243, "isCelestial", 1, result},
};

}  // namespace

std::span<const BuiltinRow> motionBuiltins() { return rows; }
