#include "game/frontend/options/screenfile.h"

#include "base/log.h"
#include "base/text.h"
#include "game/core/files.h"

#include <algorithm>

namespace {

using enum OptionsControlKind;

constexpr size_t longestLine = 1024;
constexpr int farthest = 4096;  // so that sums and sizes stay small

struct KindWord {
    std::string_view word;
    OptionsControlKind kind;
    bool anyCase = false;
};
constexpr KindWord kindWords[] = {
    {"Button", button},
    {"Slider", slider},
    {"Checkbox", checkbox},
    {"Listbox", listbox},
    {"Comment", comment},
    {"Textinput", textinput},
    {"Gfx", gfx},
    {"Anim", anim},
    {"Keyconfig", keyconfig},
    {"Joyconfig", joyconfig},
    {"Statistic", statistic, true},
    {"MovieSoundTest", movieSoundTest, true},
};

std::optional<OptionsControlKind> kindOf(std::string_view word) {
    for (const KindWord& known : kindWords)
        if (known.anyCase ? textEqualNoCase(known.word, word) : known.word == word)
            return known.kind;
    return {};
}

// Takes the text up to one of these characters off the line, and that character too.
std::string_view takeUntil(std::string_view& line, std::string_view ends) {
    const std::string_view taken = line.substr(0, line.find_first_of(ends));
    line.remove_prefix(std::min(taken.size() + 1, line.size()));
    return taken;
}

// Returns what is wrong with the line, or null.
const char* readControl(std::string_view line, std::vector<OptionsControl>& controls) {
    const auto kind = kindOf(takeUntil(line, textBlanks));
    if (line.starts_with('"')) line.remove_prefix(1);
    OptionsControl control{std::string(takeUntil(line, "\"")), kind.value_or(comment)};

    const auto words = textTokens(line);
    const size_t numbers = control.kind == comment ? 2 : 4;
    if (words.size() < numbers) return "Syntax error";
    int* const fields[] = {&control.x, &control.y, &control.w, &control.h};
    for (size_t i = 0; i < numbers; ++i)
        *fields[i] = std::clamp(textLeadingInt(words[i]), -farthest, farthest);

    if (control.kind != comment && control.kind != gfx && control.kind != anim) {
        control.row = words.size() > numbers ? optionsFindRow(words[numbers]) : nullptr;
        if (!control.row) return "Error determining function";
    }
    controls.push_back(std::move(control));
    return kind ? nullptr : "Warning - Invalid type!!!";
}

}  // namespace

std::optional<std::vector<OptionsControl>> optionsLoadScreenFile(std::string_view fileName) {
    const DbFilePtr file = fileOpen(fileName, "r");
    if (!file) {
        logMissing("screen", fileName);
        return {};
    }
    std::vector<OptionsControl> controls;
    std::string whole;
    for (int number = 1; dbfReadLine(whole, longestLine, file); ++number) {
        const std::string_view line = textTrim(std::string_view(whole).substr(0, whole.find('#')));
        if (const char* const fault = line.empty() ? nullptr : readControl(line, controls))
            logDataFault(fileName, number, "", fault);
    }
    return controls;
}
