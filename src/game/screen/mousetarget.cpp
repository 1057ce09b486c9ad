#include "game/screen/mousetarget.h"

#include "base/text.h"

std::string_view screenName(std::string_view name) {
    constexpr size_t longest = 31;
    return name.substr(0, longest);
}

bool isScreenName(std::string_view kept, std::string_view name) {
    return textEqualNoCase(kept, screenName(name));
}

int targetResized(int value, int oldSize, int newSize) {
    return static_cast<int>(int64_t{value} * newSize / std::max(oldSize, 1));
}

void MouseTarget::setProcs(ScriptProgram* program, int enter, int exit, int press, int release) {
    enterProc = procRefOrNone(program, enter);
    exitProc = procRefOrNone(program, exit);
    pressProc = procRefOrNone(program, press);
    releaseProc = procRefOrNone(program, release);
}

void MouseTarget::setRightProcs(ScriptProgram* program, int press, int release) {
    rightPressProc = procRefOrNone(program, press);
    rightReleaseProc = procRefOrNone(program, release);
}

void MouseTarget::forgetProgram(const ScriptProgram* program) {
    for (ProcRef* proc :
         {&pressProc, &releaseProc, &enterProc, &exitProc, &rightPressProc, &rightReleaseProc})
        if (proc->program() == program) *proc = {};
}
