#include "game/builtin/table.h"

#include "tools/stage/stage.h"

#include <gtest/gtest.h>

namespace {

TEST(BuiltinTable, OnlyReservedOpcodesLackABody) {
    for (const BuiltinRow& row : builtinTable())
        EXPECT_TRUE(row.handler || row.name.empty()) << row.name;
}

TEST(BuiltinTable, EachOpcodeFits) { EXPECT_EQ(builtinTableFault(), ""); }

TEST(BuiltinTable, ThePlayerPicksAShipClassOrNone) {
    Stage stage(Stage::Source{R"(
        include "shared/space.script"
        openSpace()
        expect(iogetfilelistship() == "Allumbrine Cruiser", "the first class")
        expect(iogetfilelistship() == 0, "no class")
        finish())",
                              "limit 5\n2 key Down\n2.2 key Up\n2.5 key Enter\n3 key Esc"});
    EXPECT_EQ(stage.run().failure, "");
}

}  // namespace
