// Opcodes that are kept free, or were never anything but a name.
#include "game/builtin/table.h"

namespace {

void notDefined(const Arguments& arguments) {
    interpretError("%s not defined", arguments.builtin());
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x8091, "setglobalmousefunc", 0, none, notDefined},
    {0x80AE, "op_shipmainpower", 0, none, notDefined},
    {0x80AF, "op_shipresource", 0, none, notDefined},
    {0x80B0, "op_shipresourcestate", 0, none, notDefined},
    {0x80B1, "op_shipprimarypower", 0, none, notDefined},
    {0x80B2, "op_shipsecondarypower", 0, none, notDefined},
    {0x80B3, "op_shipsystem", 0, none, notDefined},
    {0x80B4, "op_shipsystemresource", 0, none, notDefined},
    {0x80B5, "op_shipdamagelocation", 0, none, notDefined},
    {0x80B6, "op_shipdamageresource", 0, none, notDefined},
};

}  // namespace

std::span<const BuiltinRow> reservedBuiltins() { return rows; }
