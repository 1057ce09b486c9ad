#include "tools/script/assembler.h"

#include "base/text.h"
#include "game/builtin/table.h"
#include "game/script/opcodes.h"
#include "game/script/program.h"
#include "tools/script/sources.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

namespace make {

namespace {

// What can't be the name of something.
constexpr std::string_view reservedWords[] = {
    "const",  "var", "export", "import", "proc",     "critical", "if",     "else",
    "while",  "for", "to",     "break",  "continue", "when",     "after",  "do",
    "cancel", "all", "return", "wait",   "run",      "spawn",    "launch", "fork",
    "exit",   "end", "detach", "and",    "or",       "not",      "floor",  "include",
};

struct Variable {
    enum Place { global, local, shared } place = global;
    int slot = 0;  // for a shared one, the offset of its name
};

struct Procedure {
    std::string name;
    std::vector<std::string> parameters;
    bool isImported = false, isExported = false, isCritical = false;
    uint32_t nameOffset = 0, address = 0;
};

// A run of code and where it lies in the file.
struct Code {
    ByteWriter bytes;
    uint32_t address = 0;

    uint32_t end() const { return address + static_cast<uint32_t>(bytes.data.size()); }
};

struct Loop {
    std::vector<size_t> breaks, continues;  // jumps to its end, and to its next round
    int criticalDepth = 0;
};

struct Binary {
    std::string_view symbol;
    int level;
    Op opcode;
};

constexpr Binary binaries[] = {
    {"or", 1, opOr},      {"and", 2, opAnd},      {"==", 3, opEqual},  {"!=", 3, opNotEqual},
    {"<", 3, opLess},     {"<=", 3, opLessEqual}, {">", 3, opGreater}, {">=", 3, opGreaterEqual},
    {"|", 4, opBitOr},    {"^", 4, opBitXor},     {"&", 5, opBitAnd},  {"+", 6, opAdd},
    {"-", 6, opSubtract}, {"*", 7, opMultiply},   {"/", 7, opDivide},  {"%", 7, opModulo},
};

// Statements of one word and one value.
struct Command {
    std::string_view word;
    Op opcode;
};

constexpr Command commandsWithValue[] = {
    {"wait", opWait},     {"run", opCallStart}, {"spawn", opSpawn},
    {"launch", opLaunch}, {"fork", opFork},
};
constexpr Command commands[] = {
    {"exit", opExit},
    {"end", opEnd},
    {"detach", opDetach},
};

class Assembler {
public:
    explicit Assembler(std::vector<Token> tokens) : tokens_(std::move(tokens)) {
        texts_.u8(0);  // a condition takes the text at 0 for a 0
    }

    // First the tables, then what stands outside procedures, then these. A first pass finds the
    // sizes.
    Bytes assemble() {
        pass();
        code_.address = static_cast<uint32_t>(header().size());
        procedureCode_.address = code_.end();
        pass();
        Bytes file = header();
        for (const Code* part : {&code_, &procedureCode_})
            file.insert(file.end(), part->bytes.data.begin(), part->bytes.data.end());
        return file;
    }

private:
    // --- Tokens
    const Token& now() const { return tokens_[at_]; }
    bool isNow(std::string_view symbol) const {
        return (now().kind == TokenKind::symbol || now().kind == TokenKind::name) &&
               now().text == symbol;
    }
    bool skip(std::string_view symbol) {
        if (!isNow(symbol)) return false;
        ++at_;
        return true;
    }
    void expect(std::string_view symbol) {
        if (!skip(symbol)) fail("Here should be " + std::string(symbol) + ", not " + now().text);
    }
    void skipLineEnds() {
        while (now().kind == TokenKind::lineEnd) ++at_;
    }
    std::string expectName() {
        if (now().kind != TokenKind::name) fail("Here should be a name, not " + now().text);
        return tokens_[at_++].text;
    }
    std::string expectNewName() {
        const std::string& name = now().text;
        if (now().kind == TokenKind::name &&
            std::count(std::begin(reservedWords), std::end(reservedWords), name))
            fail(name + " is a word of the language and can't be a name");
        return expectName();
    }
    [[noreturn]] void fail(std::string text) const {
        throw SyntaxError{now().line, std::move(text)};
    }

