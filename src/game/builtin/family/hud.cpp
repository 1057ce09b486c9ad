// The head-up display, the status bar and effects of the screen.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x8113, "setstatusbar", 5, none},        {0x8114, "updatestatusbar", 3, none},
    {0x8115, "deletestatusbar", 1, none},     {0x8127, "fadefromcolor", 4, none},
    {0x8128, "fadetocolor", 4, none},         {0x8168, "spacesetcolor", 3, none},
    {0x8188, "getdifficulty", 0, result},     {0x821A, "fadeLBXIn", 4, none},
    {0x821B, "fadeLBXOut", 4, none},          {0x8235, "setlbxabortcallback", 1, none},
    {0x8248, "setHelmScreenMap", 1, none},    {0x8256, "setMFDLine", 5, none},
    {0x8257, "setMFDLineSecondary", 5, none}, {0x8258, "clearMFDLines", 0, none},
    {0x825D, "setScienceScanLine", 2, none},  {0x825E, "scriptSetDustState", 1, none},
};

}  // namespace

std::span<const BuiltinRow> hudBuiltins() { return rows; }
