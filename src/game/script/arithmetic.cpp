#include "base/log.h"
#include "game/script/interpret.h"
#include "game/script/opcodes.h"

#include <cmath>
#include <limits>

namespace {

// Each operator has promotion rules of its own, which scripts rely on. A text can be compared, and
// put together with anything by a plus. In all other sums it counts by its payload, as an int.
// Hardly a script means that, so it is told, but one that has always done it goes on.

bool isText(ScriptValue value) {
    return value.tag == tagStaticString || value.tag == tagDynamicString;
}

float asFloat(ScriptValue value) {
    return value.tag == tagFloat ? value.fraction() : static_cast<float>(value.number());
}

// Toward zero; what no int can hold, and what is no number, becomes the smallest int.
int32_t truncated(float value) {
    if (!(value > -2147483904.0f && value < 2147483648.0f))
        return std::numeric_limits<int32_t>::min();
    return static_cast<int32_t>(value);
}

int32_t asInt(ScriptValue value) {
    return value.tag == tagFloat ? truncated(value.fraction()) : value.number();
}

struct Operands {
    ScriptValue a, b;
};

Operands popTwo(ScriptProgram* program) {
    const ScriptValue b = program->data.pop();
    return {program->data.pop(), b};
}

void tellText(const ScriptProgram* program) {
    logDataFault(interpretProcedureAt(program, program->pc), 0, {},
                 "A text is no number: atoi() makes one of it");
}

ScriptValue popNumber(ScriptProgram* program) {
    const ScriptValue value = program->data.pop();
    if (!isText(value)) return value;
    tellText(program);
    return {value.payload, tagInt};
}

Operands popNumbers(ScriptProgram* program) {
    const ScriptValue b = popNumber(program);
    return {popNumber(program), b};
}

int32_t wrapped(int64_t value) { return static_cast<int32_t>(static_cast<uint32_t>(value)); }

// --- Comparisons ----------------------------------------------------------------------------

struct Order {
    bool less = false, equal = false;
};

Order compare(const ScriptProgram* program, ScriptValue a, ScriptValue b) {
    if (isText(a) || isText(b)) {
        const int order =
            interpretPrintedValue(program, a).compare(interpretPrintedValue(program, b));
        return {order < 0, order == 0};
    }
    if (a.tag == tagFloat || b.tag == tagFloat) {
        const float x = asFloat(a), y = asFloat(b);
        const bool unordered = std::isnan(x) || std::isnan(y);
        return {unordered || x < y, unordered || x == y};
    }
    return {a.number() < b.number(), a.number() == b.number()};
}

template <bool (*holds)(Order)>
void comparison(ScriptProgram* program) {
    const auto [a, b] = popTwo(program);
    program->data.push(ScriptValue::of(holds(compare(program, a, b))));
}

bool equal(Order order) { return order.equal; }
bool notEqual(Order order) { return !order.equal; }
bool lessEqual(Order order) { return order.less || order.equal; }
bool greaterEqual(Order order) { return !order.less; }
bool less(Order order) { return order.less; }
bool greater(Order order) { return !order.less && !order.equal; }

// --- Arithmetic -----------------------------------------------------------------------------

void add(ScriptProgram* program) {
    const auto [a, b] = popTwo(program);
    if (a.isString() || (b.isString() && (a.isInt() || a.isFloat()))) {
        program->data.push(interpretStringValue(
            program, interpretPrintedValue(program, a) + interpretPrintedValue(program, b)));
    } else if (a.isFloat() || (a.isInt() && b.isFloat())) {
        const float x = a.isFloat() ? a.fraction() : static_cast<float>(a.number());
        const float y = b.isFloat() ? b.fraction() : static_cast<float>(b.number());
        program->data.push(ScriptValue::of(x + y));
    } else if (a.isInt()) {
        const int64_t sum = int64_t{a.number()} + b.number();
        const bool fits = (sum >= -2147483647 && sum <= 2147483647) || b.number() == 0;
        program->data.push(fits ? ScriptValue::of(static_cast<int32_t>(sum))
                                : ScriptValue::of(static_cast<float>(a.number()) +
                                                  static_cast<float>(b.number())));
    }
}

void subtract(ScriptProgram* program) {
    const auto [a, b] = popNumbers(program);
    if (a.tag == tagFloat || b.tag == tagFloat)
        program->data.push(ScriptValue::of(asFloat(a) - asFloat(b)));
    else
        program->data.push(ScriptValue::of(wrapped(int64_t{a.number()} - b.number())));
}

void multiply(ScriptProgram* program) {
    const auto [a, b] = popNumbers(program);
    if (a.tag == tagFloat || b.tag == tagFloat)
        program->data.push(ScriptValue::of(asFloat(a) * asFloat(b)));
    else
        program->data.push(ScriptValue::of(wrapped(int64_t{a.number()} * b.number())));
}

void divide(ScriptProgram* program) {
    const auto [a, b] = popNumbers(program);
    if (a.tag == tagFloat || b.tag == tagFloat) {
        const float divisor = asFloat(b);
        if (divisor == 0 || std::isnan(divisor)) interpretError("Division (DIV) by zero");
        program->data.push(ScriptValue::of(asFloat(a) / divisor));
        return;
    }
    if (b.number() == 0) interpretError("Division (DIV) by zero");
    program->data.push(ScriptValue::of(wrapped(int64_t{a.number()} / b.number())));
}

void modulo(ScriptProgram* program) {
    const auto [a, b] = popNumbers(program);
    if (a.tag == tagFloat) interpretError("Trying to MOD a float");
    if (b.tag == tagFloat) interpretError("Trying to MOD with a float");
    if (b.payload == 0) interpretError("Division (MOD) by zero");
    program->data.push({a.payload % b.payload, tagInt});
}

// --- Logic ----------------------------------------------------------------------------------

bool isTrue(ScriptValue value) {
    if (isText(value)) return true;
    if (value.tag != tagFloat) return value.payload != 0;
    return value.fraction() < 0 || value.fraction() > 0;
}

void logicalAnd(ScriptProgram* program) {
    const auto [a, b] = popTwo(program);
    // Beside a text, a float is true by its bits: -0.0 too.
    const bool left = a.tag == tagFloat && isText(b) ? a.payload != 0 : isTrue(a);
    program->data.push(ScriptValue::of(left && isTrue(b)));
}

void logicalOr(ScriptProgram* program) {
    const auto [a, b] = popTwo(program);
    program->data.push(ScriptValue::of(isTrue(a) || isTrue(b)));
}

void logicalNot(ScriptProgram* program) {
    program->data.push(ScriptValue::of(program->data.pop().payload == 0));
}

template <Op operation>
void bitwise(ScriptProgram* program) {
    const auto [a, b] = popNumbers(program);
    const int32_t x = asInt(a), y = asInt(b);
    const int32_t result = operation == opBitAnd ? x & y : operation == opBitOr ? x | y : x ^ y;
    program->data.push(ScriptValue::of(result));
}

void bitNot(ScriptProgram* program) {
    program->data.push({~popNumber(program).payload, tagInt});  // the bits of a float, too
}

void floorOf(ScriptProgram* program) {
    const ScriptValue value = program->data.pop();
    if (isText(value)) interpretError("Invalid arg given to floor()");
    program->data.push(value.tag == tagFloat ? ScriptValue::of(truncated(value.fraction()))
                                             : value);
}

void negate(ScriptProgram* program) {
    const ScriptValue value = program->data.pop();
    if (value.tag == tagInt) {
        program->data.push({0 - value.payload, tagInt});
    } else if (value.tag == tagFloat) {
        program->data.push({value.payload ^ 0x80000000, tagFloat});
    } else {
        tellText(program);
        program->data.push(ScriptValue::of(0));
    }
}

constexpr OpcodeEntry entries[] = {
    {opEqual, comparison<equal>},
    {opNotEqual, comparison<notEqual>},
    {opLessEqual, comparison<lessEqual>},
    {opGreaterEqual, comparison<greaterEqual>},
    {opLess, comparison<less>},
    {opGreater, comparison<greater>},
    {opAdd, add},
    {opSubtract, subtract},
    {opMultiply, multiply},
    {opDivide, divide},
    {opModulo, modulo},
    {opAnd, logicalAnd},
    {opOr, logicalOr},
    {opBitAnd, bitwise<opBitAnd>},
    {opBitOr, bitwise<opBitOr>},
    {opBitXor, bitwise<opBitXor>},
    {opBitNot, bitNot},
    {opFloor, floorOf},
    {opNot, logicalNot},
    {opNegate, negate},
};

}  // namespace

void interpretAddArithmeticOpcodes() { interpretAddOpcodes(entries); }
