// Arrays, files, texts and exported variables.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80F8, "iogetfilelistship", 0, result},
    {0x80F9, "iogetstr", 1, result},
    {0x80FA, "iogetint", 1, result},
    {0x80FC, "srand", 1, none},
    {0x80FD, "op_random", 1, result},
    {0x8101, "timerstart", 0, none},
    {0x8102, "timerelapsed", 0, result},
    {0x8103, "filewrite", 2, none},
    {0x8147, "saveexports", 1, none},
    {0x8148, "loadexports", 1, none},
    {0x814A, "op_doediexports", 0, none},
    {0x814D, "readlnfile", 2, result},
    {0x814F, "atoi", 1, result},
    {0x8173, "arrayadd", 2, result},
    {0x8174, "arraysetelement", 3, none},
    {0x8175, "arrayclear", 1, none},
    {0x8176, "arrayfreeall", 0, none},
    {0x8177, "arraynew", 0, result},
    {0x8178, "arrayquery", 2, result},
    {0x8179, "arrayfree", 1, none},
    {0x817A, "arraygetnumelements", 1, result},
    {0x818D, "strlen", 1, result},
    {0x820D, "getSubString", 3, result},
    {0x820E, "getWord", 2, result},
    {0x820F, "getStringFromUser", 3, none},
    {0x8210, "getLineFromFile", 2, result},
};

}  // namespace

std::span<const BuiltinRow> textBuiltins() { return rows; }
