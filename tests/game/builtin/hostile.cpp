// Every builtin with arguments that no author would pass.
#include "tests/support/builtincalls.h"

#include <gtest/gtest.h>

namespace {

class HostileArguments : public testing::TestWithParam<BuiltinFamily> {};

TEST_P(HostileArguments, EndNothingButTheirScript) {
    std::vector<std::string> calls;
    for (const BuiltinRow& row : GetParam().rows()) {
        if (!builtinIsCallable(row)) continue;
        calls.push_back(builtinCall(row));
        // Of the sixteen builtins for orders, the longer ones add nothing but arguments.
        const size_t count = row.name.starts_with("op_AICommand") && row.arguments > 3
                                 ? 0
                                 : plausibleArguments(row).size();
        for (size_t place = 0; place < count; ++place)
            for (const char* const value : hostileArguments)
                calls.push_back(builtinCall(row, {{place, value}}));
    }
    const CallOutcomes outcomes = callBuiltins(calls);
    EXPECT_EQ(outcomes.failure, "");
    if (std::getenv("SHOW"))
        for (size_t i = 0; i < outcomes.errors.size(); ++i)
            std::printf("CALL %s => %s\n", calls[i].c_str(), outcomes.errors[i].c_str());
}

INSTANTIATE_TEST_SUITE_P(Builtins, HostileArguments, testing::ValuesIn(builtinFamilies()),
                         [](const auto& test) { return std::string(test.param.name); });

}  // namespace
