#include "tools/assembler.h"

#include "base/text.h"
#include "game/builtin/table.h"
#include "game/script/opcodes.h"
#include "game/script/program.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

namespace make {

namespace {

struct SyntaxError {
    int line;
    std::string text;
};

// --- Tokens -------------------------------------------------------------------------------

enum class Kind { name, integer, real, text, symbol, lineEnd, end };

struct Token {
    Kind kind = Kind::end;
    std::string text;
    ScriptValue value;
    int line = 0;
};

bool isNameStart(char c) { return (textLower(c) >= 'a' && textLower(c) <= 'z') || c == '_'; }
bool isDigit(char c) { return c >= '0' && c <= '9'; }

class Scanner {
public:
    explicit Scanner(std::string_view source) : rest_(source) {}

    std::vector<Token> all() {
        std::vector<Token> tokens;
        do {
            tokens.push_back(next());
        } while (tokens.back().kind != Kind::end);
        return tokens;
    }

private:
    Token next() {
        skipBlanks();
        Token token;
        token.line = line_;
        if (rest_.empty()) return token;
        const char c = rest_.front();
        if (c == '\n' || c == ';') {
            token.kind = Kind::lineEnd;
            token.text = "the end of the line";
            take(1);
            line_ += c == '\n';
        } else if (c == '"') {
            token.kind = Kind::text;
            token.text = string();
        } else if (isDigit(c)) {
            number(token);
        } else if (isNameStart(c)) {
            size_t length = 1;
            while (length < rest_.size() &&
                   (isNameStart(rest_[length]) || isDigit(rest_[length]) || rest_[length] == '.'))
                ++length;
            token.kind = Kind::name;
            token.text = take(length);
        } else {
            token.kind = Kind::symbol;
            constexpr std::string_view pairs[] = {"==", "!=", "<=", ">="};
            const bool isPair = std::find(std::begin(pairs), std::end(pairs), rest_.substr(0, 2)) !=
                                std::end(pairs);
            token.text = take(isPair ? 2 : 1);
        }
        return token;
    }

    void skipBlanks() {
        while (!rest_.empty()) {
            const char c = rest_.front();
            if (rest_.starts_with("//"))
                take(std::min(rest_.find('\n'), rest_.size()));
            else if (c == ' ' || c == '\t' || c == '\r')
                take(1);
            else
                return;
        }
    }

    std::string take(size_t count) {
        std::string text(rest_.substr(0, count));
        rest_.remove_prefix(std::min(count, rest_.size()));
        return text;
    }

    std::string string() {
        const int line = line_;
        std::string text;
        take(1);
        for (;;) {
            if (rest_.empty() || rest_.front() == '\n')
                throw SyntaxError{line, "This text has no end"};
            const char c = take(1)[0];
            if (c == '"') return text;
            if (c != '\\' || rest_.empty()) {
                text += c;
                continue;
            }
            const char escaped = take(1)[0];
            text += escaped == 'n' ? '\n' : escaped == 't' ? '\t' : escaped;
        }
    }

    void number(Token& token) {
        if (rest_.starts_with("0x")) {
            take(2);
            size_t length = 0;
            while (length < rest_.size() &&
                   (isDigit(rest_[length]) ||
                    (textLower(rest_[length]) >= 'a' && textLower(rest_[length]) <= 'f')))
                ++length;
            const std::string digits = take(length);
            uint32_t value = 0;
            const auto [end, error] =
                std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
            if (error != std::errc()) throw SyntaxError{line_, "No such number: 0x" + digits};
            token.kind = Kind::integer;
            token.value = {value, tagInt};
            return;
        }
        size_t length = 0;
        bool isReal = false;
        while (length < rest_.size() && (isDigit(rest_[length]) || rest_[length] == '.'))
            isReal |= rest_[length++] == '.';
        token.text = take(length);
        token.kind = isReal ? Kind::real : Kind::integer;
        const auto real = textToNumber<float>(token.text);
        const auto integer = textToNumber<int32_t>(token.text);
        if (isReal ? !real : !integer) throw SyntaxError{line_, "No such number: " + token.text};
        token.value = isReal ? ScriptValue::of(*real) : ScriptValue::of(*integer);
    }