    // --- Code
    void emit(Op opcode) { code_.bytes.u16be(opcode); }
    void emitValue(ScriptValue value) {
        code_.bytes.u16be(value.tag);
        code_.bytes.u32be(value.payload);
    }
    void emitInt(int value) { emitValue(ScriptValue::of(value)); }
    // Pushes an address that is known later; the result goes to land().
    size_t emitAddress() {
        emitInt(0);
        return code_.bytes.data.size() - 4;
    }
    void land(size_t address) { code_.bytes.setU32be(address, code_.end()); }
    void emitJump(uint32_t address) {
        emitInt(static_cast<int>(address));
        emit(opJump);
    }
    size_t emitJumpAhead() {
        const size_t address = emitAddress();
        emit(opJump);
        return address;
    }
    void emitReturn() {
        for (const Op opcode : {opToReturn, opPopToBase, opFromReturn, opPopBase}) emit(opcode);
        leaveCritical(criticalDepth_);
        emit(opReturn);
    }
    // The interpreter has one flag for all critical sections, so the script counts those that are
    // open, in a variable of its own, and only the last one's end clears the flag.
    void countCritical(int change) {
        fetch(openSections_);
        emitInt(change);
        emit(opAdd);
        store(openSections_);
    }
    void leaveCritical(int sections) {
        if (sections == 0) return;
        countCritical(-sections);
        const size_t stillOpen = emitAddress();
        fetch(openSections_);
        emitInt(0);
        emit(opEqual);
        emit(opJumpIfZero);
        emit(opCriticalEnd);
        land(stillOpen);
    }

    uint32_t identifier(const std::string& name);
    ScriptValue text(const std::string& text);
    Bytes header() const;
    void pass();

    // --- Declarations
    void declareAll();
    void declareProcedure(size_t word);
    void constant();
    void declareGlobal(size_t word);
    void checkIsNew(const std::string& name) const;
    void variable();
    void sharedVariable(bool declares);
    void procedure();

    // --- Statements
    void block();
    void statement();
    void exportStatement();
    void importStatement();
    void criticalStatement();
    void returnStatement();
    void ifStatement();
    void whileStatement();
    void forStatement();
    void loopBody(Loop& loop);
    void leaveLoop(std::vector<size_t> Loop::*jumps);
    void breakStatement() { leaveLoop(&Loop::breaks); }
    void continueStatement() { leaveLoop(&Loop::continues); }
    void armWhen();
    void armAfter();
    void cancel();
    void assignOrCall();
    void store(const Variable& target);

    // --- Expressions
    void expression(int level = 1);
    bool binary(int level);
    void shortCircuit(Op opcode);
    void unary();
    void primary();
    int arguments();
    bool call(const std::string& name);  // tells whether it leaves a result
    const Variable* findVariable(const std::string& name) const;
    const Procedure* procedureNamed(std::string_view name) const;  // or null
    int findProcedure(const std::string& name) const;
    void fetch(const Variable& source);

