#include "game/script/program.h"

#include "base/reader.h"
#include "base/text.h"
#include "game/core/files.h"
#include "game/script/interpret.h"

#include <algorithm>

namespace {

constexpr size_t tableOffset = 42, entrySize = 24;
constexpr size_t longestText = 65533;

}  // namespace

// --- Stacks ------------------------------------------------------------------------------

template <class Word>
void ScriptStack::pushWord(Word value) {
    if (top + sizeof value >= capacity) {
        interpretError("pushShortStack: Stack overflow.");
        return;
    }
    for (size_t i = sizeof value; i-- > 0;) bytes_[top++] = static_cast<uint8_t>(value >> 8 * i);
}

template <class Word>
Word ScriptStack::popWord(const char* complaint) {
    if (top < sizeof(Word)) {
        interpretError("%s", complaint);
        return 0;
    }
    top -= sizeof(Word);
    Word value = 0;
    for (size_t i = 0; i < sizeof value; ++i)
        value = static_cast<Word>(value << 8 | bytes_[top + i]);
    return value;
}

void ScriptStack::pushShort(uint16_t value) { pushWord(value); }
void ScriptStack::pushLong(uint32_t value) { pushWord(value); }
uint16_t ScriptStack::popShort() { return popWord<uint16_t>("\nStack underflow short."); }
uint32_t ScriptStack::popLong() { return popWord<uint32_t>("\nStack underflow long."); }

void pushShortStack(ScriptProgram* program, uint16_t value) { program->data.pushShort(value); }
void pushLongStack(ScriptProgram* program, uint32_t value) { program->data.pushLong(value); }
uint16_t popShortStack(ScriptProgram* program) { return program->data.popShort(); }
uint32_t popLongStack(ScriptProgram* program) { return program->data.popLong(); }

// --- Loading and freeing -------------------------------------------------------------------

ScriptProgram* interpretLoadProgram(std::string_view fileName) {
    auto code = fileLoadWhole(GamePath(std::string(fileName)));  // callers have mapped it
    ScriptProgram* program = code ? interpretMakeProgram(fileName, std::move(*code)) : nullptr;
    if (!program) interpretError("Couldn't open %s for read\n", std::string(fileName).c_str());
    return program;
}

ScriptProgram* interpretMakeProgram(std::string_view name, std::vector<uint8_t> code) {
    ByteReader reader(code);
    reader.seek(tableOffset);
    const size_t count = static_cast<size_t>(std::max(reader.i32be(), 0));
    if (reader.failed() || count > reader.remaining() / entrySize) return nullptr;
    std::vector<ProcedureEntry> procedures(count);
    for (ProcedureEntry& entry : procedures) {
        entry.nameOffset = reader.u32be();
        entry.procFlags = reader.u32be();
        entry.dueTime = reader.u32be();
        entry.conditionAddress = reader.u32be();
        entry.bodyAddress = reader.u32be();
        entry.argCount = reader.u32be();
    }
    const size_t identifiers = reader.position();
    const size_t length = reader.u32be();
    if (reader.failed() || length > reader.remaining()) return nullptr;

    auto program = std::make_unique<ScriptProgram>();
    program->name = name;
    program->procedures = std::move(procedures);
    program->identifiers = identifiers;
    program->identifiersEnd = program->staticStrings = identifiers + 4 + length;
    program->code = std::move(code);
    return program.release();
}

void interpretFreeProgram(ScriptProgram* program) {
    if (!program || program->freeWhenReleased) return;
    interpretUnlistProgram(program);
    interpretReleaseParent(program);
    interpretKillDescendants(program);
    if (!program->killed) interpretProgramKilled(program);
    program->dropRefs();
    program->freeWhenReleased = true;
    if (program->holds == 0) delete program;
}

ProgramHold::~ProgramHold() {
    if (--program_->holds == 0 && program_->freeWhenReleased) delete program_;
}

// --- Names -------------------------------------------------------------------------------

std::string interpretIdentifier(const ScriptProgram* program, uint32_t offset) {
    const size_t start = program->identifiers + offset;
    if (start >= program->identifiersEnd) return {};
    const auto first = program->code.begin() + static_cast<std::ptrdiff_t>(start);
    const auto last = program->code.begin() + static_cast<std::ptrdiff_t>(program->identifiersEnd);
    return {first, std::find(first, last, '\0')};
}

std::string interpretProcedureName(const ScriptProgram* program, int procedure) {
    if (!program || static_cast<size_t>(procedure) >= program->procedures.size()) return {};
    return interpretIdentifier(program,
                               program->procedures[static_cast<size_t>(procedure)].nameOffset);
}

int interpretFindProcedure(const ScriptProgram* program, std::string_view name) {
    for (int i = 0; i < static_cast<int>(program->procedures.size()); ++i)
        if (textEqualNoCase(interpretProcedureName(program, i), name)) return i;
    return -1;
}

std::string interpretProcedureAt(const ScriptProgram* program, int address) {
    const auto at = static_cast<uint32_t>(address);
    for (size_t i = 1; i < program->procedures.size(); ++i) {
        if (program->procedures[i - 1].bodyAddress <= at && at < program->procedures[i].bodyAddress)
            return program->name + "::" + interpretProcedureName(program, static_cast<int>(i) - 1);
    }
    return program->name + "::<unknown>";
}

// --- Texts -------------------------------------------------------------------------------

const char* interpretFindString(const ScriptProgram* program, uint16_t tag, uint32_t payload) {
    if (tag & 0x0800) {
        const auto text = program->dynamicTexts.find(payload);
        if (text != program->dynamicTexts.end()) return text->second;
    } else if (tag & 0x1000) {
        const size_t start = program->staticStrings + 4 + size_t{payload};
        if (start < program->code.size() &&
            std::memchr(program->code.data() + start, 0, program->code.size() - start))
            return reinterpret_cast<const char*>(program->code.data() + start);
    }
    return nullptr;
}

const char* interpretGetString(const ScriptProgram* program, uint16_t tag, uint32_t payload) {
    const char* text = interpretFindString(program, tag, payload);
    if (text || !(tag & 0x1800)) return text;
    interpretError("Invalid string offset %u.", payload);
    return "";
}

uint32_t interpretAddString(ScriptProgram* program, std::string_view text) {
    if (!program) return 0;
    text = text.substr(0, text.find('\0'));
    if (text.size() > longestText) {
        interpretError("Text of %zu characters is too long.", text.size());
        text = text.substr(0, longestText);
    }
    const auto [entry, isNew] = program->dynamicStrings.try_emplace(std::string(text), 0);
    if (isNew) {
        // A text lies behind its 16-bit size and takes an even number of bytes: scripts know these
        // offsets.
        entry->second = program->dynamicSize + 2;
        program->dynamicSize += 2 + static_cast<uint32_t>((text.size() + 2) / 2 * 2);
        program->dynamicTexts[entry->second] = entry->first.c_str();
    }
    return entry->second;
}

ScriptValue interpretStringValue(ScriptProgram* program, std::string_view text) {
    return {interpretAddString(program, text), tagDynamicString};
}

std::string interpretPrintedValue(const ScriptProgram* program, ScriptValue value) {
    if (value.isString()) return interpretGetString(program, value.tag, value.payload);
    if (value.isFloat()) return textFormat("%.5f", static_cast<double>(value.fraction()));
    return std::to_string(value.number());
}

ScriptValue interpretCopyValue(const ScriptProgram* from, ScriptValue value, ScriptProgram* to) {
    if (!value.isString()) return value;
    return interpretStringValue(to, interpretGetString(from, value.tag, value.payload));
}
