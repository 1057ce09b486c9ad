// What named buttons and regions have in common: a name within their window, and the procedures of
// a script that hear what the mouse does there.
#pragma once

#include "base/ref.h"
#include "game/script/procref.h"

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// What a button or a region tells; 4 is only told by regions.
enum NamedEvent : int {
    eventPress = 0,
    eventRelease = 1,
    eventEnter = 2,
    eventExit = 3,
    eventHold = 4,
};

// Names of windows, buttons and regions end after 31 characters, and letter case doesn't count.
std::string_view screenName(std::string_view name);
bool isScreenName(std::string_view kept, std::string_view name);

struct MouseTarget : Referable {
    std::string name;  // at most 31 characters
    ProcRef pressProc, releaseProc, enterProc, exitProc, rightPressProc, rightReleaseProc;

    // Procedures by their numbers; 0 is none.
    void setProcs(ScriptProgram* program, int enter, int exit, int press, int release);
    void setRightProcs(ScriptProgram* program, int press, int release);
    void forgetProgram(const ScriptProgram* program);
};

// A place or a size in a window that changes its own size.
int targetResized(int value, int oldSize, int newSize);

// The first one of that name in a window's list, or the list's end. Places may be empty.
template <class Target>
auto findTarget(std::vector<std::unique_ptr<Target>>& targets, std::string_view name) {
    return std::ranges::find_if(
        targets, [&](const auto& target) { return target && isScreenName(target->name, name); });
}

// Runs an operation on what a name has led to: 1, or 0 when that is nothing.
template <class Target, class Operation>
int withTarget(Target* target, Operation operation) {
    if (!target) return 0;
    operation(*target);
    return 1;
}