    std::string_view rest_;
    int line_ = 1;
};

// --- Code -----------------------------------------------------------------------------------

struct Variable {
    enum Place { global, local, shared } place = global;
    int slot = 0;  // for a shared one, the offset of its name
};

struct Procedure {
    std::string name;
    std::vector<std::string> parameters;
    bool isImported = false, isExported = false, isCritical = false, isDefined = false;
    uint32_t nameOffset = 0, address = 0;
    int line = 0;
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
    explicit Assembler(std::string_view source) : tokens_(Scanner(source).all()) {}

    // The tables lie before the code and grow with it: a first pass finds their size.
    Bytes assemble() {
        pass();
        codeAddress_ = static_cast<uint32_t>(header().size());
        pass();
        Bytes file = header();
        file.insert(file.end(), code_.data.begin(), code_.data.end());
        return file;
    }

private:
    // --- Tokens
    const Token& now() const { return tokens_[at_]; }
    bool isNow(std::string_view symbol) const {
        return (now().kind == Kind::symbol || now().kind == Kind::name) && now().text == symbol;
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
        while (now().kind == Kind::lineEnd) ++at_;
    }
    std::string expectName() {
        if (now().kind != Kind::name) fail("Here should be a name, not " + now().text);
        return tokens_[at_++].text;
    }
    [[noreturn]] void fail(std::string text) const {
        throw SyntaxError{now().line, std::move(text)};
    }

    // --- Code
    void emit(Op opcode) { code_.u16be(opcode); }
    void emitValue(ScriptValue value) {
        code_.u16be(value.tag);
        code_.u32be(value.payload);
    }
    void emitInt(int value) { emitValue(ScriptValue::of(value)); }
    uint32_t here() const { return codeAddress_ + static_cast<uint32_t>(code_.data.size()); }
    // Pushes an address that is known later; the result goes to land().
    size_t emitAddress() {
        emitInt(0);
        return code_.data.size() - 4;
    }
    void land(size_t address) { code_.setU32be(address, here()); }
    void emitJump(uint32_t address) {
        emitInt(static_cast<int>(address));
        emit(opJump);
    }
    void emitReturn() {
        for (const Op opcode : {opToReturn, opPopToBase, opFromReturn, opPopBase, opReturn})
            emit(opcode);
    }

    uint32_t identifier(const std::string& name);
    ScriptValue text(const std::string& text);
    Bytes header() const;
    void pass();

    // --- Declarations
    void readHeads();
    void constant();
    void variable();
    void sharedVariable(bool declares);
    void procedure();

    // --- Statements
    void block();
    void statement();
    void ifStatement();
    void whileStatement();
    void armWhen();
    void armAfter();
    void cancel();
    void assignOrCall();
    void store(const Variable& target);

    // --- Expressions
    void expression(int level = 1);
    void shortCircuit(Op opcode);
    void unary();
    void primary();
    int arguments();
    bool call(const std::string& name);  // tells whether it leaves a result
    const Variable* findVariable(const std::string& name) const;
    int findProcedure(const std::string& name) const;
    void fetch(const Variable& source);

    std::vector<Token> tokens_;
    size_t at_ = 0;
    uint32_t codeAddress_ = 0;
    ByteWriter code_, identifiers_, texts_;
    std::map<std::string, uint32_t> identifierOffsets_, textOffsets_;
    std::vector<Procedure> procedures_;
    std::map<std::string, Variable> globals_, locals_;
    std::map<std::string, ScriptValue> constants_;
    int globalCount_ = 0, localCount_ = 0;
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
    file.u32be(codeAddress_);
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
    code_ = {};
    procedures_.clear();
    globals_.clear();
    constants_.clear();
    const int globals = std::exchange(globalCount_, 0);  // as the pass before counted them
    readHeads();

    emit(opSetGlobalBase);
    for (int i = 0; i < globals; ++i) emitInt(0);
    for (size_t i = 1; i + 1 < procedures_.size(); ++i) {
        if (!procedures_[i].isExported) continue;
        emitInt(static_cast<int>(procedures_[i].parameters.size()));
        emitInt(static_cast<int>(i));
        emit(opExportProc);
    }
    for (skipLineEnds(); now().kind != Kind::end; skipLineEnds()) statement();
    emit(opEnd);
    procedures_.back().address = here();

