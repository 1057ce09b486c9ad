#include "game/ship/systems/macros.h"

#include "base/log.h"
#include "base/reader.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/ship/flight/cloak.h"
#include "game/ship/ship.h"
#include "game/ship/systems/activation.h"
#include "game/ship/systems/curves.h"
#include "game/ship/systems/damagecontrol.h"
#include "game/ship/systems/lookup.h"
#include "game/ship/systems/power.h"
#include "platform/files.h"

#include <algorithm>
#include <cfloat>
#include <optional>

namespace {

struct MacroKind {
    const char* extension;
    int count;
    size_t fields;       // in a line, the system's name included
    size_t numberField;  // the one with a decimal number
    void (*apply)(Resource& system, float number, std::span<const std::string_view> fields);
};

void applyPowerLine(Resource& system, float power, std::span<const std::string_view> fields) {
    constexpr int cloakKind = 5;
    const bool isCloak = textLeadingInt(fields[1]) == cloakKind;
    if (resourceGetPowerLow(&system) > power) {
        if (isCloak) shipCloakOff(system.ship);
        resourceTurnOff(&system);
        resourceSetPowerRequest(&system, 0);
    } else if (isCloak) {
        resourceEngage(&system);
    } else {
        resourceTurnOn(&system);
        resourceSetPowerRequest(&system, power);
    }
    resourceSetPriorities(&system, textLeadingInt(fields[3]));
    if (fields.size() > 4) resourceSetPowerLowPriority(&system, textLeadingInt(fields[4]));
}

void applyDamageLine(Resource& system, float priority, std::span<const std::string_view> fields) {
    resourceSetRepairPriority(&system, std::max(priority, 0.f));
    system.flags.set(ResourceFlag::repairLock, textLeadingInt(fields[2]) != 0);
}

constexpr MacroKind powerMacros{"pmc", powerMacroCount, 4, 2, applyPowerLine};
constexpr MacroKind damageMacros{"dmc", damageMacroCount, 3, 1, applyDamageLine};

struct MacroFile {
    std::string name, text;
};

std::optional<MacroFile> readFile(std::string name) {
    const auto bytes = fileLoadWhole(name);
    if (!bytes) return {};
    return MacroFile{std::move(name), std::string(textOf(*bytes))};
}

// Of the player's copy; nothing when there can be no such macro.
std::optional<std::string> macroName(const MacroKind& kind, const Ship* ship, int number) {
    if (!ship) return {};
    if (number < 0 || number >= kind.count) {
        logLine("Error - Macro number out of range! (%d)", number);
        return {};
    }
    return textFormat("macros/%s%02d.%s", ship->fileName.c_str(), number, kind.extension);
}

std::optional<MacroFile> readMacro(const MacroKind& kind, const Ship* ship, int number,
                                   bool tryPlayer = true, bool tryDefault = true) {
    const auto name = macroName(kind, ship, number);
    if (!name) return {};
    std::optional<MacroFile> file;
    if (tryPlayer) file = readFile(*name);
    if (!file && tryDefault) file = readFile("ships/" + ship->fileName + "/" + *name);
    return file;
}

bool writeMacro(const MacroKind& kind, const Ship* ship, int number, std::string_view title,
                std::string_view lines) {
    const auto name = macroName(kind, ship, number);
    if (!name) return false;
    const std::string text = std::string(title) + '\n' + std::string(lines);
    if (Files::get().makeFolder("macros") && fileWriteWhole(*name, bytesOf(text))) return true;
    logLine("Cannot open file: %s", name->c_str());
    return false;
}

std::string titleOf(const std::optional<MacroFile>& file) {
    return file ? file->text.substr(0, file->text.find_first_of("\r\n")) : "";
}

// A macro that keeps its title isn't written. As a copy of the player's, the game's own would stay
// what it is now, whatever a later release makes of it.
bool writeTitles(const MacroKind& kind, const Ship* ship, std::span<const std::string> titles) {
    bool complete = true;
    for (int number = -1; const std::string& title : titles) {
        const auto file = readMacro(kind, ship, ++number);
        if (!file || titleOf(file) == title) continue;
        const size_t end = file->text.find('\n');
        const std::string lines = end == std::string::npos ? "" : file->text.substr(end + 1);
        complete = writeMacro(kind, ship, number, title, lines) && complete;
    }
    return complete;
}

// Nothing for a number that isn't finite: it would spread through the sums of the whole ship.
std::optional<float> finiteNumber(std::string_view field) {
    std::string_view word = textTrim(field);
    if (word.starts_with('-') || word.starts_with('+')) word.remove_prefix(1);
    if (textStartsNoCase(word, "nan") || textStartsNoCase(word, "inf")) return {};
    const double number = textLeadingDouble(field);
    if (std::abs(number) >= double{FLT_MAX}) return {};
    return static_cast<float>(number);
}

void applyText(const MacroKind& kind, Ship* ship, std::string_view text, std::string_view file) {
    LineReader lines(text);
    lines.next();  // the title
    for (int lineNumber = 2; const auto line = lines.next(); ++lineNumber) {
        if (line->empty() || line->starts_with('#')) continue;
        const std::vector<std::string_view> fields = textSplit(*line, ':');
        const auto number =
            fields.size() >= kind.fields ? finiteNumber(fields[kind.numberField]) : std::nullopt;
        if (!number)
            logDataFault(file, lineNumber, fields[0], "Bad macro line!");
        else if (Resource* system = shipFindResource(ship, fields[0]))
            kind.apply(*system, *number, fields);
        else
            logDataFault(file, lineNumber, fields[0], "the ship has no such system");
    }
}

}  // namespace

void loadPowerMacro(Ship* ship, int number, bool tryPlayer, bool tryDefault) {
    if (const auto file = readMacro(powerMacros, ship, number, tryPlayer, tryDefault))
        applyPowerMacroText(ship, file->text, file->name);
}

void applyPowerMacro(Ship* ship, int number) { loadPowerMacro(ship, number, true, true); }

std::string loadPowerMacroName(const Ship* ship, int number) {
    return titleOf(readMacro(powerMacros, ship, number));
}

bool loadDamageMacro(Ship* ship, int number) {
    const auto file = readMacro(damageMacros, ship, number);
    if (file) applyDamageMacroText(ship, file->text, file->name);
    return file.has_value();
}

std::string loadDamageMacroName(const Ship* ship, int number) {
    return titleOf(readMacro(damageMacros, ship, number));
}

bool saveDamageMacro(const Ship* ship, int number, std::string_view title) {
    std::string lines;
    for (const Resource* section : damageRepairSections(ship))
        lines += textFormat("%s:%f:%d\n", section->name.c_str(), double{section->repairPriority},
                            int(section->has(ResourceFlag::repairLock)));
    return writeMacro(damageMacros, ship, number, title, lines);
}

bool writePowerMacro(const Ship* ship, int number, std::string_view title, std::string_view lines) {
    return writeMacro(powerMacros, ship, number, title, lines);
}

bool damageMacroTitlesSave(const Ship* ship, std::span<const std::string> titles) {
    return writeTitles(damageMacros, ship, titles);
}

bool powerMacroRewriteTitles(const Ship* ship, std::span<const std::string> titles) {
    return writeTitles(powerMacros, ship, titles);
}

void applyPowerMacroText(Ship* ship, std::string_view text, std::string_view fileName) {
    applyText(powerMacros, ship, text, fileName);
    shipSetPriorityResource(ship, nullptr);
}

void applyDamageMacroText(Ship* ship, std::string_view text, std::string_view fileName) {
    applyText(damageMacros, ship, text, fileName);
}
