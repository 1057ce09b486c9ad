// Conversations and messages.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x804C, "sayQuit", 0, none},         {0x804D, "sayEnd", 0, none},
    {0x804E, "sayStart", 0, none},        {0x804F, "sayStartAt", 1, none},
    {0x8050, "sayTitle", 1, none},        {0x8051, "sayGoto", 1, none},
    {0x8052, "sayReply", 2, none},        {0x8053, "sayOption", 2, none},
    {0x8054, "sayMsg", 2, none},          {0x8055, "sayreplywindow", 5, none},
    {0x8056, "sayoptionwindow", 5, none}, {0x8057, "sayborder", 2, none},
    {0x8058, "sayscrollup", 6, none},     {0x8059, "sayscrolldown", 6, none},
    {0x805A, "saysetspacing", 1, none},   {0x805B, "sayoptioncolor", 3, none},
    {0x805C, "sayreplycolor", 3, none},   {0x805D, "sayRestart", 0, none},
    {0x805E, "sayGetChoice", 0, result},  {0x805F, "sayreplyflags", 1, none},
    {0x8060, "sayoptionflags", 1, none},  {0x8061, "sayMsgTimeout", 1, none},
    {0x809E, "SetOneOptPause", 1, none},  {0x80C0, "sayOptScored", 3, none},
};

}  // namespace

std::span<const BuiltinRow> dialogBuiltins() { return rows; }
