// Libraries, and the making of ships and objects.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80A1, "createlib", 1, none},       {0x80A2, "deletelib", 1, none},
    {0x80A4, "addlibentry", 5, none},     {0x80A5, "deletelibentry", 2, none},
    {0x80A6, "loadship", 1, result},      {0x80A7, "shipaction", 4, none},
    {0x80A8, "loadobject", 1, result},    {0x80A9, "moveobject", 4, none},
    {0x80AA, "deleteobject", 1, none},    {0x80AB, "objectrange", 3, result},
    {0x80AC, "shipname", 2, none},        {0x80AD, "shipsetplayer", 1, none},
    {0x80B7, "setviewrect", 4, none},     {0x80BE, "showview", 1, none},
    {0x80BF, "shipphotoncolor", 2, none}, {0x8133, "loadshipstate", 2, result},
    {0x81ED, "loadshipat", 4, result},    {0x8253, "loadshipstateat", 5, result},
};

}  // namespace

std::span<const BuiltinRow> creationBuiltins() { return rows; }
