#include "game/ai/order/scriptarguments.h"

#include "game/ai/order/contract.h"
#include "game/core/debug.h"
#include "game/script/quantity.h"
#include "game/ship/handles.h"

void CommandReader::read(Ship*& ship) { ship = interpretCheckHandleArg(take()); }

void CommandReader::read(RShipAI*& agent) {
    agent = agentForOrder(interpretCheckHandleArg(take()));
}

void CommandReader::read(int& integer) {
    const ScriptValue value = take();
    integer = value.isInt() ? value.number() : 0;
    if (!value.isInt()) debugPrint("Long argument expected but not passed in script!\n");
}

void CommandReader::read(double& number) {
    const auto quantity = scriptQuantity(take());
    number = double(quantity.value_or(0));
    if (!quantity) debugPrint("Floating point argument expected but not passed in script!\n");
}

// The slot may still hold a text of another program.
void CommandReader::read(std::string_view& text) {
    const ScriptValue value = take();
    const char* found =
        value.isString() ? interpretFindString(program_, value.tag, value.payload) : nullptr;
    text = found ? found : "";
}

void CommandReader::read(DVector& vector) {
    for (int axis = 0; axis < 3; ++axis) read(vector[axis]);
}

void CommandReader::read(Location& location) {
    for (auto* triple : {&location.quadrant, &location.sector, &location.system})
        for (int& number : *triple) read(number);
}
