// Crew, marines, boarding and officers.
#include "game/builtin/table.h"

namespace {

using enum Gives;
constexpr BuiltinRow rows[] = {
    {0x8194, "shipCountPeople", 3, result},
    {0x81B0, "addRandomLegendaryOfficer", 1, none},
    {0x81B1, "getExperience", 2, result},
    {0x81B2, "setExperience", 3, none},
    {0x81B4, "restoreCrew", 1, none},
    {0x81B5, "restoreMarines", 1, none},
    {0x81B6, "getCommPrecision", 2, result},
    {0x81C2, "shipSetMaxMarines", 2, none},
    {0x81C3, "shipSetMaxCrew", 2, none},
    {0x81C4, "shipGetMaxLifeForms", 1, result},
    {0x81F6, "setBoardingPartyTarget", 3, none},
    {0x81F7, "getBoardingPartyTarget", 2, result},
    {0x81F8, "shipConvertCrew", 2, none},
    {0x81F9, "countEnemyMarines", 2, result},
    {0x81FC, "setFleetCommander", 3, none},
    {0x822D, "interpretAddLegendaryOfficer", 2, none},
    {0x822E, "interpretRemoveLegendaryOfficer", 2, none},
};

}  // namespace

std::span<const BuiltinRow> crewBuiltins() { return rows; }
