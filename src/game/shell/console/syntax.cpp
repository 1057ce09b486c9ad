#include "game/shell/console/syntax.h"

#include "base/text.h"
#include "game/ai/agent/shipai.h"
#include "game/ai/agent/squadron.h"
#include "game/ai/order/commands.h"
#include "game/ai/order/lookup.h"
#include "game/ship/flight/target.h"

namespace {

std::optional<std::string_view> takeWord(std::string_view& text) {
    text = textTrimStart(text);
    const std::string_view word = text.substr(0, text.find_first_of(textBlanks));
    text.remove_prefix(word.size());
    return word.empty() ? std::nullopt : std::optional(word);
}

template <class Number>
std::optional<Number> takeNumber(std::string_view& text) {
    text = textTrimStart(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || !std::isfinite(number)) return {};
    text.remove_prefix(size_t(end - text.data()));
    return number;
}

// What follows the command word, when that is one of the names.
std::optional<std::string_view> restAfter(const Spellings& names, std::string_view line) {
    const std::string_view word = takeWord(line).value_or("");
    for (const std::string_view name : names)
        if (textEqualNoCase(name, word)) return line;
    return {};
}

Ship* shipArgument(Ship* own, std::string_view text) {
    if (std::string_view rest = text; const auto number = takeNumber<int>(rest))
        return shipListFindByNumber(*number);
    const std::string_view word = takeWord(text).value_or("target");
    if (word == "target" || word == "t") return shipTargetShip(own);
    if (word == "self" || word == "s") return own;
    return shipListFindByName(aiCommandUnderscoresToBlanks(word));
}

}  // namespace

TypedValues::TypedValues(std::string_view line, std::string_view format) {
    const auto keep = [this](const auto& value) {
        if (value) values_.emplace_back(*value);
        return value.has_value();
    };
    for (size_t i = 0; i < format.size(); ++i) {
        if (format[i] == ' ') {
            line = textTrimStart(line);
        } else if (format[i] != '%') {
            if (!line.starts_with(format[i])) return;
            line.remove_prefix(1);
        } else if (const char kind = format[++i]; !(kind == 'd'   ? keep(takeNumber<int>(line))
                                                    : kind == 'f' ? keep(takeNumber<float>(line))
                                                                  : keep(takeWord(line)))) {
            return;
        }
    }
    complete_ = true;
}

void TypedValues::read(Vector& vector) {
    for (int axis = 0; axis < 3; ++axis) vector[axis] = take<float>();
}

void TypedValues::read(DVector& vector) {
    for (int axis = 0; axis < 3; ++axis) read(vector[axis]);
}

void TypedValues::read(std::string& name) {
    name = aiCommandUnderscoresToBlanks(take<std::string_view>());
}

void TypedValues::read(Ship*& ship) {
    if (next_ >= values_.size() || std::holds_alternative<int>(values_[next_]))
        ship = shipListFindByNumber(take<int>());
    else
        ship = shipListFindByName(aiCommandUnderscoresToBlanks(take<std::string_view>()));
}

std::string_view ConsoleLine::commandWord() const {
    std::string_view rest = text;
    return takeWord(rest).value_or("");
}

RShipAI* ConsoleAction::agentOf(Ship* ship) { return GetOrMakeShipAI(ship); }

ConsoleCommand aiConsoleWordCommand(Spellings names) {
    return [names](const ConsoleLine& line) {
        if (!restAfter(names, line.text)) return LineIs::left;
        return takenWith(IssueAICommand(line.ship, names.front()));
    };
}

ConsoleCommand aiConsoleShipCommand(Spellings names, std::string_view agentWord) {
    return [names, agentWord](const ConsoleLine& line) {
        const auto rest = restAfter(names, line.text);
        Ship* other = rest ? shipArgument(line.ship, *rest) : nullptr;
        if (!other) return LineIs::left;
        IssueAICommand(line.ship, agentWord.empty() ? names.front() : agentWord, other);
        return LineIs::taken;
    };
}

ConsoleCommand aiConsoleSquadronCommand(std::string_view word) {
    return [word](const ConsoleLine& line) {
        RSquadronAI* squadron =
            restAfter({word}, line.text) ? FindSquadronOfShip(line.ship) : nullptr;
        if (!squadron) return LineIs::left;
        squadron->Command(word);
        return LineIs::taken;
    };
}

ConsoleCommand namedCommand(Spellings names, ConsoleAction action, std::string_view format) {
    return [names, action, format](const ConsoleLine& line) {
        const auto rest = restAfter(names, line.text);
        if (!rest) return LineIs::left;
        const TypedValues values(*rest, format);
        return values.isComplete() ? action(line.ship, values) : LineIs::left;
    };
}

ConsoleCommand formatCommand(Spellings formats, ConsoleAction action) {
    return [formats, action](const ConsoleLine& line) {
        for (const std::string_view format : formats)
            if (const TypedValues values(line.text, format); values.isComplete())
                return action(line.ship, values);
        return LineIs::left;
    };
}
