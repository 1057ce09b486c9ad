#include "game/hud/keys/bindings.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/text.h"
#include "game/core/files.h"

#include <algorithm>
#include <sstream>
#include <utility>

namespace {

struct ListInFile {
    int number;
    KeyListKind kind;
    KeyList KeyLists::*list;
};
constexpr ListInFile ascii{1, KeyListKind::ascii, &KeyLists::ascii};
constexpr ListInFile direct{3, KeyListKind::direct, &KeyLists::direct};
constexpr ListInFile shift{2, KeyListKind::shift, &KeyLists::shift};
constexpr ListInFile listsInFile[] = {ascii, direct, shift};

struct Binding {
    ListInFile in;
    int key, row;
    int count = 1;  // keys and rows that follow each other
};
constexpr Binding defaults[] = {
    {ascii, 27, KeyRow::leave},
    {ascii, '*', KeyRow::nearestEnemy},
    {ascii, '.', KeyRow::matchSpeed},
    {ascii, '/', KeyRow::nextTarget},
    {ascii, '0', KeyRow::order + 9},
    {ascii, '1', KeyRow::order, 9},
    {ascii, 'p', KeyRow::pingDisplay},
    {direct, 74, KeyRow::decelerate},
    {direct, 78, KeyRow::accelerate},
    {direct, 156, KeyRow::stop},
    {direct, 67, KeyRow::chatMacro, 2},
    {direct, 87, KeyRow::chatMacro + 2, 2},
    {direct, 84, KeyRow::screenshot},
    {shift, 66, KeyRow::chatMode},
    {shift, 67, KeyRow::programChatMacro, 2},
    {shift, 87, KeyRow::programChatMacro + 2, 2},
};

bool keySetBinding(KeyLists& lists, const ListInFile& in, int key, int row) {
    KeyList& list = lists.*in.list;
    if (key < 0 || key >= std::ssize(list) || row < -1 || row >= keyFunctionCount) return false;
    list[static_cast<size_t>(key)] = row;
    if (row != -1) keyFunction(row).list = in.kind;
    return true;
}

bool readLine(std::string_view line, KeyLists& lists) {
    std::istringstream words{std::string(line)};
    int number, key, row;
    if (!(words >> number >> key >> row)) return false;
    const auto in = std::ranges::find(listsInFile, number, &ListInFile::number);
    return in != std::end(listsInFile) && keySetBinding(lists, *in, key, row);
}

}  // namespace

bool keyReadBindingsFile(const GamePath& file, KeyLists& lists) {
    const auto bytes = fileLoadWhole(file);
    if (!bytes || bytes->empty()) return false;
    LineReader lines(textOf(*bytes));
    for (int number = 1; const auto line = lines.next(); ++number)
        if (!line->starts_with('#') && !textTrim(*line).empty() && !readLine(*line, lists))
            logDataFault(file.text(), number, "", "Malformed KBF line");
    return true;
}

bool keySaveBindings(const GamePath& file, const KeyLists& lists) {
    std::string text = "# Helioward Dromery Key Bindings (do not modify)\n";
    for (const ListInFile& in : listsInFile)
        for (int key = 0; const int row : lists.*in.list)
            text += textFormat("%d %d %d\n", in.number, key++, row);
    return fileWriteWhole(file.text(), bytesOf(text));
}

void keyInstallDefaults(KeyLists& lists) {
    for (const Binding& binding : defaults)
        for (int i = 0; i < binding.count; ++i)
            keySetBinding(lists, binding.in, binding.key + i, binding.row + i);
}
