#include "tests/support/script.h"

#include "game/script/interpret.h"
#include "tools/script/assembler.h"
#include "Wbx/database.h"

#include <gtest/gtest.h>

namespace {
std::string output;
}

std::string& scriptOutput() { return output; }

void scriptTestStart() {
    output.clear();
    interpretInitOpcodes();
    const auto keep = [](std::string_view text) {
        output += text;
        return 1;
    };
    interpretSetOutput(keep);
    interpretSetErrorOutput(keep);
}

Script::Script(std::string_view source, std::string_view name) {
    make::AssembledScript assembled = make::assembleScript(source, name);
    if (!assembled.error.empty()) ADD_FAILURE() << assembled.error;
    ScriptProgram* program = interpretMakeProgram(name, std::move(assembled.code));
    EXPECT_NE(program, nullptr);
    program_ = program;
    if (program) interpretListProgram(program);
}

int Script::number(std::string_view procedure) const {
    const int index = interpretFindProcedure(program(), procedure);
    EXPECT_GT(index, 0) << procedure;
    return index;
}

int Script::global(int slot) const {
    const int offset = program()->globalBase + slot * static_cast<int>(ScriptStack::valueSize);
    return program()->data.read(static_cast<uint32_t>(offset)).number();
}

ScriptTest::~ScriptTest() { interpretFreeAll(); }

void ScriptTest::run(int frames, uint64_t milliseconds) {
    for (int i = 0; i < frames; ++i) {
        clock.advance(milliseconds);
        interpretRunAll();
    }
}

ScriptFilesTest::ScriptFilesTest() { EXPECT_TRUE(dbOpen(std::nullopt, "", "")); }
ScriptFilesTest::~ScriptFilesTest() { dbCloseAll(); }
