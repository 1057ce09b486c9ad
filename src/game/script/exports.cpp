#include "game/script/exports.h"

#include "base/reader.h"
#include "base/state.h"
#include "base/text.h"
#include "game/script/interpret.h"

#include <algorithm>
#include <array>
#include <utility>

namespace {

constexpr size_t tableSize = 1013, probeStep = 7, longestName = 31;
constexpr uint32_t longestSavedText = 0xFFFF;

// Numbered entries, found by name without regard to case. The numbers are the order in which the
// game saves and lists them.
template <class Entry>
class ExportTable {
public:
    // The entry with the name; with "free", else the first one on its way that is free.
    template <class IsFree>
    Entry* find(std::string_view name, IsFree isFree, bool orFree) {
        Entry* free = nullptr;
        const size_t home = hash(name) % tableSize;
        size_t at = home;
        do {
            Entry& entry = entries[at];
            if (isFree(entry)) {
                if (!free) free = &entry;
            } else if (textEqualNoCase(entry.name, name)) {
                return &entry;
            }
            at = (at + probeStep) % tableSize;
        } while (at != home);
        return orFree ? free : nullptr;
    }

    std::array<Entry, tableSize> entries;

private:
    static uint32_t hash(std::string_view name) {
        uint32_t h = 0;
        for (const char c : name) h = h * 9 + (h >> 29) + static_cast<uint8_t>(textLower(c));
        return h;
    }
};

struct Variable {
    std::string name, owner;
    ExportValue value;
};

struct Procedure {
    std::string name;
    ScriptProgram* program = nullptr;
    int argCount = 0, body = 0;
};

struct Exports {
    ExportTable<Variable> variables;
    ExportTable<Procedure> procedures;
    int saveFailures = 0;
};

ProgramState<Exports> exports;

std::string_view stored(std::string_view name) { return name.substr(0, longestName); }
bool isText(uint16_t tag) { return ScriptValue{0, tag}.isString(); }
bool isKnown(uint16_t tag) {
    const ScriptValue value{0, tag};
    return value.isInt() || value.isFloat() || value.isString();
}

Variable* findVariable(std::string_view name, bool orFree = false) {
    if (name.empty()) return nullptr;
    return exports->variables.find(
        stored(name), [](const Variable& entry) { return entry.name.empty(); }, orFree);
}

bool declare(std::string_view name, std::string_view owner) {
    Variable* entry = findVariable(name, true);
    if (!entry) return false;
    if (entry->name.empty()) {
        entry->name = stored(name);
        entry->owner = owner;
    } else if (!textEqualNoCase(entry->owner, owner)) {
        return false;
    }
    entry->value = {tagInt, 0, {}};
    return true;
}

Procedure* findProcedure(std::string_view name, bool orFree = false) {
    if (name.empty()) return nullptr;
    return exports->procedures.find(
        stored(name), [](const Procedure& entry) { return !entry.program; }, orFree);
}

}  // namespace

// --- Variables ---------------------------------------------------------------------------

bool exportAddVariable(ScriptProgram* program, std::string_view name) {
    return declare(name, program->name);
}

bool exportSetVariableFromScript(ScriptProgram* program, std::string_view name, uint16_t tag,
                                 uint32_t payload) {
    ExportValue value{tag, payload, {}};
    if (isText(tag)) value.text = interpretGetString(program, tag, payload);
    return exportStoreVariableByTag(name, value);
}

bool exportStoreVariableByTag(std::string_view name, const ExportValue& value) {
    Variable* entry = findVariable(name);
    if (!entry) return false;
    entry->value = value;
    if (isText(value.tag)) entry->value.tag = tagDynamicString;
    return true;
}

bool exportGetVariableForScript(ScriptProgram* program, std::string_view name, uint16_t& tag,
                                uint32_t& payload) {
    const Variable* entry = findVariable(name);
    if (!entry) return false;
    tag = entry->value.tag;
    payload = isText(tag) ? interpretAddString(program, entry->value.text) : entry->value.number;
    return true;
}

ExportValue exportLookupVariable(std::string_view name) {
    const Variable* entry = findVariable(name);
    return entry ? entry->value : ExportValue{};
}

