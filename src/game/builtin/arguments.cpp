#include "game/builtin/arguments.h"

#include "game/screen/designgrid.h"
#include "game/screen/namedwindows.h"
#include "game/script/quantity.h"
#include "game/ship/handles.h"

#include <algorithm>
#include <climits>
#include <cmath>

namespace {

int truncated(double value) {
    return std::isnan(value) ? 0 : static_cast<int>(std::clamp<double>(value, INT_MIN, INT_MAX));
}

}  // namespace

Arguments::Arguments(ScriptProgram* program, const char* builtin, int count)
    : program_(program), builtin_(builtin), values_(static_cast<size_t>(count)) {
    for (size_t i = values_.size(); i-- > 0;) values_[i] = program->data.pop();
}

void Arguments::refuse(int number, const char* complaint) const {
    if (complaint) return interpretError("%s", complaint);
    interpretError("Invalid arg %d given to %s", number, builtin());
}

int Arguments::integer(int number, const char* complaint) const {
    if (!(*this)[number].isInt()) refuse(number, complaint);
    return payload(number);
}

int Arguments::place(int number, const char* complaint) const {
    return nearScreen(integer(number, complaint));
}
int Arguments::uncheckedPlace(int number) const { return nearScreen(payload(number)); }

std::string Arguments::text(int number, const char* complaint) const {
    if (!(*this)[number].isString()) refuse(number, complaint);
    return name(number);
}

std::optional<std::string> Arguments::textOrNone(int number) const {
    const ScriptValue& value = (*this)[number];
    if (!value.isString()) return {};
    return interpretGetString(program_, value.tag, value.payload);
}

ProcRef Arguments::procedure(int number, const char* complaint) const {
    return {program_, integer(number, complaint)};
}

uint32_t Arguments::handle(int number, const char* complaint) const {
    return static_cast<uint32_t>(integer(number, complaint));
}

Ship* Arguments::ship(int number, const char* complaint, const char* noShip) const {
    Ship* const found = interpretGetEntryObject(handle(number, complaint));
    if (!found && noShip) interpretError("%s", noShip);
    return found;
}

int Arguments::numberedInt(int number) const {
    if (!(*this)[number].isInt())
        interpretError("Invalid int argument %d to %s.", number, builtin_);
    return payload(number);
}

std::string Arguments::numberedText(int number) const {
    if (!(*this)[number].isString())
        interpretError("Invalid string argument %d to %s.", number, builtin_);
    return name(number);
}

Ship* Arguments::numberedShip(int number) const {
    if (!(*this)[number].isInt())
        interpretError("Invalid ship argument %d to %s.", number, builtin_);
    return ship(number);
}

float Arguments::fraction(int number) const {
    const auto quantity = scriptQuantity((*this)[number]);
    if (!quantity) interpretError("Invalid type given to %s", builtin());
    return *quantity;
}

int Arguments::wholeNumber(int number) const {
    const ScriptValue& value = (*this)[number];
    return value.isFloat() ? truncated(value.fraction()) : value.number();
}

void Arguments::giveTruncated(double value) const { give(truncated(value)); }

std::string onlyText(const Arguments& arguments) {
    if (!arguments[1].isString()) interpretError("Invalid type given to %s", arguments.builtin());
    return arguments.name(1);
}

std::string printedValue(const ScriptProgram* program, ScriptValue value) {
    const bool isPrinted = value.isString() || value.isFloat() || value.isInt();
    return isPrinted ? interpretPrintedValue(program, value) : "";
}

void selectOwnWindow(const ScriptProgram* program) { nwinSelect(program->selectedWindow); }
