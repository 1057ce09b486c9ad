// Spoken and timed messages.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x81F3, "scriptAddHudDialog", 7, none},   {0x8215, "addlbxdialog", 4, none},
    {0x8216, "op_addLBXTitle", 3, none},       {0x8217, "op_addLBXStardate", 3, none},
    {0x8218, "hudmessagesstart", 0, none},     {0x8219, "hudcleartimedmessages", 0, none},
    {0x8227, "clearDebriefBlocks", 0, none},   {0x8229, "clearDebriefNames", 0, none},
    {0x822B, "clearObjectiveBlocks", 0, none},
};

}  // namespace

std::span<const BuiltinRow> messageBuiltins() { return rows; }
