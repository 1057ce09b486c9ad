// A running script: its code, its two stacks of values, its texts.
//
// A value is a 32-bit payload with a 16-bit tag on top of it. Builtins pop their arguments last
// first and push one result; a text result is first added to the program's own texts.
#pragma once

#include "base/flags.h"
#include "base/ref.h"
#include "game/names.h"

#include <bit>
#include <cstdint>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

enum class ProgramFlag : uint16_t {
    exited = 0x0001,
    failed = 0x0004,
    halted = 0x0008,
    waiting = 0x0010,         // on waitPredicate
    waitingForCall = 0x0020,  // for a called program's result, or a child to end
    returned = 0x0040,        // the procedure that game code called is through
    critical = 0x0080,
    waitingForChild = 0x0100,  // to exit or detach
    yield = 0x0200,            // a builtin ends the present slice
};

enum ScriptTag : uint16_t {
    tagInt = 0xC001,
    tagFloat = 0xA001,
    tagStaticString = 0x9001,
    tagDynamicString = 0x9801,
};

struct ScriptValue {
    uint32_t payload = 0;
    uint16_t tag = tagInt;

    static ScriptValue of(int32_t number) { return {static_cast<uint32_t>(number), tagInt}; }
    static ScriptValue of(float number) { return {std::bit_cast<uint32_t>(number), tagFloat}; }
    static ScriptValue of(bool truth) { return {truth ? 1u : 0u, tagInt}; }

    int32_t number() const { return static_cast<int32_t>(payload); }
    float fraction() const { return std::bit_cast<float>(payload); }
    // With the mark of dynamic values ignored, as the builtins test.
    bool isInt() const { return (tag & 0xF7FF) == tagInt; }
    bool isFloat() const { return (tag & 0xF7FF) == tagFloat; }
    bool isString() const { return (tag & 0xF7FF) == tagStaticString; }
};

// 64 KB of values, 6 bytes each; scripts know their byte offsets. Overflow and underflow are
// interpreter errors.
class ScriptStack {
public:
    static constexpr uint32_t capacity = 65536, valueSize = 6;

    void push(ScriptValue value) {
        if (top + valueSize >= capacity) {
            pushLong(value.payload);
            pushShort(value.tag);
            return;
        }
        write(top, value);
        top += valueSize;
    }
    ScriptValue pop() {
        if (top < valueSize) {
            const uint16_t tag = popShort();
            return {popLong(), tag};
        }
        top -= valueSize;
        return read(top);
    }
    void pushShort(uint16_t value);
    void pushLong(uint32_t value);
    uint16_t popShort();
    uint32_t popLong();

    // The offset has to lie in the stack.
    ScriptValue read(uint32_t offset) const {
        uint32_t payload;
        uint16_t tag;
        std::memcpy(&payload, bytes_.get() + offset, 4);
        std::memcpy(&tag, bytes_.get() + offset + 4, 2);
        return {__builtin_bswap32(payload), __builtin_bswap16(tag)};
    }
    void write(uint32_t offset, ScriptValue value) {
        const uint32_t payload = __builtin_bswap32(value.payload);
        const uint16_t tag = __builtin_bswap16(value.tag);
        std::memcpy(bytes_.get() + offset, &payload, 4);
        std::memcpy(bytes_.get() + offset + 4, &tag, 2);
    }

    uint32_t top = 0;  // bytes in use

private:
    template <class Word>
    void pushWord(Word value);
    template <class Word>
    Word popWord(const char* complaint);

    std::unique_ptr<uint8_t[]> bytes_ = std::make_unique<uint8_t[]>(capacity);
};

using WaitPredicate = std::function<int(ScriptProgram&)>;

// A wait for a called program's result or for a child.
struct ScriptWait {
    uint32_t serial;
    ProgramFlag flag;
};

// What was set aside when an interrupt or a call began, until its procedure returns. On the stacks
// it stands as a number.
struct ScriptFrame {
    uint32_t handle = 0;
    Flags<ProgramFlag> flags;
    WaitPredicate waitPredicate;
    std::vector<ScriptWait> waits;
    int32_t pc = 0;
    uint32_t dataTop = 0, returnTop = 0;

