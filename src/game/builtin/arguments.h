// What a builtin takes from its script, and what it gives back.
//
//     const Arguments arguments(program, 2);  // pops both
//     const int x = arguments.place(1, "Invalid operand given to gotoxy");
//
// Arguments are numbered from 1 in the order in which the script writes them. A value of the wrong
// type ends the script with the message, or with one like "Invalid arg 1 given to gotoxy". File
// names stay as the script gives them: whatever opens the file finds its folder.
#pragma once

#include "game/script/interpret.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Arguments {
public:
    Arguments(ScriptProgram* program, int count);

    const ScriptValue& operator[](int number) const {
        return values_[static_cast<size_t>(number - 1)];
    }
    int payload(int number) const { return (*this)[number].number(); }  // unchecked

    int integer(int number, const char* complaint = nullptr) const;
    // A place or a size, brought so near to the screen that one can reckon with it.
    int place(int number, const char* complaint = nullptr) const;
    int uncheckedPlace(int number) const;
    std::string text(int number, const char* complaint = nullptr) const;
    // No text for any other value.
    std::optional<std::string> textOrNone(int number) const;
    std::string name(int number) const { return textOrNone(number).value_or(""); }
    float fraction(int number) const;  // an int or a float
    const char* builtin() const;       // the name, for messages

private:
    void refuse(int number, const char* complaint) const;

    ScriptProgram* program_;
    std::vector<ScriptValue> values_;
};

// The only argument of a builtin that takes a text.
std::string takeText(ScriptProgram* program);

// The name of the builtin that the program is calling.
const char* builtinName(const ScriptProgram* program);

inline void pushResult(ScriptProgram* program, ScriptValue value) { program->data.push(value); }
inline void pushResult(ScriptProgram* program, int value) {
    program->data.push(ScriptValue::of(value));
}
inline void pushResult(ScriptProgram* program, float value) {
    program->data.push(ScriptValue::of(value));
}
inline void pushResult(ScriptProgram* program, std::string_view text) {
    program->data.push(interpretStringValue(program, text));
}
inline void pushResult(ScriptProgram* program, const char* text) {
    pushResult(program, std::string_view(text));
}

// What the printing builtins make of a value; nothing for one that scripts can't write.
std::string printedValue(const ScriptProgram* program, ScriptValue value);

// The window into which the program draws becomes the current one.
void selectOwnWindow(const ScriptProgram* program);

// Scripts place windows on a grid of 640 x 480, whatever the size of the screen.
int screenX(int x);
int screenY(int y);
