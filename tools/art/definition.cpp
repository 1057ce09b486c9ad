#include "tools/art/definition.h"

#include "base/text.h"
#include "tools/formats/files.h"

#include <algorithm>
#include <cstdio>
#include <set>
#include <utility>

namespace make {
namespace {

namespace fs = std::filesystem;

// The text before the first separator, and the text after it; both trimmed.
std::pair<std::string_view, std::string_view> cutAt(std::string_view text, char separator) {
    const size_t at = text.find(separator);
    if (at == text.npos) return {textTrim(text), {}};
    return {textTrim(text.substr(0, at)), textTrim(text.substr(at + 1))};
}

using Names = std::set<std::string, std::less<>>;

// What the makers of models and pictures ask for, beside the templates.
constexpr std::string_view madeFrom[] = {"class", "race",  "model",  "look", "light",
                                         "seed",  "cells", "texels", "tiles"};

std::optional<std::string> evaluate(std::string_view term, const Values& values, Names& asked) {
    const auto find = [&](std::string_view name) {
        asked.emplace(name);
        return values.find(name);
    };
    if (const auto known = find(term); known != values.end()) return known->second;
    double product = 1;
    for (char sign = '*'; !term.empty();) {
        const size_t end = std::min(term.find_first_of("*/"), term.size());
        const auto known = find(term.substr(0, end));
        const auto number =
            textToNumber<double>(known != values.end() ? known->second : term.substr(0, end));
        if (!number) return std::nullopt;
        product = sign == '*' ? product * *number : product / *number;
        if (end < term.size()) sign = term[end];
        term.remove_prefix(std::min(end + 1, term.size()));
    }
    return textFormat("%g", product);
}

std::optional<std::string> fillIn(std::string_view line, const Values& values, Names& asked) {
    std::string filled;
    for (size_t open; (open = line.find('{')) != line.npos;) {
        const size_t close = line.find('}', open);
        if (close == line.npos) return std::nullopt;
        const auto value = evaluate(line.substr(open + 1, close - open - 1), values, asked);
        if (!value) return std::nullopt;
        filled.append(line.substr(0, open)).append(*value);
        line.remove_prefix(close + 1);
    }
    return filled.append(line);
}

class Composer {
public:
    explicit Composer(fs::path folder) : common(std::move(folder)) {}

    bool read(const fs::path& file, Values& values, int depth) {
        constexpr int deepest = 16;
        const std::string source = readText(file);
        if (source.empty() || depth > deepest) return false;
        std::vector<std::pair<int, std::string>> given;  // by the class itself, with their lines
        for (int number = 1; const std::string_view raw : textSplit(source, '\n')) {
            const auto line = fillIn(raw, values, asked);
            if (!line || !apply(*line, values, depth)) {
                std::fprintf(stderr, "%s:%d: can't compose %s\n", file.c_str(), number,
                             std::string(raw).c_str());
                return false;
            }
            if (depth == 0 && line->starts_with("@set "))
                given.emplace_back(number, cutAt(line->substr(5), ' ').first);
            number++;
        }
        const auto isAskedFor = [this](const auto& value) {
            return asked.contains(value.second) || std::ranges::count(madeFrom, value.second) > 0;
        };
        const auto stray = std::ranges::find_if_not(given, isAskedFor);
        if (stray == given.end()) return true;
        std::fprintf(stderr, "%s:%d: nothing asks for %s\n", file.c_str(), stray->first,
                     stray->second.c_str());
        return false;
    }

    std::string text;

private:
    bool apply(std::string_view line, Values& values, int depth) {
        if (!line.starts_with('@')) {
            if (!line.empty()) text.append(line) += '\n';
            return true;
        }
        const auto [command, rest] = cutAt(line, ' ');
        const auto [name, value] = cutAt(rest, ' ');
        if (command == "@include") return include(name, value, values, depth);
        if (command == "@set") values[std::string(name)] = value;
        if (command == "@default") {
            values.emplace(name, value);
            asked.emplace(name);
        }
        return command == "@set" || command == "@default";
    }

    bool include(std::string_view file, std::string_view arguments, Values values, int depth) {
        std::vector<std::string_view> given;
        for (const std::string_view argument : textSplit(arguments, ',')) {
            const auto [name, value] = cutAt(argument, '=');
            if (name.empty()) continue;
            values[std::string(name)] = value;
            given.push_back(name);
        }
        Names askedBefore = std::exchange(asked, {});
        if (!read(common / (std::string(file) + ".inc"), values, depth + 1)) return false;
        const auto stray = std::ranges::find_if(
            given, [this](std::string_view name) { return !asked.contains(name); });
        if (stray != given.end())
            std::fprintf(stderr, "%s.inc doesn't ask for %s\n", std::string(file).c_str(),
                         std::string(*stray).c_str());
        asked.merge(askedBefore);
        return stray == given.end();
    }

    fs::path common;
    Names asked;  // the values that the templates have used
};

void noteSystems(Definition& definition) {
    for (const std::string_view line : textSplit(definition.text, '\n')) {
        const auto [key, value] = cutAt(line, ':');
        const auto [first, rest] = cutAt(value, ':');
        if (key == "WeaponInfo") definition.groups.emplace(first, cutAt(rest, ':').first);
        if (key == "Generator") definition.power += textLeadingDouble(rest);
        if (key != "Resource") continue;
        const auto [name, parent] = cutAt(first, '(');
        definition.systems.push_back(
            {std::string(name), std::string(cutAt(parent, ')').first), line.ends_with(" on")});
    }
}

}  // namespace

const Definition::System* Definition::find(std::string_view name) const {
    const auto found = std::ranges::find(systems, name, &System::name);
    return found == systems.end() ? nullptr : &*found;
}

std::vector<std::string> Definition::childrenOf(std::string_view name) const {
    std::vector<std::string> children;
    for (const System& system : systems)
        if (system.parent == name) children.push_back(system.name);
    return children;
}

std::string Definition::value(std::string_view name, std::string_view otherwise) const {
    const auto found = values.find(name);
    return found == values.end() ? std::string(otherwise) : found->second;
}

std::optional<Definition> composeDefinition(const fs::path& file, const fs::path& common,
                                            Values values) {
    Composer composer(common);
    if (!composer.read(file, values, 0)) return std::nullopt;
    Definition definition;
    definition.text = std::move(composer.text);
    definition.values = std::move(values);
    noteSystems(definition);
    return definition;
}

}  // namespace make