std::vector<std::string> exportGetVariableList() {
    std::vector<std::string> list;
    for (const Variable& entry : exports->variables.entries) {
        if (entry.name.empty()) continue;
        const ExportValue& value = entry.value;
        const std::string number = std::to_string(static_cast<int32_t>(value.number));
        std::string line = entry.name + ":";
        if (value.tag == tagInt)
            line += "INT:" + number;
        else if (value.tag == tagFloat)
            line += "FLOAT:" +
                    textFormat("%f", static_cast<double>(std::bit_cast<float>(value.number)));
        else if (isText(value.tag))
            line += "STR:'" + value.text + "'";
        else
            line += textFormat("Unkn(%u):", value.tag) + number;
        list.push_back(std::move(line));
    }
    return list;
}

void exportClear() {
    for (Variable& entry : exports->variables.entries) entry = {};
}

// --- Savegames ---------------------------------------------------------------------------

namespace {

void writeText(ByteWriter& block, const std::string& text) {
    block.u32le(static_cast<uint32_t>(text.size()) + 1);
    block.text(text);
    block.u8(0);
}

template <class Number>
bool readNumber(DbFile* file, Number& number) {
    return dbfRead(&number, sizeof number, 1, file) == 1;
}

bool readText(DbFile* file, std::string& text) {
    uint32_t length = 0;
    if (!readNumber(file, length) || length == 0 || length > longestSavedText) return false;
    text.resize(length);
    if (dbfRead(text.data(), 1, length, file) != length) return false;
    text.resize(text.find('\0') == std::string::npos ? length : text.find('\0'));
    return true;
}

bool readVariable(DbFile* file, Variable& variable) {
    uint32_t index = 0;
    ExportValue& value = variable.value;
    if (!readNumber(file, index) || !readNumber(file, value.tag) || !isKnown(value.tag))
        return false;
    const bool hasValue =
        isText(value.tag) ? readText(file, value.text) : readNumber(file, value.number);
    return hasValue && readText(file, variable.name) && readText(file, variable.owner) &&
           !variable.name.empty();
}

}  // namespace

int& exportSaveFailures() { return exports->saveFailures; }

bool exportSave(DbFile* file) {
    ByteWriter block;
    uint32_t count = 0, index = 0;
    block.u32le(0);
    for (const Variable& entry : exports->variables.entries) {
        const uint32_t number = index++;
        if (entry.name.empty()) continue;
        ++count;
        block.u32le(number);
        block.u16le(entry.value.tag);
        if (isText(entry.value.tag))
            writeText(block, entry.value.text);
        else
            block.u32le(entry.value.number);
        writeText(block, entry.name);
        writeText(block, entry.owner);
    }
    block.setU32le(0, count);
    const size_t size = block.data.size();
    return dbfWrite(block.data.data(), 1, size, file) == size;
}

bool exportLoad(DbFile* file) {
    uint32_t count = 0;
    if (!readNumber(file, count) || count > tableSize) return false;
    // The game goes on between the records: nothing changes until all of them have been read.
    std::vector<Variable> variables(count);
    for (Variable& variable : variables) {
        if (!readVariable(file, variable)) return false;
        if (const auto poll = interpretGetBuiltinHooks().pollInput) {
            const OutsideScripts outside;
            poll();
        }
    }
    for (const Variable& variable : variables) {
        declare(variable.name, variable.owner);
        exportStoreVariableByTag(variable.name, variable.value);
    }
    return true;
}

// --- Procedures --------------------------------------------------------------------------

bool exportAddProcedure(ScriptProgram* program, std::string_view name, int bodyAddress,
                        int argCount) {
    Procedure* entry = findProcedure(name, true);
    if (!entry || (entry->program && entry->program != program)) return false;
    *entry = {std::string(stored(name)), program, argCount, bodyAddress};
    return true;
}

ScriptProgram* exportFindProcedure(std::string_view name, int& bodyAddress, int& argCount) {
    const Procedure* entry = findProcedure(name);
    if (!entry) return nullptr;
    bodyAddress = entry->body;
    argCount = entry->argCount;
    return entry->program;
}

void exportForgetProgram(ScriptProgram* program) {
    for (Procedure& entry : exports->procedures.entries)
        if (entry.program == program) entry = {};
}

void exportRegisterKillCallback() { interpretAddKillCallback(exportForgetProgram); }