    for (const Procedure& entry : procedures_)
        if (!entry.isDefined && !entry.isImported && entry.line > 0)
            throw SyntaxError{entry.line, entry.name + " has no body"};
}

// --- Declarations ---------------------------------------------------------------------------

// Procedures may be used before they are written.
void Assembler::readHeads() {
    // Number 0 and the last one are nobody's: builtins take 0 for "none", and the last one marks
    // the end of the one before.
    const auto addMark = [this](const char* name) {
        Procedure& mark = procedures_.emplace_back();
        mark.name = name;
        mark.nameOffset = identifier(mark.name);
        mark.address = codeAddress_;
    };
    addMark("(start)");
    for (size_t i = 0; i < tokens_.size(); ++i) {
        if (tokens_[i].kind != Kind::name || tokens_[i].text != "proc") continue;
        Procedure head;
        for (size_t before = i; before-- > 0 && tokens_[before].kind == Kind::name;) {
            head.isImported |= tokens_[before].text == "import";
            head.isExported |= tokens_[before].text == "export";
            head.isCritical |= tokens_[before].text == "critical";
        }
        at_ = i + 1;
        head.line = now().line;
        head.name = expectName();
        for (const Procedure& other : procedures_)
            if (textEqualNoCase(other.name, head.name)) fail(head.name + " stands here twice");
        head.nameOffset = identifier(head.name);
        if (skip("(")) {
            while (!skip(")")) {
                head.parameters.push_back(expectName());
                if (!isNow(")")) expect(",");
            }
        }
        procedures_.push_back(std::move(head));
    }
    addMark("(end)");
    at_ = 0;
}

void Assembler::constant() {
    const std::string name = expectName();
    expect("=");
    const bool isNegative = skip("-");
    const Token& token = now();
    if (token.kind == Kind::text) {
        constants_[name] = text(token.text);
    } else if (token.kind == Kind::integer || token.kind == Kind::real) {
        constants_[name] = token.value;
        if (isNegative)
            constants_[name] = token.kind == Kind::real ? ScriptValue::of(-token.value.fraction())
                                                        : ScriptValue::of(-token.value.number());
    } else {
        fail("A constant is a number or a text");
    }
    ++at_;
}

void Assembler::variable() {
    const std::string name = expectName();
    auto& scope = inProcedure_ ? locals_ : globals_;
    if (scope.contains(name)) fail(name + " stands here twice");
    const Variable variable = inProcedure_ ? Variable{Variable::local, localCount_++}
                                           : Variable{Variable::global, globalCount_++};
    if (skip("="))
        expression();
    else
        emitInt(0);
    store(variable);
    scope[name] = variable;
}

void Assembler::sharedVariable(bool declares) {
    const std::string name = expectName();
    const Variable shared{Variable::shared, static_cast<int>(identifier(name))};
    globals_[name] = shared;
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
        while (!skip(")")) ++at_;  // read before
    if (head.isImported) return;

    const size_t over = emitAddress();
    emit(opJump);
    head.isDefined = true;
    head.address = here();
    inProcedure_ = true;
    locals_.clear();
    localCount_ = 0;
    for (const std::string& parameter : head.parameters)
        locals_[parameter] = {Variable::local, localCount_++};

    // The caller left the arguments and their count.
    emitInt(number);
    emit(opSwap);
    emit(opCheckArgCount);
    emitInt(static_cast<int>(head.parameters.size()));
    emit(opPushBase);
    // Room for the variables: as many as the body will turn out to have.
    const int parameters = localCount_;
    const size_t bodyToken = at_;
    const ByteWriter before = code_;
    block();
    const int variables = localCount_ - parameters;
    code_ = before;
    at_ = bodyToken;
    locals_.clear();
    localCount_ = 0;
    for (const std::string& parameter : head.parameters)
        locals_[parameter] = {Variable::local, localCount_++};
    for (int i = 0; i < variables; ++i) emitInt(0);
    block();

    emitInt(0);
    emitReturn();
    inProcedure_ = false;
    land(over);
}

// --- Statements -----------------------------------------------------------------------------

void Assembler::block() {
    skipLineEnds();
    expect("{");
    const auto outer = locals_;
    for (skipLineEnds(); !skip("}"); skipLineEnds()) {
        if (now().kind == Kind::end) fail("A } is missing");
        statement();
    }
    if (inProcedure_) locals_ = outer;
}

void Assembler::statement() {
    if (skip("const")) return constant();
    if (skip("var")) return variable();
    if (skip("export")) {
        if (skip("var")) return sharedVariable(true);
        return;  // a procedure follows
    }
    if (skip("import")) {
        if (skip("var")) return sharedVariable(false);
        return;
    }
    if (skip("proc")) return procedure();
    if (skip("critical")) {
        if (isNow("proc")) return;
        emit(opCriticalStart);
        block();
        emit(opCriticalEnd);
        return;
    }
    if (skip("if")) return ifStatement();
    if (skip("while")) return whileStatement();
    if (skip("when")) return armWhen();
    if (skip("after")) return armAfter();
    if (skip("cancel")) return cancel();
    if (skip("return")) {
        if (!inProcedure_) fail("Only a procedure returns; a script ends with end or exit");
        if (now().kind == Kind::lineEnd || isNow("}"))
            emitInt(0);
        else
            expression();
        return emitReturn();
    }
    for (const Command& command : commandsWithValue) {
        if (!skip(command.word)) continue;
        expression();
        return emit(command.opcode);
    }
    for (const Command& command : commands)
        if (skip(command.word)) return emit(command.opcode);
    assignOrCall();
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
    const size_t end = emitAddress();
    emit(opJump);
    land(otherwise);
    if (skip("if"))
        ifStatement();
    else
        block();
    land(end);
}

void Assembler::whileStatement() {
    const uint32_t again = here();
    const size_t end = emitAddress();
    expression();
    emit(opJumpIfZero);
    block();
    emitJump(again);
    land(end);
}

// when CONDITION do PROCEDURE: the interpreter asks once a frame.
void Assembler::armWhen() {
    const size_t over = emitAddress();
    emit(opJump);
    const uint32_t condition = here();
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
    if (skip("=")) {
        const Variable* target = findVariable(name);
        if (!target) fail("There is no variable " + name);
        const Variable variable = *target;
        expression();
        return store(variable);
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
    constexpr int highestLevel = 7;
    if (level > highestLevel) return unary();
    expression(level + 1);
    for (;;) {
        const auto* binary = std::find_if(
            std::begin(binaries), std::end(binaries),
            [&](const Binary& row) { return row.level == level && isNow(row.symbol); });
        if (binary == std::end(binaries)) return;
        ++at_;
        if (binary->opcode == opAnd || binary->opcode == opOr) {
            shortCircuit(binary->opcode);
            continue;
        }
        expression(level + 1);
        emit(binary->opcode);
    }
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
    if (token.kind == Kind::integer || token.kind == Kind::real) return emitValue(token.value);
    if (token.kind == Kind::text) return emitValue(text(token.text));
    if (token.kind != Kind::name) {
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
    const auto isNamed = [&name](const auto& entry) { return entry.name == name; };
    if (const auto own = std::find_if(procedures_.begin(), procedures_.end(), isNamed);
        own != procedures_.end()) {
        if (count != static_cast<int>(own->parameters.size()))
            throw SyntaxError{head.line, textFormat("%s takes %zu values, not %d", name.c_str(),
                                                    own->parameters.size(), count)};
        emitInt(count);
        const size_t back = emitAddress();
        emit(opToReturn);
        emitInt(static_cast<int>(own - procedures_.begin()));
        emit(opCall);
        land(back);
        return true;
    }
    const auto rows = builtinTable();
    const auto fits = [&](const BuiltinRow& row) {
        return row.name == name && (row.arguments == count || row.arguments < 0);
    };
    if (const auto row = std::find_if(rows.begin(), rows.end(), fits); row != rows.end()) {
        if (row->arguments < 0) emitInt(count - 1);  // all behind the name
        code_.u16be(row->opcode);
        return row->hasResult;
    }
    const bool isKnown = std::any_of(rows.begin(), rows.end(), isNamed);
    throw SyntaxError{head.line, isKnown
                                     ? name + " doesn't take " + std::to_string(count) + " values"
                                     : "There is no " + name};
}

const Variable* Assembler::findVariable(const std::string& name) const {
    if (const auto local = locals_.find(name); inProcedure_ && local != locals_.end()) {
        if (inCondition_) fail("A condition is asked when " + name + " is long gone");
        return &local->second;
    }
    const auto global = globals_.find(name);
    return global == globals_.end() ? nullptr : &global->second;
}

int Assembler::findProcedure(const std::string& name) const {
    for (size_t i = 0; i < procedures_.size(); ++i)
        if (procedures_[i].name == name) return static_cast<int>(i);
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
    try {
        return {Assembler(source).assemble(), {}};
    } catch (const SyntaxError& error) {
        return {{},
                textFormat("%.*s:%d: %s", static_cast<int>(name.size()), name.data(), error.line,
                           error.text.c_str())};
    }
}

}  // namespace make
