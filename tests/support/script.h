// A script for tests, from its source:
//
//     Script script("proc passed { notes(1) }");
//     clockSetDeadlineHandler(script.proc("passed"));
//
// "note(value)" in place of a builtin's name writes to script.notes().
#pragma once

#include "game/script/procref.h"
#include "game/script/program.h"

#include <string>
#include <string_view>
#include <vector>

// The interpreter as the game starts it, without the window on which errors are printed: they are
// kept in scriptErrors().
void scriptTestStart();
std::string& scriptErrors();

class Script {
public:
    explicit Script(std::string_view source, std::string_view name = "test.int");

    ScriptProgram* program() const { return program_.get(); }
    operator ScriptProgram*() const { return program(); }
    int number(std::string_view procedure) const;
    ProcRef proc(std::string_view procedure) const { return {program(), number(procedure)}; }
    int global(int slot) const;  // the first global variable is 0

private:
    Ref<ScriptProgram> program_;
};
