#include "game/builtin/table.h"

#include "base/text.h"

#include <algorithm>

namespace {

constexpr BuiltinFamily families[] = {
    {"control", controlBuiltins},
    {"creation", creationBuiltins},
    {"crew", crewBuiltins},
    {"dialog", dialogBuiltins},
    {"hail", hailBuiltins},
    {"handler", handlerBuiltins},
    {"hud", hudBuiltins},
    {"input", inputBuiltins},
    {"media", mediaBuiltins},
    {"message", messageBuiltins},
    {"mission", missionBuiltins},
    {"motion", motionBuiltins},
    {"music", musicBuiltins},
    {"network", networkBuiltins},
    {"order", orderBuiltins},
    {"region", regionBuiltins},
    {"reserved", reservedBuiltins},
    {"search", searchBuiltins},
    {"sound", soundBuiltins},
    {"state", stateBuiltins},
    {"statistics", statisticsBuiltins},
    {"system", systemBuiltins},
    {"text", textBuiltins},
    {"warp", warpBuiltins},
    {"window", windowBuiltins},
};

std::vector<BuiltinRow> gatherRows() {
    std::vector<BuiltinRow> rows;
    for (const BuiltinFamily& family : families)
        std::ranges::copy(family.rows(), std::back_inserter(rows));
    std::ranges::sort(rows, {}, &BuiltinRow::opcode);
    return rows;
}

}  // namespace

std::span<const BuiltinFamily> builtinFamilies() { return families; }

std::span<const BuiltinRow> builtinTable() {
    static const std::vector<BuiltinRow> table = gatherRows();
    return table;
}

std::string builtinTableFault() {
    const auto rows = builtinTable();
    const auto taken = std::ranges::adjacent_find(rows, {}, &BuiltinRow::opcode);
    if (taken != rows.end())
        return textFormat("%s and %s have the same opcode 0x%X", taken->name.data(),
                          taken[1].name.data(), taken->opcode);
    const auto stray = std::ranges::find_if(rows, [](const BuiltinRow& row) {
        return row.opcode < firstBuiltin || row.opcode > lastBuiltin;
    });
    if (stray == rows.end()) return {};
    return textFormat("%s has the opcode 0x%X, but they go from 0x%X to 0x%X", stray->name.data(),
                      stray->opcode, firstBuiltin, lastBuiltin);
}

const BuiltinRow* builtinFind(uint16_t instruction) {
    const auto opcode = static_cast<uint16_t>(0x8000 | (instruction & 0x3FF));
    const auto table = builtinTable();
    const auto row = std::ranges::lower_bound(table, opcode, {}, &BuiltinRow::opcode);
    return row != table.end() && row->opcode == opcode ? &*row : nullptr;
}
