// The forms that a console command can have, and how each reads a line.
//
// A command's names count in any letter case. A format is read as scanf reads it: its own letters
// have to be typed just so, and a blank stands for any amount of white space, or none.
#pragma once

#include "game/names.h"
#include "math/dvector.h"

#include <functional>
#include <string>
#include <string_view>
#include <tuple>
#include <variant>
#include <vector>

class RShipAI;

// The values of a line, handed out in order. Behind the last come 0, no text and no ship.
class TypedValues {
public:
    // Knows %d, %f and %s, and stops where the line no longer fits.
    TypedValues(std::string_view line, std::string_view format);

    bool isComplete() const { return complete_; }

    void read(int& integer) { integer = take<int>(); }
    void read(double& number) { number = take<float>(); }
    void read(Vector& vector);
    void read(DVector& vector);
    void read(std::string_view& word) { word = take<std::string_view>(); }
    void read(std::string& name);  // with blanks for its underscores
    void read(Ship*& ship);        // by its number or its name

private:
    using Value = std::variant<int, float, std::string_view>;

    template <class T>
    T take() {
        const T* value = next_ < values_.size() ? std::get_if<T>(&values_[next_++]) : nullptr;
        return value ? *value : T();
    }

    std::vector<Value> values_;
    size_t next_ = 0;
    bool complete_ = false;
};

enum class LineIs { left, refused, taken };  // only the first lets the later rows see it

constexpr LineIs takenWith(bool answer) { return answer ? LineIs::taken : LineIs::refused; }

struct ConsoleLine {
    Ship* ship;  // valid, and with an agent
    std::string_view text;

    std::string_view commandWord() const;
};

using ConsoleCommand = std::function<LineIs(const ConsoleLine&)>;
using Spellings = std::vector<std::string_view>;

// The work of a command: a function of the console's ship or its agent, and then of the typed
// values. Unless it returns a LineIs, it takes the line.
class ConsoleAction {
public:
    template <class Result, class Subject, class... Parameters>
    ConsoleAction(Result (*action)(Subject, Parameters...))
        : run_([action](Ship* ship, [[maybe_unused]] TypedValues& values) {
              std::tuple<std::decay_t<Parameters>...> arguments;
              return std::apply(
                  [&](auto&... each) {
                      (values.read(each), ...);
                      if constexpr (std::is_same_v<Result, LineIs>)
                          return action(subject<Subject>(ship), each...);
                      else
                          return action(subject<Subject>(ship), each...), LineIs::taken;
                  },
                  arguments);
          }) {}

    LineIs operator()(Ship* ship, TypedValues values) const { return run_(ship, values); }

private:
    static RShipAI* agentOf(Ship* ship);

    template <class Subject>
    static Subject subject(Ship* ship) {
        if constexpr (std::is_same_v<Subject, RShipAI*>)
            return agentOf(ship);
        else
            return ship;
    }

    std::function<LineIs(Ship*, TypedValues&)> run_;
};

// A word of the agent's: the first name, unless another is given. The second form also gives a
// ship: a number, a name, "self" or "s", and "target", "t" or nothing for the ship's target.
ConsoleCommand aiConsoleWordCommand(Spellings names);
ConsoleCommand aiConsoleShipCommand(Spellings names, std::string_view agentWord = {});
ConsoleCommand aiConsoleSquadronCommand(std::string_view word);

// The format is for what follows the name.
ConsoleCommand namedCommand(Spellings names, ConsoleAction action, std::string_view format = {});
// The first format that the line fills is used.
ConsoleCommand formatCommand(Spellings formats, ConsoleAction action);
