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
}

TEST(WrongArguments, AreToldInTheBuiltinsOwnWords) {
    const std::pair<const char*, const char*> cases[] = {
        {"getPos(ship, -1)", "getPos: Arg -1 out of range"},
        {R"(shipaddobjective(planet, "a", "b", 1))", "Invalid ship passed to shipaddobjective"},
        {R"(getshippower(dead, "Warp"))", "getShipPower:  invalid ship."},
        {R"(getshipstat(0xC0FFFFFF, "Warp"))", "getShipStat:  too few objs."},
        {R"(loadship("%s%n"))", "Couldn't load ship %s%n"},
        {"shipSetCargo(ship, 5)", "Invalid string argument 2 to shipSetCargo."},
        {"shipSetCargo(dead, upward)", ""},
        {R"(setviewrect(0, 0, "640", 480); fillwin("1", 0, 0))", ""},  // old scripts may
        {R"(addEventHandlerToShip(ship, "TerrainEnteredCallback", handler))", ""},
        {"iogetfilelistship()", ""},
    };
    std::vector<std::string> calls;
    for (const auto& [call, message] : cases) calls.emplace_back(call);
    const CallOutcomes outcomes = callBuiltins(calls);
    ASSERT_EQ(outcomes.failure, "");
    for (size_t i = 0; i < calls.size(); ++i)
        EXPECT_EQ(textTrim(outcomes.errors[i]), cases[i].second) << calls[i];
}

INSTANTIATE_TEST_SUITE_P(Builtins, HostileArguments, testing::ValuesIn(builtinFamilies()),
                         [](const auto& test) { return std::string(test.param.name); });

}  // namespace
