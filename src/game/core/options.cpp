#include "game/core/options.h"

#include "base/state.h"

namespace {
ProgramState<OptionValues> options;
}

OptionValues& optionValues() { return *options; }

void optionsFlagSet(uint32_t bits) { options->flags |= bits; }
bool optionsFlagTest(uint32_t bits) { return (options->flags & bits) == bits; }
uint32_t optionsFlagToggle(uint32_t bits) {
    options->flags = optionsFlagTest(bits) ? options->flags & ~bits : options->flags | bits;
    return options->flags;
}
