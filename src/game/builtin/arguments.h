// What a builtin takes from its script, and what it gives back.
//
//     const int x = arguments.place(1, "Invalid operand given to gotoxy");
//     arguments.give(x + 1);
//
// Arguments are numbered from 1 in the order in which the script writes them. A value of the wrong
// type ends the script with the message, or with one like "Invalid arg 1 given to gotoxy". File
// names stay as the script gives them: whatever opens the file finds its folder.
#pragma once

#include "game/script/interpret.h"
#include "game/script/procref.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Arguments {
public:
    Arguments(ScriptProgram* program, const char* builtin, int count);  // pops them

    ScriptProgram* program() const { return program_; }
    int count() const { return static_cast<int>(values_.size()); }

    const ScriptValue& operator[](int number) const {
        return values_[static_cast<size_t>(number - 1)];
    }
    int payload(int number) const { return (*this)[number].number(); }  // unchecked

    int integer(int number, const char* complaint = nullptr) const;
    // A place or a size, clamped so that sums of coordinates can't overflow.
    int place(int number, const char* complaint = nullptr) const;
    int uncheckedPlace(int number) const;
    std::string text(int number, const char* complaint = nullptr) const;
    // No text for any other value.
    std::optional<std::string> textOrNone(int number) const;
    std::string name(int number) const { return textOrNone(number).value_or(""); }
    ProcRef procedure(int number, const char* complaint = nullptr) const;
    uint32_t handle(int number, const char* complaint = nullptr) const;
    // Null for a handle that names no ship, unless there is a complaint for that too.
    Ship* ship(int number, const char* complaint = nullptr, const char* noShip = nullptr) const;
    // The same checks with messages like "Invalid int argument 2 to getKillCredit."
    int numberedInt(int number) const;
    std::string numberedText(int number) const;
    Ship* numberedShip(int number) const;
    float fraction(int number) const;                 // see game/script/quantity.h
    int wholeNumber(int number) const;                // the same, cut toward 0; else unchecked
    const char* builtin() const { return builtin_; }  // the name, for messages

    // The result. It is int 0 until one is given.
    void give(ScriptValue value) const { given_ = value; }
    void give(int value) const { give(ScriptValue::of(value)); }
    void give(uint32_t value) const { give(static_cast<int>(value)); }
    void give(bool value) const { give(value ? 1 : 0); }
    void give(float value) const { give(ScriptValue::of(value)); }
    void give(double value) const { give(static_cast<float>(value)); }
    void give(std::string_view text) const { give(interpretStringValue(program_, text)); }
    void give(const char* text) const { give(std::string_view(text)); }
    void giveTruncated(double value) const;  // as the nearest int toward 0
    ScriptValue given() const { return given_; }

private:
    void refuse(int number, const char* complaint) const;

    ScriptProgram* program_;
    const char* builtin_;
    std::vector<ScriptValue> values_;
    mutable ScriptValue given_ = ScriptValue::of(0);
};

// The only argument of a builtin that takes a text.
std::string onlyText(const Arguments& arguments);

// What the printing builtins make of a value; nothing for one that scripts can't write.
std::string printedValue(const ScriptProgram* program, ScriptValue value);

// The window into which the program draws becomes the current one.
void selectOwnWindow(const ScriptProgram* program);
