#include "tools/art/macros.h"

#include "base/text.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace make {
namespace {

// The kinds of row of the engineering station.
constexpr int plainRow = 0, bankRow = 4;
constexpr std::pair<std::string_view, int> rowKinds[] = {
    {"Impulse", 1}, {"Warp", 2}, {"Medical", 3}, {"Shields", bankRow}, {"Cloak", 5}};

struct Rule {
    const Definition::System& system;
    bool isGroup;
    std::vector<std::string_view> fields;
};

std::vector<Rule> rulesFor(const Definition& ship, std::string_view rules) {
    std::vector<Rule> found;
    for (const std::string_view line : textSplit(rules.substr(rules.find('\n')), '\n')) {
        const auto fields = textSplit(line, ':');
        if (fields.size() < 2) continue;
        const auto group = ship.groups.find(fields[0]);
        const bool isGroup = group != ship.groups.end();
        if (const auto* system = ship.find(isGroup ? group->second : fields[0]))
            found.push_back({*system, isGroup, fields});
    }
    return found;
}

std::string titleOf(std::string_view rules) {
    return std::string(rules.substr(0, rules.find('\n') + 1));
}

int rowKindOf(const Rule& rule) {
    for (const auto& [name, kind] : rowKinds)
        if (name == rule.system.name) return kind;
    return rule.isGroup ? bankRow : plainRow;
}

double powerOf(const Rule& rule) {
    const bool wanted = rule.system.on || !rule.fields[1].ends_with('?');
    return wanted ? textLeadingDouble(rule.fields[1]) : 0;
}

double powerLeftForAFacing(const Definition& ship, const std::vector<Rule>& rules) {
    double left = ship.power;
    for (const Rule& rule : rules) {
        const size_t takers = rule.isGroup ? ship.childrenOf(rule.system.name).size() : 1;
        if (rule.system.name != "Shields") left -= powerOf(rule) * static_cast<double>(takers);
    }
    return std::floor(left / static_cast<double>(ship.childrenOf("Shields").size()));
}

}  // namespace

std::string powerMacro(const Definition& ship, std::string_view rules) {
    std::string text = titleOf(rules);
    const std::vector<Rule> found = rulesFor(ship, rules);
    for (const Rule& rule : found) {
        const int kind = rowKindOf(rule);
        double power = powerOf(rule);
        if (rule.system.name == "Shields")
            power = std::min(power, powerLeftForAFacing(ship, found));
        const auto add = [&](const std::string& name, double amount, std::string_view priority) {
            text += textFormat("%s:%d:%f:%d", name.c_str(), kind, amount, textLeadingInt(priority));
            if (const size_t slash = priority.find('/'); slash != priority.npos)
                text += textFormat(":%d", textLeadingInt(priority.substr(slash + 1)));
            text += '\n';
        };
        std::string_view priority = rule.fields[std::min<size_t>(2, rule.fields.size() - 1)];
        if (kind == bankRow)
            for (const std::string& bank : ship.childrenOf(rule.system.name))
                add(bank, power, std::exchange(priority, rule.fields.back()));
        // A group needs no power, so only less than none switches it off.
        add(rule.system.name, kind != bankRow ? power : power > 0 ? 0 : -1, priority);
    }
    return text;
}

std::string damageMacro(const Definition& ship, std::string_view rules) {
    std::vector<std::pair<std::string, double>> weights;
    double sum = 0;
    for (const Rule& rule : rulesFor(ship, rules)) {
        const std::string& name = rule.system.name;
        for (const std::string& section : rule.isGroup ? ship.childrenOf(name) : std::vector{name})
            sum += weights.emplace_back(section, textLeadingDouble(rule.fields[1])).second;
    }
    std::string text = titleOf(rules);
    for (const auto& [name, weight] : weights)
        text += textFormat("%s:%f:0\n", name.c_str(), weight / sum);
    return text;
}

}  // namespace make
