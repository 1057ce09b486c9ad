#include "game/core/handover.h"

#include "base/state.h"
#include "game/script/interpret.h"

#include <bit>
#include <string>

namespace {

struct TypedLine {
    ProcRef handler;
};
ProgramState<TypedLine> typedLine;

}  // namespace

void scriptReturnFloat(ScriptProgram* program, float value) {
    pushLongStack(program, std::bit_cast<uint32_t>(value));
    pushShortStack(program, tagFloat);
}

void typedLineSetHandler(ProcRef handler) { typedLine->handler = std::move(handler); }

void typedLineToScript(std::string_view text) {
    const ProcRef handler = typedLine->handler;
    const ScriptArg line(text);
    if (handler) interpretCallProcedure(handler.program(), handler.procedure(), {&line, 1});
}
