// Opcodes that are kept free, or were never anything but a name.
#include "game/builtin/table.h"

namespace {

void notDefined(const Arguments& arguments) {
    interpretError("%s not defined", arguments.builtin());
}

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80F0, "", 0, result},
    {0x80F1, "", 1, none},
    {0x80F2, "", 0, result},
    {0x80F3, "", 0, result},
    {0x813B, "", 1, none},
    {0x814B, "", 1, none},
    {0x814C, "", 2, none},
    {0x8151, "", 2, result},
    {0x8152, "", 2, result},
    {0x8153, "", 1, result},
    {0x8158, "", 2, none},
    {0x8159, "", 2, none},
    {0x815A, "", 2, none},
    {0x815B, "", 1, none},
    {0x815E, "", 0, result},
    {0x815F, "", 1, none},
    {0x8166, "", 2, result},
    {0x8167, "", 1, result},
    {0x8172, "", 1, result},
    {0x8186, "", 0, result},
    {0x8189, "", 1, none},
    {0x824E, "", 0, none},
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
