// A script procedure that game code remembers: a handler, a callback, a button's action.
//
// All pairs of {program, procedure} stand in one registry, which is emptied of a program when that
// program is killed. A ProcRef to it then is false and runs nothing.
#pragma once

#include "game/names.h"

#include <memory>

class ProcRef {
public:
    ProcRef() = default;
    ProcRef(ScriptProgram* program, int procedure);

    explicit operator bool() const { return program() != nullptr; }
    ScriptProgram* program() const { return target_ ? target_->program : nullptr; }
    int procedure() const { return target_ ? target_->procedure : 0; }

    void interrupt() const;  // runs it to its end
    void start() const;      // the program runs it in its own time slices

    friend bool operator==(const ProcRef& a, const ProcRef& b) {
        return a.program() == b.program() && (!a || a.procedure() == b.procedure());
    }

    struct Target {
        ScriptProgram* program;
        int procedure;
    };

private:
    std::shared_ptr<const Target> target_;
};

// For handlers that a script takes back by passing 0.
inline ProcRef procRefOrNone(ScriptProgram* program, int procedure) {
    return procedure != 0 ? ProcRef(program, procedure) : ProcRef();
}

// The interpreter's call when a program dies.
void procRefProgramKilled(const ScriptProgram* program);
