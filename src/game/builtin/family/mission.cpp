// Objectives, deadlines, and a mission's begin and end.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x810B, "SetExitMissionCallback", 1, none},
    {0x8111, "beginmission", 0, none},
    {0x8112, "endmission", 0, none},
    {0x8120, "shipaddobjective", 4, none},
    {0x8121, "shipdeleteobjective", 2, none},
    {0x8122, "setobjectivestate", 3, none},
    {0x8123, "setobjectivevisible", 3, none},
    {0x8124, "shipdeleteobjectives", 1, none},
    {0x8140, "setdefaultentercall", 1, none},
    {0x8141, "setdefaultexitcall", 1, none},
    {0x816C, "setspacemissionnum", 1, result},
    {0x817C, "setmissionavalible", 2, none},
    {0x817E, "getplayerdeathstate", 0, result},
    {0x81A8, "AddSystemObjective", 3, none},
    {0x81A9, "AddInSystemObjective", 4, none},
    {0x81AA, "AddInSystemPtObjective", 7, none},
    {0x81AB, "EnableSystemObjective", 2, none},
    {0x81AC, "DisableSystemObjective", 2, none},
    {0x81AD, "SetMissionDeadline", 1, none},
    {0x81AE, "setobjectivelevel", 3, none},
    {0x81B3, "tallyDamage", 3, result},
    {0x81B8, "GetMissionDeadlineDelta", 0, result},
    {0x8226, "setDebriefTitle", 1, none},
    {0x8228, "addDebriefBlock", 2, none},
    {0x822A, "setStatString", 2, none},
    {0x822C, "addObjectiveBlock", 2, none},
    {0x8232, "clearmissiondeadlinehandlers", 0, none},
    {0x8233, "clearmissiondeadlinehandlers2", 0, none},
    {0x8234, "setmissiondeadlinehandler", 1, none},
    {0x824D, "getKillCredit", 1, result},
    {0x825B, "SetMissionDeadlineWarning", 1, none},
    {0x825C, "setmissiondeadlinewarninghandler", 1, none},
};

}  // namespace

std::span<const BuiltinRow> missionBuiltins() { return rows; }
