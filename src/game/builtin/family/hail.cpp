// Hails, message tables and the captain's log.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x80D7, "addhail", 2, none},
    {0x80D8, "removehail", 2, none},
    {0x80DC, "mmSayMessage", 3, none},
    {0x80DD, "mmsayReply", 3, none},
    {0x80DE, "mmsayOption", 3, none},
    {0x80DF, "mmsayOptScored", 4, none},
    {0x80E4, "debug", 1, none},
    {0x80EF, "addheliowardhail", 0, none},
    {0x80F6, "shipsetdefaultmessage", 6, none},
    {0x80F7, "shipflushdefaultmessage", 1, none},
    {0x80FE, "op_history", 1, none},
    {0x80FF, "op_historyclear", 0, none},
    {0x8144, "shipsetdeathmsg", 4, none},
    {0x8145, "shipsetdisabledmsg", 4, none},
    {0x8154, "docaptainslog", 7, none},
    {0x8163, "setDiaMediaCallback", 1, none},
    {0x8169, "mmqmessage", 3, none},
    {0x816A, "stringsGet", 2, result},
    {0x816B, "mmqclear", 0, none},
    {0x816D, "shipSetDbaseIndexMsg", 7, none},
    {0x8184, "shipsetextramsg", 6, none},
    {0x81F1, "hudfreevoicequeue", 0, none},
    {0x81F2, "hudclearvoicequeue", 0, none},
};

}  // namespace

std::span<const BuiltinRow> hailBuiltins() { return rows; }