    // The program that called, when the procedure was imported, and the wait in which it sleeps.
    Ref<ScriptProgram> caller;
    uint32_t callerWait = 0;
    bool callerWantsResult = false;
    // Game code called, and went on without the procedure's end.
    bool abandoned = false;
    // The interpreter asks whether a conditional procedure is due.
    bool isCondition = false;

    std::vector<ScriptValue> results;  // what came in for the interrupted code meanwhile
};

struct ProcedureEntry {
    uint32_t nameOffset, procFlags, dueTime, conditionAddress, bodyAddress, argCount;
};

enum ProcedureFlag : uint32_t {  // cleared when the procedure fires, but for procImported
    procTimed = 0x01,
    procConditional = 0x02,
    procImported = 0x04,
    procCritical = 0x10,
};

struct ScriptProgram : Referable {
    std::string name;
    std::vector<uint8_t> code;  // the whole file
    std::vector<ProcedureEntry> procedures;
    size_t identifiers = 0, identifiersEnd = 0, staticStrings = 0;  // offsets into code

    int32_t pc = 0, frameBase = -1, globalBase = -1;
    ScriptStack data, returns;
    // Texts made at run time. They stay as long as the program; equal ones are one.
    std::unordered_map<std::string, uint32_t> dynamicStrings;
    std::unordered_map<uint32_t, const char*> dynamicTexts;
    uint32_t dynamicSize = 0;

    Flags<ProgramFlag> flags;
    WaitPredicate waitPredicate;
    uint32_t startTime = UINT32_MAX;  // on the script clock; none before the first slice
    uint16_t opcode = 0;
    int32_t selectedWindow = 0;
    bool listed = false;
    bool killed = false;

    // The program that started this one and waits for it, and the one that this one waits for.
    ScriptProgram* parent = nullptr;
    ScriptProgram* child = nullptr;
    uint32_t parentWait = 0;         // the parent's wait
    bool parentWaitsForEnd = false;  // and not only for leave to go on
    bool detached = false;

    // The interpreter's own.
    std::vector<ScriptWait> waits;  // those in which the running code sleeps
    std::vector<ScriptFrame> frames;
    uint32_t settledTop = 0;   // data in use when the last run, call or start was through
    int instructionDepth = 0;  // instructions that are being executed, one inside the other
    int holds = 0;             // walks and runs that still look at this record
    bool freeWhenReleased = false;
};

ScriptProgram* interpretLoadProgram(std::string_view fileName);  // null when it can't be read
// The same from memory; null when the tables don't fit into the file.
ScriptProgram* interpretMakeProgram(std::string_view name, std::vector<uint8_t> code);
void interpretFreeProgram(ScriptProgram* program);
int interpretFindProcedure(const ScriptProgram* program, std::string_view name);  // or -1
std::string interpretProcedureName(const ScriptProgram* program, int procedure);
std::string interpretProcedureAt(const ScriptProgram* program, int address);
std::string interpretIdentifier(const ScriptProgram* program, uint32_t offset);

void pushShortStack(ScriptProgram* program, uint16_t value);
void pushLongStack(ScriptProgram* program, uint32_t value);
uint16_t popShortStack(ScriptProgram* program);
uint32_t popLongStack(ScriptProgram* program);
// The text of a string value; null for any other. It lives as long as the program.
const char* interpretGetString(const ScriptProgram* program, uint16_t tag, uint32_t payload);
// The same, but a text that the program lacks is null and no error.
const char* interpretFindString(const ScriptProgram* program, uint16_t tag, uint32_t payload);
uint32_t interpretAddString(ScriptProgram* program, std::string_view text);  // for tagDynamicString
// A text as a value of this program.
ScriptValue interpretStringValue(ScriptProgram* program, std::string_view text);
// A value as it is printed: a text as it is, a float with five decimals, all others as an int.
std::string interpretPrintedValue(const ScriptProgram* program, ScriptValue value);
// The value as another program can hold it: texts are copied.
ScriptValue interpretCopyValue(const ScriptProgram* from, ScriptValue value, ScriptProgram* to);

// Keeps the record of a program in memory while game code may have to look at it again.
class ProgramHold {
public:
    explicit ProgramHold(ScriptProgram* program) : program_(program) { ++program_->holds; }
    ~ProgramHold();
    ProgramHold(const ProgramHold&) = delete;
    ProgramHold& operator=(const ProgramHold&) = delete;

private:
    ScriptProgram* program_;
};
