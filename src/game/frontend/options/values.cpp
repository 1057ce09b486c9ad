// The player's options as lines of a file, "name = value".
#include "base/reader.h"
#include "base/text.h"
#include "game/core/debug.h"
#include "game/core/files.h"
#include "game/frontend/options.h"
#include "game/frontend/options/registry.h"
#include "Wbx/debug.h"
#include "Wbx/dialogs.h"

#include <string>

namespace {

constexpr size_t longestLine = 80;

bool beginsWithNumber(std::string_view text) {
    if (text.starts_with('-') || text.starts_with('+')) text.remove_prefix(1);
    return !text.empty() && text[0] >= '0' && text[0] <= '9';
}

void applyLine(std::string_view line) {
    line = line.substr(0, line.find_first_of("\r\n"));
    const size_t equals = line.find('=');
    if (equals == line.npos) return;
    const std::string_view name = textTrim(line.substr(0, equals));
    const std::string_view value = textTrim(line.substr(equals + 1));
    if (!beginsWithNumber(value)) return;
    for (const OptionsRegistryRow& row : optionsRegistry())
        if (textEqualNoCase(row.name, name) && row.enabled()) row.set(textLeadingInt(value));
}

}  // namespace

void optionsReadValues(std::string_view fileName) {
    const DbFilePtr file = fileOpen(fileName, "r");
    if (!file) {
        debugPrintf("Unable to open file %s for read.\n", std::string(fileName).c_str());
        return;
    }
    for (std::string line; dbfReadLine(line, longestLine, file);) applyLine(line);
}

void optionsWriteValues(std::string_view fileName) {
    std::string text;
    for (const OptionsRegistryRow& row : optionsRegistry())
        text += textFormat("%s = %d\n", std::string(row.name).c_str(), row.get());
    if (!fileWriteWhole(fileName, bytesOf(text))) optionsTellUnwritten(fileName);
}

void optionsTellUnwritten(std::string_view fileName) {
    const std::string text =
        textFormat("Unable to open file %s for write.", std::string(fileName).c_str());
    debugPrint("%s\n", text.c_str());
    winsysFatalMessage(text);
}