    std::vector<Token> tokens_;
    size_t at_ = 0;
    Code code_, procedureCode_;  // the other way round inside a procedure
    ByteWriter identifiers_, texts_;
    std::map<std::string, uint32_t> identifierOffsets_, textOffsets_;
    std::vector<Procedure> procedures_;
    std::map<std::string, Variable> globals_, locals_;
    std::map<std::string, ScriptValue> constants_;
    int globalCount_ = 0, localCount_ = 0;
    Loop* loop_ = nullptr;  // the innermost one
    Variable openSections_;
    int criticalDepth_ = 0;  // open critical blocks, and the procedure itself
    bool inProcedure_ = false, inCondition_ = false;
};

uint32_t Assembler::identifier(const std::string& name) {
    const auto [entry, isNew] = identifierOffsets_.try_emplace(name, 0);
    if (isNew) {
        // Counted with the length word in front.
        entry->second = static_cast<uint32_t>(identifiers_.data.size()) + 4;
        identifiers_.text(name);
        identifiers_.u8(0);
    }
    return entry->second;
}

ScriptValue Assembler::text(const std::string& text) {
    const auto [entry, isNew] = textOffsets_.try_emplace(text, 0);
    if (isNew) {
        entry->second = static_cast<uint32_t>(texts_.data.size());
        texts_.text(text);
        texts_.u8(0);
    }
    return {entry->second, tagStaticString};
}

Bytes Assembler::header() const {
    // The first instructions lead past the tables. Behind them lie those to which a procedure
    // returns that the game or another program called; the first four drop an unused result.
    ByteWriter file;
    file.u16be(tagInt);
    file.u32be(code_.address);
    file.u16be(opJump);
    while (file.data.size() < markerStarted) file.u16be(opNoop);
    for (const Op opcode : {opDrop, opReturnInterrupt, opDrop, opReturnInterruptToHost, opDrop,
                            opReturnRemote, opDrop, opReturnRemoteToHost, opReturnRemoteValue,
                            opReturnValueToHost, opReturnRemoteValueToHost})
        file.u16be(opcode);

    file.u32be(static_cast<uint32_t>(procedures_.size()));
    for (const Procedure& entry : procedures_) {
        file.u32be(entry.nameOffset);
        file.u32be((entry.isImported ? procImported : 0u) | (entry.isCritical ? procCritical : 0u));
        file.u32be(0);
        file.u32be(0);
        file.u32be(entry.address);
        file.u32be(static_cast<uint32_t>(entry.parameters.size()));
    }
    file.u32be(static_cast<uint32_t>(identifiers_.data.size()));
    file.bytes(identifiers_.data);
    file.u32be(0);
    file.bytes(texts_.data);
    return std::move(file.data);
}

void Assembler::pass() {
    code_.bytes = procedureCode_.bytes = {};
    declareAll();

    emit(opSetGlobalBase);
    for (int i = 0; i < globalCount_; ++i) emitInt(0);
    for (size_t i = 1; i + 1 < procedures_.size(); ++i) {
        if (!procedures_[i].isExported) continue;
        emitInt(static_cast<int>(procedures_[i].parameters.size()));
        emitInt(static_cast<int>(i));
        emit(opExportProc);
    }
    for (skipLineEnds(); now().kind != TokenKind::end; skipLineEnds()) statement();
    emit(opEnd);
    procedures_.back().address = procedureCode_.end();
}

// --- Declarations ---------------------------------------------------------------------------

// What stands outside procedures is known everywhere, also above its own line.
void Assembler::declareAll() {
    procedures_.clear();
    globals_.clear();
    constants_.clear();
    globalCount_ = 0;
    // Number 0 and the last one are nobody's: builtins take 0 for "none", and the last one marks
    // the end of the one before.
    const auto addMark = [this](const char* name) {
        Procedure& mark = procedures_.emplace_back();
        mark.name = name;
        mark.nameOffset = identifier(mark.name);
        mark.address = code_.address;
    };
    addMark("(start)");
    for (size_t i = 0; i < tokens_.size(); ++i)
        if (tokens_[i].kind == TokenKind::name && tokens_[i].text == "proc") declareProcedure(i);
    addMark("(end)");

    int depth = 0, body = 0;  // how many { are open, and which one belongs to a procedure
    bool isHead = false;
    for (size_t i = 0; i < tokens_.size(); ++i) {
        const Token& token = tokens_[i];
        if (token.kind == TokenKind::symbol && token.text == "{") {
            ++depth;
            if (std::exchange(isHead, false)) body = depth;
        } else if (token.kind == TokenKind::symbol && token.text == "}") {
            if (depth-- == body) body = 0;
        }
        if (token.kind != TokenKind::name) continue;
        at_ = i + 1;
        if (token.text == "const") {
            checkIsNew(now().text);
            constant();
        } else if (body > 0) {
            continue;
        } else if (token.text == "proc") {
            isHead = !procedures_[static_cast<size_t>(findProcedure(now().text))].isImported;
        } else if (token.text == "var" || token.text == "for") {
            declareGlobal(i);
        }
    }
    const auto isCritical = [](const Token& token) { return token.text == "critical"; };
    if (std::ranges::any_of(tokens_, isCritical))
        openSections_ = {Variable::global, globalCount_++};
    at_ = 0;
}

void Assembler::declareProcedure(size_t word) {
    Procedure head;
    for (size_t before = word; before-- > 0 && tokens_[before].kind == TokenKind::name;) {
        const std::string& mark = tokens_[before].text;
        if (mark != "import" && mark != "export" && mark != "critical") break;
        head.isImported |= mark == "import";
        head.isExported |= mark == "export";
        head.isCritical |= mark == "critical";
    }
    at_ = word + 1;
    for (const Procedure& other : procedures_)
        if (textEqualNoCase(other.name, now().text)) fail(now().text + " stands here twice");
    // Other scripts' procedures may have the name: who imports one, knows it.
    const auto isNamed = [this](const BuiltinRow& row) { return row.name == now().text; };
    if (!head.isImported && std::ranges::any_of(builtinTable(), isNamed))
        fail(now().text + " is a builtin of the game");
    head.name = expectNewName();
    head.nameOffset = identifier(head.name);
    if (skip("(")) {
        while (!skip(")")) {
            head.parameters.push_back(expectNewName());
            if (!isNow(")")) expect(",");
        }
    }
    procedures_.push_back(std::move(head));
}

// A variable of the same name would hide a procedure from those who want its number.
void Assembler::checkIsNew(const std::string& name) const {
    const bool isGlobal = !inProcedure_ && (globals_.contains(name) || constants_.contains(name));
    if (procedureNamed(name) || isGlobal || (inProcedure_ && locals_.contains(name)))
        fail(name + " stands here twice");
}

void Assembler::constant() {
    const std::string name = expectNewName();
    expect("=");
    const bool isNegative = skip("-");
    const Token& token = now();
    if (token.kind == TokenKind::text && !isNegative) {
        constants_[name] = text(token.text);
    } else if (token.kind == TokenKind::integer || token.kind == TokenKind::real) {
        constants_[name] = token.value;
        if (isNegative)
            constants_[name] = token.kind == TokenKind::real
                                   ? ScriptValue::of(-token.value.fraction())
                                   : ScriptValue{0 - token.value.payload, tagInt};
    } else {
        fail("A constant is a number or a text");
    }
    ++at_;
}

void Assembler::declareGlobal(size_t word) {
    // A loop counts with a variable that may be there already.
    if (tokens_[word].text == "for" && globals_.contains(now().text)) return;
    checkIsNew(now().text);
    const std::string name = expectNewName();
    const bool isShared =
        word > 0 && (tokens_[word - 1].text == "export" || tokens_[word - 1].text == "import");
    globals_[name] = isShared ? Variable{Variable::shared, static_cast<int>(identifier(name))}
                              : Variable{Variable::global, globalCount_++};
}

void Assembler::variable() {
    if (inProcedure_) checkIsNew(now().text);
    const std::string name = expectNewName();
    const Variable target =
        inProcedure_ ? Variable{Variable::local, localCount_++} : globals_.at(name);
    if (skip("="))
        expression();
    else
        emitInt(0);
    store(target);
    if (inProcedure_) locals_[name] = target;
}

void Assembler::sharedVariable(bool declares) {
    if (inProcedure_) fail("What scripts share stands outside procedures");
    const Variable shared = globals_.at(expectName());
    if (!declares) return;
    emitInt(shared.slot);
    emit(opDeclareExport);
    if (!skip("=")) return;
    expression();
    store(shared);
}

void Assembler::procedure() {
    if (inProcedure_) fail("A procedure can't stand in another one");
    const int number = findProcedure(expectName());
    Procedure& head = procedures_[static_cast<size_t>(number)];
    if (isNow("("))
        while (!skip(")")) ++at_;         // read before
    head.address = procedureCode_.end();  // an imported one lies nowhere, between its neighbours
    if (head.isImported) return;

    std::swap(code_, procedureCode_);
    inProcedure_ = true;
    Loop* const outerLoop = std::exchange(loop_, nullptr);
    const int outerCritical = std::exchange(criticalDepth_, head.isCritical ? 1 : 0);
    const auto declareParameters = [&] {
        locals_.clear();
        localCount_ = 0;
        for (const std::string& parameter : head.parameters) {
            checkIsNew(parameter);
            locals_[parameter] = {Variable::local, localCount_++};
        }
    };
    declareParameters();

    // The caller left the arguments and their count.
    emitInt(number);
    emit(opSwap);
    emit(opCheckArgCount);
    emitInt(static_cast<int>(head.parameters.size()));
    emit(opPushBase);
    // Room for the variables: as many as the body will turn out to have.
    const int parameters = localCount_;
    const size_t bodyToken = at_;
    const Code before = code_;
    block();
    const int variables = localCount_ - parameters;
    code_ = before;
    at_ = bodyToken;
    declareParameters();
    for (int i = 0; i < variables; ++i) emitInt(0);
    if (head.isCritical) countCritical(1);
    block();

    emitInt(0);
    emitReturn();
    inProcedure_ = false;
    loop_ = outerLoop;
    criticalDepth_ = outerCritical;
    std::swap(code_, procedureCode_);
}

// --- Statements -----------------------------------------------------------------------------

void Assembler::block() {
    skipLineEnds();
    const int line = now().line;
    expect("{");
    const auto outer = locals_;
    for (skipLineEnds(); !skip("}"); skipLineEnds()) {
        if (now().kind == TokenKind::end) throw SyntaxError{line, "This { has no }"};
        statement();
    }
    if (inProcedure_) locals_ = outer;
}

void Assembler::statement() {
    struct Row {
        std::string_view word;
        void (Assembler::*read)();
    };
    static constexpr Row rows[] = {
        {"const", &Assembler::constant},
        {"var", &Assembler::variable},
        {"export", &Assembler::exportStatement},
        {"import", &Assembler::importStatement},
        {"proc", &Assembler::procedure},
        {"critical", &Assembler::criticalStatement},
        {"if", &Assembler::ifStatement},
        {"while", &Assembler::whileStatement},
        {"for", &Assembler::forStatement},
        {"break", &Assembler::breakStatement},
        {"continue", &Assembler::continueStatement},
        {"when", &Assembler::armWhen},
        {"after", &Assembler::armAfter},
        {"cancel", &Assembler::cancel},
        {"return", &Assembler::returnStatement},
    };
    for (const Row& row : rows)
        if (skip(row.word)) return (this->*row.read)();
    for (const Command& command : commandsWithValue) {
        if (!skip(command.word)) continue;
        if (command.opcode == opWait && criticalDepth_ > 0)
            fail("What is critical can't wait: nothing else would run meanwhile");
        expression();
        return emit(command.opcode);
    }
    for (const Command& command : commands)
        if (skip(command.word)) return emit(command.opcode);
    assignOrCall();
}

// Before a procedure, which comes next, the two say nothing more.
void Assembler::exportStatement() {
    if (skip("var")) sharedVariable(true);
}
void Assembler::importStatement() {
    if (skip("var")) sharedVariable(false);
}

void Assembler::criticalStatement() {
    if (isNow("proc")) return;
    emit(opCriticalStart);
    countCritical(1);
    ++criticalDepth_;
    block();
    --criticalDepth_;
    leaveCritical(1);
}

void Assembler::returnStatement() {
    if (!inProcedure_) fail("Only a procedure returns; a script ends with end or exit");
    if (now().kind == TokenKind::lineEnd || isNow("}"))
        emitInt(0);
    else
        expression();
    emitReturn();
}

void Assembler::ifStatement() {
    const size_t otherwise = emitAddress();
    expression();
    emit(opJumpIfZero);
    block();
    const size_t mark = at_;
    skipLineEnds();
    if (!skip("else")) {
        at_ = mark;
        land(otherwise);
        return;
    }
    const size_t end = emitJumpAhead();
    land(otherwise);
    if (skip("if"))
        ifStatement();
    else
        block();
    land(end);
}

void Assembler::whileStatement() {
    const uint32_t again = code_.end();
    Loop loop;
    loop.breaks.push_back(emitAddress());
    expression();
    emit(opJumpIfZero);
    loopBody(loop);
    emitJump(again);
    for (const size_t jump : loop.breaks) land(jump);
}

// for NAME = FIRST to LAST { ... }
void Assembler::forStatement() {
    const std::string name = now().text;
    if (inProcedure_ && !findVariable(name)) {
        checkIsNew(name);
        locals_[expectNewName()] = {Variable::local, localCount_++};
    } else {
        expectName();
    }
    const Variable counter = *findVariable(name);
    expect("=");
    expression();
    store(counter);
    const uint32_t again = code_.end();
    Loop loop;
    loop.breaks.push_back(emitAddress());
    fetch(counter);
    expect("to");
    expression();
    emit(opLessEqual);
    emit(opJumpIfZero);
    loopBody(loop);
    fetch(counter);
    emitInt(1);
    emit(opAdd);
    store(counter);
    emitJump(again);
    for (const size_t jump : loop.breaks) land(jump);
}

void Assembler::loopBody(Loop& loop) {
    loop.criticalDepth = criticalDepth_;
    Loop* const outer = std::exchange(loop_, &loop);
    block();
    loop_ = outer;
    for (const size_t jump : loop.continues) land(jump);
}

void Assembler::leaveLoop(std::vector<size_t> Loop::*jumps) {
    if (!loop_) fail("There is no loop around this");
    leaveCritical(criticalDepth_ - loop_->criticalDepth);
    (loop_->*jumps).push_back(emitJumpAhead());
}

// when CONDITION do PROCEDURE: the interpreter asks once a frame.
void Assembler::armWhen() {
    const size_t over = emitJumpAhead();
    const uint32_t condition = code_.end();
    inCondition_ = true;
    expression();
    inCondition_ = false;
    emit(opHalt);
    land(over);
    expect("do");
    emitInt(static_cast<int>(condition));
    emitInt(findProcedure(expectName()));
    emit(opCallWhen);
}

// after SECONDS do PROCEDURE
void Assembler::armAfter() {
    expression();
    expect("do");
    emitInt(findProcedure(expectName()));
    emit(opCallAt);
}

void Assembler::cancel() {
    if (skip("all")) return emit(opCancelAll);
    emitInt(findProcedure(expectName()));
    emit(opCancel);
}

void Assembler::assignOrCall() {
    const std::string name = expectName();
    // "x += 2" is "x = x + 2".
    constexpr int sums = 6;
    const auto change =
        std::find_if(std::begin(binaries), std::end(binaries), [&](const Binary& row) {
            return row.level >= sums && isNow(std::string(row.symbol) + "=");
        });
    if (isNow("=") || change != std::end(binaries)) {
        const Variable* found = findVariable(name);
        if (!found && constants_.contains(name)) fail(name + " is a constant");
        if (!found) fail("There is no variable " + name);
        const Variable target = *found;
        ++at_;
        if (change != std::end(binaries)) fetch(target);
        expression();
        if (change != std::end(binaries)) emit(change->opcode);
        return store(target);
    }
    if (!isNow("(")) fail("What shall happen with " + name + "?");
    if (call(name)) emit(opDrop);
}

void Assembler::store(const Variable& target) {
    emitInt(target.slot);
    emit(target.place == Variable::local    ? opStore
         : target.place == Variable::global ? opStoreGlobal
                                            : opStoreExport);
}

// --- Expressions ----------------------------------------------------------------------------

void Assembler::expression(int level) {
    constexpr int comparisons = 3, highestLevel = 7;
    if (level > highestLevel) return unary();
    if (level == comparisons && skip("not")) {  // not a == b: the two are different
        expression(level);
        return emit(opNot);
    }
    expression(level + 1);
    while (binary(level)) {
    }
    if (level == 1 && isNow("=")) fail("= sets a variable; == asks whether two values are equal");
}

// An operator of this level and its right side; false when there is none.
bool Assembler::binary(int level) {
    const auto* row = std::find_if(
        std::begin(binaries), std::end(binaries),
        [&](const Binary& other) { return other.level == level && isNow(other.symbol); });
    if (row == std::end(binaries)) return false;
    ++at_;
    skipLineEnds();
    if (row->opcode == opAnd || row->opcode == opOr) {
        shortCircuit(row->opcode);
    } else {
        expression(level + 1);
        emit(row->opcode);
    }
    return true;
}

// The right side of "and" and "or" is only looked at when the left one leaves the matter open.
void Assembler::shortCircuit(Op opcode) {
    const bool isAnd = opcode == opAnd;
    emitInt(1);
    emit(opAnd);  // 0 or 1, for texts too
    emit(opDup);
    if (!isAnd) emit(opNot);
    const size_t end = emitAddress();
    emit(opSwap);
    emit(opJumpIfZero);
    emit(opDrop);
    expression(isAnd ? 3 : 2);
    emitInt(1);
    emit(opAnd);
    land(end);
}

void Assembler::unary() {
    const Op opcode = isNow("-") ? opNegate : isNow("not") ? opNot : isNow("~") ? opBitNot : opNoop;
    if (opcode == opNoop) return primary();
    ++at_;
    unary();
    emit(opcode);
}

void Assembler::primary() {
    const Token token = now();
    if (skip("(")) {
        expression();
        return expect(")");
    }
    ++at_;
    if (token.kind == TokenKind::integer || token.kind == TokenKind::real)
        return emitValue(token.value);
    if (token.kind == TokenKind::text) return emitValue(text(token.text));
    if (token.kind != TokenKind::name) {
        --at_;
        fail("Here should be a value, not " + token.text);
    }
    if (isNow("(")) {
        if (!call(token.text)) fail(token.text + " has no result");
        return;
    }
    if (const Variable* variable = findVariable(token.text)) return fetch(*variable);
    if (const auto value = constants_.find(token.text); value != constants_.end())
        return emitValue(value->second);
    emitInt(findProcedure(token.text));
}

int Assembler::arguments() {
    int count = 0;
    expect("(");
    skipLineEnds();
    while (!skip(")")) {
        expression();
        ++count;
        skipLineEnds();
        if (!isNow(")")) expect(",");
        skipLineEnds();
    }
    return count;
}

bool Assembler::call(const std::string& name) {
    const Token head = now();
    if (name == "floor") {
        if (arguments() != 1) throw SyntaxError{head.line, "floor takes one number"};
        emit(opFloor);
        return true;
    }
    const int count = arguments();
    if (const Procedure* own = procedureNamed(name)) {
        if (count != static_cast<int>(own->parameters.size()))
            throw SyntaxError{head.line, textFormat("%s takes %zu values, not %d", name.c_str(),
                                                    own->parameters.size(), count)};
        if (inCondition_ && own->isImported)
            throw SyntaxError{head.line, "A condition can't wait for another script's " + name};
        emitInt(count);
        const size_t back = emitAddress();
        emit(opToReturn);
        emitInt(findProcedure(name));
        emit(opCall);
        land(back);
        return true;
    }
    const auto rows = builtinTable();
    const auto fits = [&](const BuiltinRow& row) {
        return row.name == name && (row.arguments == count || row.arguments < 0);
    };
    if (const auto row = std::find_if(rows.begin(), rows.end(), fits); row != rows.end()) {
        if (row->arguments < 0) emitInt(count);
        code_.bytes.u16be(row->opcode);
        return row->gives == Gives::result;
    }
    const auto isNamed = [&name](const auto& row) { return row.name == name; };
    const auto isAlike = [&name](const auto& row) { return textEqualNoCase(row.name, name); };
    const auto alike = std::find_if(rows.begin(), rows.end(), isAlike);
    std::string complaint = "There is no " + name;
    if (std::any_of(rows.begin(), rows.end(), isNamed)) {
        std::string counts;
        for (const BuiltinRow& row : rows)
            if (isNamed(row))
                counts += (counts.empty() ? "" : " or ") + std::to_string(row.arguments);
        complaint = textFormat("%s takes %s values, not %d", name.c_str(), counts.c_str(), count);
    } else if (alike != rows.end()) {
        complaint += ", but " + std::string(alike->name);
    }
    throw SyntaxError{head.line, complaint};
}

const Variable* Assembler::findVariable(const std::string& name) const {
    if (const auto local = locals_.find(name); inProcedure_ && local != locals_.end()) {
        if (inCondition_) fail("A condition is asked when " + name + " is long gone");
        return &local->second;
    }
    const auto global = globals_.find(name);
    return global == globals_.end() ? nullptr : &global->second;
}

const Procedure* Assembler::procedureNamed(std::string_view name) const {
    const auto found = std::find_if(procedures_.begin(), procedures_.end(),
                                    [name](const Procedure& entry) { return entry.name == name; });
    return found == procedures_.end() ? nullptr : &*found;
}

int Assembler::findProcedure(const std::string& name) const {
    if (const Procedure* found = procedureNamed(name))
        return static_cast<int>(found - procedures_.data());
    fail("There is no " + name);
}

void Assembler::fetch(const Variable& source) {
    emitInt(source.slot);
    emit(source.place == Variable::local    ? opFetch
         : source.place == Variable::global ? opFetchGlobal
                                            : opFetchExport);
}

}  // namespace

AssembledScript assembleScript(std::string_view source, std::string_view name) {
    ScriptSources sources;
    try {
        return {Assembler(sources.scan(source, name)).assemble(), {}};
    } catch (const SyntaxError& error) {
        return {{}, sources.place(error.line) + ": " + error.text};
    }
}

}  // namespace make
